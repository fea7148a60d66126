import { computed, ref, watch } from 'vue'

interface Keyed {
  id: string
}

/** Rows ticked for work on several at once; only what can be closed can be ticked. */
export function useRowSelection<Row extends Keyed>(selectable: () => Row[]) {
  const managing = ref(false)
  const wanted = ref<ReadonlySet<string>>(new Set())

  const ticked = computed(() => selectable().filter(({ id }) => wanted.value.has(id)))
  const chosen = computed(() => new Set(ticked.value.map(({ id }) => id)))
  const allTicked = computed({
    get: () => selectable().length > 0 && ticked.value.length === selectable().length,
    set: (all) => (wanted.value = new Set(all ? selectable().map(({ id }) => id) : [])),
  })
  watch(managing, () => (wanted.value = new Set()))

  function tick(id: string, isChosen: boolean): void {
    const others = [...chosen.value].filter((one) => one !== id)
    wanted.value = new Set(isChosen ? [...others, id] : others)
  }

  return { managing, chosen, ticked, allTicked, tick, stop: () => void (managing.value = false) }
}

import { computed, ref, watch } from 'vue'

interface Keyed {
  id: string
}

/** Rows ticked for work on several at once; only what can be closed can be ticked. */
export function useRowSelection<Row extends Keyed>(selectable: () => Row[]) {
  const managing = ref(false)
  const chosen = ref<ReadonlySet<string>>(new Set())

  const ticked = computed(() => selectable().filter(({ id }) => chosen.value.has(id)))
  const allTicked = computed({
    get: () => selectable().length > 0 && ticked.value.length === selectable().length,
    set: (all) => (chosen.value = new Set(all ? selectable().map(({ id }) => id) : [])),
  })
  watch(managing, () => (chosen.value = new Set()))

  function tick(id: string, isChosen: boolean): void {
    const others = [...chosen.value].filter((one) => one !== id)
    chosen.value = new Set(isChosen ? [...others, id] : others)
  }

  return { managing, chosen, ticked, allTicked, tick, stop: () => void (managing.value = false) }
}

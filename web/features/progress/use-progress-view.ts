import { computed, ref, watch } from 'vue'
import { useRoute } from 'vue-router'
import {
  type Attention,
  filterAndSortPositions,
  latestTasks,
  needsAttention,
  nextMilestones,
  type PositionFilter,
  readLocalDay,
} from '@/web/features/positions'
import { useTasksStore } from '@/web/features/tasks'
import type { Positions } from './use-positions'

const VIEWS = ['board', 'list', 'calendar', 'timeline'] as const
export type ProgressView = (typeof VIEWS)[number]

const allPositions = { query: '', stage: 'all', attention: 'all' } as const

/** What of the positions is shown, and how. */
export function useProgressView({ positions, events }: Positions, now: () => number) {
  const route = useRoute()
  const tasks = useTasksStore()

  const isNarrow = matchMedia('(max-width: 767px)').matches
  const chosenView = ref<ProgressView>(isNarrow ? 'calendar' : 'board')
  const filter = ref<PositionFilter>({ ...allPositions, sort: 'updated' })
  const view = computed({
    get: () => chosenView.value,
    set(next) {
      chosenView.value = next
      filter.value = { ...filter.value, attention: 'all' }
    },
  })
  watch(
    () => route.query['view'],
    (wanted) => {
      const known = VIEWS.find((name) => name === wanted)
      if (known) chosenView.value = known
    },
    { immediate: true },
  )
  /** Asked for by the address. */
  const initialDay = computed(() => readLocalDay(route.query['date']))

  const facts = computed(() => ({
    tasks: latestTasks(tasks.tasks),
    milestones: nextMilestones(positions.value, events.value, now()),
    now: now(),
  }))
  const filtered = computed(() =>
    filterAndSortPositions(positions.value, filter.value, facts.value),
  )
  const isFiltered = computed(() => {
    const { query, stage, attention } = filter.value
    return query.trim() !== '' || stage !== 'all' || attention !== 'all'
  })
  const counts = computed((): Record<Attention, number> => {
    const count = (attention: Attention) =>
      positions.value.filter((one) => needsAttention(attention, one, facts.value)).length
    return {
      all: positions.value.length,
      reply: count('reply'),
      soon: count('soon'),
      stale: count('stale'),
    }
  })

  return {
    view,
    filter,
    initialDay,
    facts,
    filtered,
    isFiltered,
    counts,
    clearFilter() {
      filter.value = { ...filter.value, ...allPositions }
    },
  }
}

import type { PositionEvent } from '@/web/model/applications/position-event'
import type { PositionStage } from '@/web/model/applications/position-stage'
import type { ApplicationTask } from '@/web/model/applications/task'
import { changedAt, isSoon, isStalePosition, type NextMilestone, nextMilestone } from './agenda'
import type { SavedPosition } from './position-api'
import { timeOrZero } from './progress-dates'

export type Attention = 'all' | 'reply' | 'soon' | 'stale'
export type PositionSort = 'updated' | 'created' | 'upcoming' | 'company'

export interface PositionFilter {
  query: string
  stage: PositionStage | 'all'
  attention: Attention
  sort: PositionSort
}

/** What is known around a position, by its id. */
export interface PositionFacts {
  tasks: ReadonlyMap<number, ApplicationTask>
  milestones: ReadonlyMap<number, NextMilestone>
  now: number
}

function groupBy<Item>(
  items: readonly Item[],
  idOf: (item: Item) => number | null | undefined,
): Map<number, Item[]> {
  const groups = new Map<number, Item[]>()
  for (const item of items) {
    const id = idOf(item) ?? 0
    const group = groups.get(id)
    if (group) group.push(item)
    else groups.set(id, [item])
  }
  return groups
}

const latest = (a: ApplicationTask, b: ApplicationTask) =>
  timeOrZero(b.updatedAt ?? b.createdAt) - timeOrZero(a.updatedAt ?? a.createdAt)

/** Of several applications for a position the one at work or waiting, else the newest. */
export function latestTaskForPosition(
  tasks: readonly ApplicationTask[],
  positionId: number,
): ApplicationTask | undefined {
  const own = tasks.filter((task) => task.positionId === positionId).toSorted(latest)
  return own.find(({ status }) => status === 'IDLE' || status === 'RUNNING') ?? own[0]
}

export function latestTasks(tasks: readonly ApplicationTask[]): Map<number, ApplicationTask> {
  const byPosition = groupBy(tasks, ({ positionId }) => positionId)
  const linked = [...byPosition].flatMap(([id, own]) => {
    const task = id ? latestTaskForPosition(own, id) : undefined
    return task ? [[id, task] as const] : []
  })
  return new Map(linked)
}

export function nextMilestones(
  positions: readonly SavedPosition[],
  events: readonly PositionEvent[],
  now: number,
): Map<number, NextMilestone> {
  const byPosition = groupBy(events, ({ positionId }) => positionId)
  const known = positions.flatMap((position) => {
    const milestone = nextMilestone(position, now, byPosition.get(position.id))
    return milestone ? [[position.id, milestone] as const] : []
  })
  return new Map(known)
}

export function needsAttention(
  attention: Attention,
  position: SavedPosition,
  { tasks, milestones, now }: PositionFacts,
): boolean {
  if (attention === 'reply') return tasks.get(position.id)?.status === 'IDLE'
  if (attention === 'soon') return isSoon(milestones.get(position.id))
  return attention === 'all' || isStalePosition(position, now)
}

// Made when first needed: it takes a while.
let collator: Intl.Collator | undefined
function compareTexts(a: string, b: string): number {
  collator ??= new Intl.Collator('zh-CN')
  return collator.compare(a, b)
}

const byChange = (a: SavedPosition, b: SavedPosition) => changedAt(b) - changedAt(a)

function comparing(sort: PositionSort, { milestones }: PositionFacts) {
  if (sort === 'company') {
    return (a: SavedPosition, b: SavedPosition) =>
      compareTexts(a.companyName, b.companyName) || compareTexts(a.title, b.title)
  }
  if (sort === 'created') {
    return (a: SavedPosition, b: SavedPosition) => timeOrZero(b.createdAt) - timeOrZero(a.createdAt)
  }
  if (sort === 'updated') return byChange
  const timeOf = ({ id }: SavedPosition) => {
    const milestone = milestones.get(id)
    return milestone && milestone.tone !== 'past' ? milestone.time : Number.MAX_VALUE
  }
  return (a: SavedPosition, b: SavedPosition) => timeOf(a) - timeOf(b) || byChange(a, b)
}

export function filterAndSortPositions(
  positions: readonly SavedPosition[],
  { query, stage, attention, sort }: PositionFilter,
  facts: PositionFacts,
): SavedPosition[] {
  const sought = query.trim().toLocaleLowerCase()
  const isSought = ({ title, companyName, requirement, city, note }: SavedPosition) =>
    !sought ||
    [title, companyName, requirement, city, note].some((text) =>
      text?.toLocaleLowerCase().includes(sought),
    )
  return positions
    .filter((position) => stage === 'all' || position.status === stage)
    .filter(isSought)
    .filter((position) => needsAttention(attention, position, facts))
    .toSorted(comparing(sort, facts))
}

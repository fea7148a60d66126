import { z } from 'zod'
import type { RecordedEvent } from './recording'

/** Marks of browser actions lie among the recorded page events, under this tag. */
export const REPLAY_ACTION_TAG = 'vandu:action:v1'

const CHANGE_EVENT = 3
export const META_EVENT = 4
export const CUSTOM_EVENT = 5

/** What a change is about, and which of a mouse's doings, in the recorder's numbers. */
const MOUSE = 2
const CLICK = 2
const INPUT = 5

export const ReplayActionEvent = z.object({
  /** Shared by the phases of one action. */
  id: z.string().max(100),
  actor: z.enum(['user', 'agent']),
  action: z.string().max(80),
  phase: z.enum(['start', 'success', 'error']),
  /** Epoch milliseconds. */
  timestamp: z.number(),
})
export type ReplayActionEvent = z.infer<typeof ReplayActionEvent>

/** A recorded event that can be put on a time line. */
export interface TimedEvent extends RecordedEvent {
  type: number
  timestamp: number
}

const CHOSEN = 'input[type=file][data-vandu-files]:not([data-vandu-files=""])'

/**
 * Rules that a replayed page needs. No script runs in it, and there a canvas has no size of its own.
 * Nor are there files in its fields: their names, which the recorder tells, stand over "none chosen".
 */
export const replayedPageRules = [
  'canvas { display: inline-block; width: attr(width px, 300px); height: attr(height px, 150px) }',
  `${CHOSEN} { font-size: 0 !important; min-width: 253px }`,
  `${CHOSEN}::file-selector-button { font-size: 14px }`,
  `${CHOSEN}::after { content: attr(data-vandu-files); font-size: 14px }`,
]

export const actionLabels: Record<string, string> = {
  click: '点击',
  input: '输入',
  fill: '填写',
  type: '逐字输入',
  text: '输入',
  select: '选择',
  check: '勾选',
  key: '按键',
  press: '按键',
  hover: '悬停',
  scroll: '滚动',
  wheel: '滚动',
  move: '移动鼠标',
  upload: '上传文件',
  wait: '等待',
  navigate: '打开页面',
  back: '返回',
  reload: '刷新页面',
  selectTab: '切换标签页',
  resize: '调整窗口',
  setSize: '切换网页尺寸',
  observe: '观察页面',
  screenshot: '截图',
  tabs: '管理标签页',
  run: '执行脚本',
  'pointer:down': '开始拖动',
  'pointer:move': '拖动',
  'pointer:up': '结束拖动',
  'pointer:cancel': '取消拖动',
}

export const replayActionLabel = (action: string) =>
  Object.hasOwn(actionLabels, action) ? actionLabels[action]! : action

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null

const isTimedEvent = (event: RecordedEvent): event is TimedEvent =>
  Number.isFinite(event.timestamp) && Number.isFinite(event.type)

/** In the order of their times. */
export const playableEvents = (events: readonly RecordedEvent[] = []): TimedEvent[] =>
  events.filter(isTimedEvent).toSorted((a, b) => a.timestamp - b.timestamp)

/** What somebody has done in a page, by what it has recorded; it doesn't know who. */
export function actIn({ type, timestamp, data }: RecordedEvent) {
  if (type !== CHANGE_EVENT || typeof timestamp !== 'number' || !isRecord(data)) return null
  const isClick = data.source === MOUSE && data.type === CLICK
  const isInput = data.source === INPUT && data.userTriggered === true
  if (!isClick && !isInput) return null
  const action = isClick ? 'click' : 'input'
  return { action, phase: 'start', timestamp }
}

export function extractReplayActions(events: readonly RecordedEvent[] = []): ReplayActionEvent[] {
  return events
    .flatMap(({ type, timestamp, data }) => {
      if (type !== CUSTOM_EVENT || !isRecord(data) || data.tag !== REPLAY_ACTION_TAG) return []
      if (!isRecord(data.payload)) return []
      return ReplayActionEvent.safeParse({ ...data.payload, timestamp }).data ?? []
    })
    .toSorted((a, b) => a.timestamp - b.timestamp)
}

/** The page shown at a moment; empty before the first one. */
export function pageAddressAt(events: readonly TimedEvent[], time: number): string {
  let address = ''
  for (const { type, timestamp, data } of events) {
    if (timestamp > time) break
    if (type === META_EVENT && isRecord(data) && typeof data.href === 'string') address = data.href
  }
  return address
}

/** A stretch of the recording, by who acted last. */
export interface ActorSegment {
  actor: ReplayActionEvent['actor'] | 'unknown'
  startPercent: number
  endPercent: number
}

export const actorColours = { user: '#3b82f6', agent: '#10b981', unknown: '#e2e8f0' } as const

export function actorSegments(
  actions: readonly ReplayActionEvent[],
  start?: number | null,
  end?: number | null,
): ActorSegment[] {
  if (start == null || end == null || !(end > start)) return []
  const segments: ActorSegment[] = []
  let current: Omit<ActorSegment, 'endPercent'> = { actor: 'unknown', startPercent: 0 }
  for (const { actor, timestamp } of actions) {
    if (!Number.isFinite(timestamp) || timestamp > end || actor === current.actor) continue
    const percent = Math.max(0, ((timestamp - start) / (end - start)) * 100)
    if (percent > current.startPercent) segments.push({ ...current, endPercent: percent })
    current = { actor, startPercent: percent }
  }
  if (current.startPercent < 100) segments.push({ ...current, endPercent: 100 })
  return segments
}

/** A CSS background that paints the stretches beside each other. */
export function actorTrackBackground(segments: readonly ActorSegment[]): string {
  if (segments.length === 0) return actorColours.unknown
  const stops = segments.map(({ actor, startPercent, endPercent }) => {
    const colour = actorColours[actor]
    return `${colour} ${startPercent.toFixed(4)}%, ${colour} ${endPercent.toFixed(4)}%`
  })
  return `linear-gradient(to right, ${stops.join(', ')})`
}

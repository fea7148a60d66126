import { z } from 'zod'
import { Refusal } from '@/platform/server/http/envelope'
import type { RecordChange } from '@/web/model/agents/record-changes'
import { namesDay, spokenLength, spokenTimes } from '@/web/model/agents/spoken-times'
import { isSaid } from '@/web/model/agents/told-values'
import { isEmployerNamed } from '@/web/model/applications/chosen-job'
import {
  type PositionEvent,
  type PositionEventForm,
  PositionEventKind,
  positionEventLabels,
} from '@/web/model/applications/position-event'
import { positionEventCalls } from '@/web/model/calls/positions'
import { preparationCalls } from '@/web/model/calls/preparations'
import { DateTime } from '@/web/model/field-types'
import { PreparationPack } from '@/web/model/interviews/interview-preparation'
import { nameOf } from './progress'
import { changing, tool, type ToolParts } from './tool'

const MINUTE = 60_000
const DAY = 24 * 60 * MINUTE
const PAGE = 30
const USUAL_MINUTES = 60

const Id = z.coerce.number().int().min(1)
const OfEvent = z.object({ eventId: Id })
const Details = z.object({
  kind: PositionEventKind.optional(),
  title: z.string().optional(),
  startAt: DateTime.optional(),
  endAt: DateTime.optional(),
  location: z.string().nullish(),
  meetingUrl: z.string().nullish(),
  note: z.string().nullish(),
})
type Details = z.infer<typeof Details>

const endOf = ({ startsAt, durationMinutes }: PositionEvent) =>
  startsAt.getTime() + durationMinutes * MINUTE
const overlap = (a: PositionEvent, b: PositionEvent) =>
  a.id !== b.id && a.startsAt.getTime() < endOf(b) && b.startsAt.getTime() < endOf(a)

function describe({ store, uid }: ToolParts, event: PositionEvent) {
  const position = store.positions.find(event.positionId)
  const others = store.positionEvents.of(uid).filter(({ completedAt }) => !completedAt)
  const conflicts = event.completedAt ? [] : others.filter((other) => overlap(event, other))
  return {
    ...event,
    endsAt: new Date(endOf(event)),
    company: position?.companyName,
    position: position?.title,
    conflicts: conflicts.map(({ id, title, startsAt }) => ({ eventId: id, title, startsAt })),
  }
}

/** What the agent has said, over what is known. */
function formOf(known: Omit<PositionEvent, 'id' | 'positionId'> | null, given: Details) {
  const startsAt = given.startAt ?? known?.startsAt
  if (!startsAt) throw new Refusal(422, '请提供开始时间 startAt')
  const said = given.endAt && Math.round((given.endAt.getTime() - startsAt.getTime()) / MINUTE)
  return {
    kind: given.kind ?? known?.kind ?? 'OTHER',
    title: given.title ?? known?.title ?? '',
    startsAt,
    durationMinutes: said ?? known?.durationMinutes ?? USUAL_MINUTES,
    location: given.location ?? known?.location ?? null,
    meetingUrl: given.meetingUrl ?? known?.meetingUrl ?? null,
    note: given.note ?? known?.note ?? null,
  }
}

const inBeijing = (time: Date) =>
  time.toLocaleString('zh-CN', {
    timeZone: 'Asia/Shanghai',
    month: 'long',
    day: 'numeric',
    weekday: 'short',
    hour: '2-digit',
    minute: '2-digit',
  })

type Known = Pick<PositionEvent, 'title' | 'kind' | 'startsAt' | 'positionId'>

/** What the user may call it, and what they read of it: "云帆 · 技术一面（1月6日周三 14:00）". */
function namesOf({ store, clock }: ToolParts, { title, kind, startsAt, positionId }: Known) {
  const { companyName = '', title: job = '' } = store.positions.find(positionId) ?? {}
  const { day, hour } = spokenTimes(startsAt, clock.now())
  return {
    of: `${[companyName, title].filter(Boolean).join(' · ')}（${inBeijing(startsAt)}）`,
    names: [positionEventLabels[kind], job, ...day, ...hour],
  }
}

const textLabels = {
  title: '名称',
  location: '地点',
  meetingUrl: '会议链接',
  note: '备注',
} as const

/** In what the event would differ. */
function differencesIn(
  { clock }: ToolParts,
  before: PositionEventForm | null,
  after: PositionEventForm,
): RecordChange['differences'] {
  const then = before?.startsAt
  const { day, hour } = spokenTimes(after.startsAt, clock.now())
  const isMoved = then?.getTime() !== after.startsAt.getTime()
  const old = then && spokenTimes(then, clock.now())
  const shift = then && Math.abs(after.startsAt.getTime() - then.getTime()) / MINUTE
  const spoken = [day, hour]
    .filter((forms, at) => String([old?.day, old?.hour][at]) !== String(forms))
    .map((forms) => [...forms, ...spokenLength(shift)])
  const texts = Object.entries(textLabels).map(([field, label]) => {
    const name = field as keyof typeof textLabels
    return { label, before: before?.[name] ?? '', after: after[name] ?? '' }
  })
  const [was, is] = [before, after].map((event) => event && positionEventLabels[event.kind])
  const minutes = (event: PositionEventForm | null) =>
    event ? `${event.durationMinutes} 分钟` : ''
  const lengths = [
    ...spokenLength(after.durationMinutes),
    ...spokenTimes(new Date(after.startsAt.getTime() + after.durationMinutes * MINUTE), 0).hour,
  ]
  const isLonger = before && before.durationMinutes !== after.durationMinutes
  return [
    ...(isMoved
      ? [
          {
            label: '时间',
            before: then ? inBeijing(then) : '',
            after: inBeijing(after.startsAt),
            spoken,
          },
        ]
      : []),
    ...(isLonger
      ? [{ label: '时长', before: minutes(before), after: minutes(after), spoken: [lengths] }]
      : []),
    ...(was && was !== is ? [{ label: '类型', before: was, after: is! }] : []),
    ...texts.filter((one) => one.before !== one.after),
  ]
}

/** Each of its texts, in the order of the page. */
function textsIn(value: unknown): string[] {
  if (typeof value === 'string') return value.split('\n').filter((line) => line.trim())
  if (typeof value !== 'object' || value === null) return []
  return Object.entries(value).flatMap(([name, part]) => (name === 'id' ? [] : textsIn(part)))
}

/**
 * Whether somebody who wants an event gone may mean this one: who names a day or an employer means none of
 * another, though that be an interview, too.
 */
function isMeantGone({ store, uid, clock }: ToolParts, event: PositionEvent, text: string) {
  const { day } = spokenTimes(event.startsAt, clock.now())
  const isOfDay = !namesDay(text) || day.some((name) => isSaid(name, [text]))
  const named = store.positions
    .of(uid)
    .filter(({ companyName }) => isEmployerNamed({ companies: [companyName] }, text))
  const isOfEmployer = named.length === 0 || named.some(({ id }) => id === event.positionId)
  return /删|取消/.test(text) && isOfDay && isOfEmployer
}

function findSame({ store, uid }: ToolParts, positionId: number, form: PositionEventForm) {
  const isSame = (event: PositionEvent) =>
    event.positionId === positionId &&
    event.title === form.title &&
    event.startsAt.getTime() === form.startsAt.getTime()
  return store.positionEvents.of(uid).find(isSame)
}

function placeOf({ store, uid }: ToolParts, eventId: number) {
  const event = store.positionEvents.find(eventId)
  if (event?.uid !== uid) throw new Refusal(422, '日程不存在或已删除')
  return { event, place: { id: event.positionId, eventId } }
}

const Range = z.object({
  from: DateTime.optional(),
  to: DateTime.optional(),
  includeCompleted: z.boolean().default(false),
  offset: z.coerce.number().int().min(0).default(0),
})

export const calendarTools = {
  /** From today on when nothing else is asked; deadlines of applications stand beside the dates. */
  list_calendar: tool(Range, (parts, { from, to, includeCompleted, offset }) => {
    const { store, uid, clock } = parts
    const start = from?.getTime() ?? clock.now() - DAY / 2
    const isWithin = (time: Date) =>
      time.getTime() >= start && (!to || time.getTime() <= to.getTime())
    const events = store.positionEvents
      .of(uid)
      .filter((event) => isWithin(event.startsAt) && (includeCompleted || !event.completedAt))
      .toSorted((a, b) => a.startsAt.getTime() - b.startsAt.getTime())
    const deadlines = store.positions
      .of(uid)
      .flatMap(({ id, title, companyName, deadlineAt, status }) =>
        deadlineAt && status === 'SCREENED' && isWithin(deadlineAt)
          ? [{ positionId: id, position: title, company: companyName, deadlineAt }]
          : [],
      )
    return {
      now: new Date(clock.now()),
      items: events.slice(offset, offset + PAGE).map((event) => describe(parts, event)),
      deadlines,
      ...(events.length > offset + PAGE && { nextOffset: offset + PAGE }),
    }
  }),
  create_calendar_event: changing(
    Details.extend({ positionId: Id }),
    (parts, { positionId, ...details }) => {
      const body = formOf(null, details)
      if (findSame(parts, positionId, body)) return null
      const { names } = namesOf(parts, { ...body, positionId })
      return {
        question: '要加入这个日程吗？',
        label: '加入日程',
        of: nameOf(parts.store.positions.own(parts.uid, positionId)),
        names: [...names, '日程'],
        differences: differencesIn(parts, null, body),
      }
    },
    async (parts, { positionId, ...details }) => {
      const body = formOf(null, details)
      const known = findSame(parts, positionId, body)
      if (known) return { ...describe(parts, known), alreadyExists: true }
      return describe(parts, await parts.calls(positionEventCalls).add({ id: positionId, body }))
    },
  ),
  update_calendar_event: changing(
    Details.extend(OfEvent.shape),
    (parts, { eventId, ...details }) => {
      const { event } = placeOf(parts, eventId)
      const differences = differencesIn(parts, event, formOf(event, details))
      if (differences.length === 0) return null
      return {
        question: '要修改这个日程吗？',
        label: '修改日程',
        ...namesOf(parts, event),
        differences,
      }
    },
    async (parts, { eventId, ...details }) => {
      const { event, place } = placeOf(parts, eventId)
      const body = formOf(event, details)
      if (differencesIn(parts, event, body).length === 0) return describe(parts, event)
      return describe(parts, await parts.calls(positionEventCalls).edit({ ...place, body }))
    },
  ),
  complete_calendar_event: changing(
    OfEvent.extend({ completed: z.boolean().default(true) }),
    (parts, { eventId, completed }) => {
      const label = completed ? '标为已完成' : '重新打开'
      const { event } = placeOf(parts, eventId)
      if (completed === (event.completedAt !== null)) return null
      return {
        question: `要把这个日程${label}吗？`,
        label,
        ...namesOf(parts, event),
        differences: [],
      }
    },
    (parts, { eventId, completed }) =>
      parts
        .calls(positionEventCalls)
        .complete({ ...placeOf(parts, eventId).place, body: { completed } }),
  ),
  delete_calendar_event: changing(
    OfEvent,
    (parts, { eventId }) => {
      const { event } = placeOf(parts, eventId)
      const label = '删除日程'
      const question = '要删除这个日程吗？'
      const isAsked = (text: string) => isMeantGone(parts, event, text)
      return { question, label, ...namesOf(parts, event), differences: [], isAsked }
    },
    (parts, { eventId }) => parts.calls(positionEventCalls).remove(placeOf(parts, eventId).place),
  ),
  read_interview_preparation: tool(OfEvent, (parts, { eventId }) =>
    parts.calls(preparationCalls).read(placeOf(parts, eventId).place),
  ),
  save_interview_preparation: changing(
    OfEvent.extend({ version: z.number().int().min(0), content: PreparationPack }),
    (parts, { eventId, content }) => {
      const { event } = placeOf(parts, eventId)
      const [before, after] = [parts.store.preparations.find(eventId)?.preparation, content].map(
        textsIn,
      )
      const isAddition = before!.every((text) => after!.includes(text))
      const [old, now] = [before!, after!].map((texts) => texts.join('\n'))
      const differences = [{ label: '准备内容', before: old!, after: now! }]
      const question = '要改写这次面试的准备吗？'
      const isAsked = (text: string) => text.includes('准备')
      const named = { question, label: '改写准备', ...namesOf(parts, event) }
      return { ...named, differences, isAddition, isAsked }
    },
    (parts, { eventId, version, content }) => {
      const body = { expectedVersion: version, preparation: content }
      return parts.calls(preparationCalls).save({ ...placeOf(parts, eventId).place, body })
    },
  ),
}

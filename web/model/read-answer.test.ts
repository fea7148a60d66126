import { expect, it } from 'vitest'
import { z } from 'zod'
import { AttentionTodo } from './applications/attention'
import { PositionEventKind } from './applications/position-event'
import { PositionStage, PositionSubStatus } from './applications/position-stage'
import { SubmissionConfirmation } from './applications/task'
import { TaskMessageContent } from './applications/task-message'
import { readAnswer } from './read-answer'
import { ReviewRoundField } from './reviews/review-field'

const Note = z.object({
  id: z.number(),
  kind: z.enum(['plain', 'urgent']).optional(),
  at: z.string().nullable(),
  tags: z.array(z.string()),
  author: z.object({ name: z.string() }).nullish(),
})
const note = { id: 1, at: null, tags: [] }
const Page = z.object({ items: z.array(Note), total: z.number().default(0) })

it.each<[string, z.ZodType, unknown, unknown]>([
  ['an unknown word', Note, { ...note, kind: 'new' }, note],
  ['what may be null and is missing', Note, { id: 1, tags: [] }, note],
  [
    'a part with several faults, in a table of them',
    z.record(z.string(), z.object({ a: z.string(), b: z.string(), c: z.string() })),
    { odd: {}, good: { a: '', b: '', c: '' } },
    { good: { a: '', b: '', c: '' } },
  ],
  ['no list', Note, { id: 1, at: null, tags: null }, note],
  ['a part of a record that may be missing', Note, { ...note, author: { name: 7 } }, note],
  [
    'fields that nobody has heard of',
    z.strictObject({ a: z.string() }),
    { a: '', b: 1, c: 2 },
    { a: '' },
  ],
  [
    'one record of a list',
    Page,
    { items: [note, { id: 'x' }, note], total: 3 },
    { items: [note, note], total: 3 },
  ],
  ['two records side by side', z.array(Note), [{}, {}, note], [note]],
  ['the only record of a list', z.array(Note), [{}], []],
  ['an answer without a list', z.array(Note), null, []],
])('reads an answer without %s', (_, schema, answer, expected) => {
  const read = readAnswer(schema, answer)
  expect(read).toMatchObject({ success: true, unreadable: expect.anything() })
  expect(read.data).toEqual(expected)
})

it('makes up for what is missing in an exact reading, and leaves out nothing that was said', () => {
  const read = (answer: unknown) => readAnswer(Note, answer, { exact: true })
  expect(read({ id: 1 }).data).toEqual(note)
  expect(read({ ...note, kind: 'new' }).success).toBe(false)
  expect(read({ ...note, tags: ['a', 7] }).success).toBe(false)
})

it.each<[string, z.ZodType, unknown]>([
  ['a list of which nothing can be read', z.array(Note), [{}, {}]],
  ['such a page', Page, { items: [{}, {}], total: 2 }],
  ['a record without what it needs', Note, { ...note, id: null }],
  ['something else than was asked for', Note.nullable(), '<!doctype html>'],
  ['an object in a list’s place', z.array(Note), {}],
])('refuses %s', (_, schema, answer) => {
  expect(readAnswer(schema, answer).success).toBe(false)
})

it.each<[string, z.ZodType, object, object]>([
  ['an appointment', z.object({ kind: PositionEventKind }), { kind: 'CALL' }, { kind: 'OTHER' }],
  [
    'a step',
    z.object({ status: PositionStage, subStatus: PositionSubStatus }),
    { status: 'INTERVIEWING', subStatus: 'FIFTH_INTERVIEW' },
    { subStatus: 'INTERVIEW' },
  ],
  [
    'a message',
    TaskMessageContent,
    { type: 'notice', text: '网站今晚维护' },
    { type: 'text', text: '网站今晚维护' },
  ],
  ['a question', ReviewRoundField, { id: 'a', label: '到岗', kind: 'month' }, { kind: 'text' }],
  [
    'an approval',
    SubmissionConfirmation,
    { id: crypto.randomUUID(), summary: '', status: 'pending', operation: 'withdraw' },
    { operation: 'irreversible' },
  ],
  [
    'a to-do',
    AttentionTodo,
    {
      id: crypto.randomUUID(),
      kind: 'visit',
      action: '到场签到',
      createdAt: '2026-11-12T09:00:00Z',
    },
    { kind: 'action', action: '到场签到' },
  ],
])('shows %s of an unknown kind', (_, schema, answer, shown) => {
  expect(schema.safeParse(answer).success).toBe(false)
  expect(readAnswer(schema, answer).data).toMatchObject(shown)
})

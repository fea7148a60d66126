import { expect, it } from 'vitest'
import { differencesText } from '@/web/model/applications/form-changes'
import { browsersAtWorkFor, browsersFor, neededAt, neededLast } from './next-needed'

const GIGABYTE = 2 ** 30

const at = (minute: number) => new Date(Date.UTC(2027, 0, 1, 8, minute))
const waiting = (minute: number, task: object = {}) =>
  ({
    attention: null,
    pendingSubmission: null,
    submissionConfirmation: null,
    updatedAt: at(minute),
    ...task,
  }) as Parameters<typeof neededAt>[0]
const todo = (minute: number, more: object) => ({
  attention: { id: '', kind: 'action', createdAt: at(minute).toISOString(), ...more },
})
const card = { submissionConfirmation: { id: '', summary: '', status: 'pending' } }

it('keeps the browsers that their user comes to first', () => {
  const tasks = {
    'nothing to do': waiting(1),
    'a later card': waiting(5, card),
    'a login': waiting(9, todo(9, { action: '登录招聘网站' })),
    'an earlier card': waiting(3, card),
    'a card that asks anew': waiting(7, {
      submissionConfirmation: {
        ...card.submissionConfirmation,
        consequences: differencesText(['期望月薪：20000 → 25000']),
      },
    }),
    'a code': waiting(12, todo(12, { action: '填写验证码', smsCode: {} })),
  }
  let left = Object.entries(tasks).map(([name, task]) => ({
    name,
    neededAt: neededAt(task),
    usedAt: 0,
  }))
  const closed: string[] = []
  while (left.length > 0) {
    const last = neededLast(left)!
    closed.push(last.name)
    left = left.filter((one) => one !== last)
  }
  expect(closed).toEqual([
    'nothing to do',
    'a later card',
    'an earlier card',
    'a card that asks anew',
    'a login',
    'a code',
  ])
})

it('has as many browsers as there is room for', () => {
  expect([2, 8, 24, 256].map((size) => browsersFor(size * GIGABYTE))).toEqual([4, 10, 30, 40])
})

it('lets as many agents work as memory and cores allow', () => {
  const computers = [
    [2, 2],
    [24, 8],
    [24, 2],
    [8, 32],
    [256, 64],
  ] as const
  const atWork = computers.map(([size, cores]) => browsersAtWorkFor(size * GIGABYTE, cores))
  expect(atWork).toEqual([3, 6, 3, 3, 13])
})

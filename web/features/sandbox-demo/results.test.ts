import { expect, it } from 'vitest'
import { historyOf } from './conversation'
import { demoSteps, type StepId } from './demo-script'
import { previewCardsOf } from './results'

/** The run as it stands after so many events of a step. */
function runAt(id: StepId, count: number) {
  const place = demoSteps.findIndex((step) => step.id === id)
  const step = demoSteps[place]!
  const before = demoSteps.slice(0, place).flatMap(({ events }) => events)
  return { step, events: [...before, ...step.events.slice(0, count)], waitingForUser: false }
}

it.each([
  ['UPLOAD_RESUME', 0, 'resume', '进行中'],
  ['UPLOAD_RESUME', 3, 'resume', '已完成'],
  ['FILLING', 5, 'form', '进行中'],
  ['INFO_MISSING', 2, 'missing-fields', '待确认'],
  ['REVIEW', 0, 'missing-fields', '已完成'],
  ['COMPLETED', 1, 'receipt', '进行中'],
] as const)('in %s after %i events the card %s says %s', (id, count, key, status) => {
  const cards = previewCardsOf(runAt(id, count))
  expect(cards.find((card) => card.key === key)?.status).toBe(status)
  expect(cards.at(-1)?.key).toBe(runAt(id, count).step.artifact)
})

it('offers what a step has made once all is said, and keeps it', () => {
  const made = (id: StepId, count: number) => {
    const { step, events } = runAt(id, count)
    return historyOf(step, events).flatMap(({ artifact }) => artifact ?? [])
  }
  expect(made('FILLING', 5)).toEqual(['resume'])
  expect(made('FILLING', 6)).toEqual(['resume', 'form'])
  expect(made('INFO_MISSING', 0)).toEqual(['resume', 'form'])
})

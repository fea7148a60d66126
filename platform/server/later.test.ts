import { expect, it } from 'vitest'
import { createClock } from './clock'
import { createLater } from './later'
import { openStore } from './store'

it('goes on while nothing can be kept, and does what is due once there is room', () => {
  const store = openStore()
  const clock = createClock({ runs: false })
  let isFull = true
  const write = <Result>(run: () => Result): Result => {
    if (isFull) throw new Error('database or disk is full')
    return run()
  }
  const plans = {
    ...store.plans,
    drop: (plan: { id: number }) => write(() => store.plans.drop(plan)),
  }
  const printed: string[] = []
  const later = createLater({ ...store, plans }, clock, (line) => printed.push(line))
  const done: string[] = []
  later.deed('test', (id) => done.push(id))(1000, { uid: 1, id: 7 })

  clock.advance(1000)
  expect(printed[0]).toContain('disk is full')
  isFull = false
  clock.advance(60_000)
  expect(done).toEqual(['7'])
})

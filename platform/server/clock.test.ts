import { expect, it } from 'vitest'
import { createClock } from './clock'

it('runs what falls due in order, each at its own time, chains included', () => {
  const clock = createClock({ startAt: 0, runs: false })
  const seen: string[] = []
  const note = (name: string) => () => void seen.push(`${name}@${clock.now()}`)
  clock.after(300, note('late'))
  clock.after(100, () => {
    note('early')()
    clock.after(50, note('chained'))
  })
  const takeBack = clock.after(200, note('never'))
  takeBack()
  clock.advance(299)
  expect(seen).toEqual(['early@100', 'chained@150'])
  clock.set(5000)
  clock.advance(1)
  expect(seen.at(-1)).toBe('late@5001')
})

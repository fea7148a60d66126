import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { AttentionObservation } from '@/web/model/applications/attention-observation'
import { type AttentionObserverParts, createAttentionObserver } from './attention-observer'
import { attention } from './testing'

let visibility: DocumentVisibilityState
const sent: (AttentionObservation & { keepAlive: boolean })[] = []
const kinds = () => sent.map(({ kind }) => kind)

beforeEach(() => {
  vi.useFakeTimers()
  visibility = 'visible'
  sent.length = 0
  vi.spyOn(document, 'visibilityState', 'get').mockImplementation(() => visibility)
})
afterEach(() => vi.useRealTimers())

const observe = (parts: Partial<AttentionObserverParts> = {}) =>
  createAttentionObserver({
    attentionId: attention().id,
    document,
    window,
    browser: () => ({ state: 'ready', mode: 'page' }),
    send: async (observation, keepAlive) =>
      void sent.push({ ...AttentionObservation.parse(observation), keepAlive }),
    ...parts,
  })

it('lets one act speak for a burst, and remembers the last one', () => {
  const observer = observe()
  observer.note('interaction')
  vi.advanceTimersByTime(4_000)
  observer.note('interaction')
  observer.note('browser_interaction')
  vi.advanceTimersByTime(59_000)
  expect(kinds()).toEqual(['state', 'interaction', 'browser_interaction', 'state', 'state'])
  expect(sent.map(({ recentInteraction }) => recentInteraction)).toEqual([
    false,
    true,
    true,
    true,
    true,
  ])
  expect(sent.map(({ sequence }) => sequence)).toEqual([0, 1, 2, 3, 4])
  observer.stop(false)
})

it('is quiet while the page is hidden, but for the change itself', () => {
  const observer = observe({ attentionId: null })
  visibility = 'hidden'
  document.dispatchEvent(new Event('visibilitychange'))
  vi.advanceTimersByTime(90_000)
  expect(sent).toHaveLength(2)
  const hidden = { visible: false, focused: false, keepAlive: true, clientAttentionKnown: false }
  expect(sent[1]).toMatchObject(hidden)
  observer.stop(false)
})

it('says that the user has left, and afterwards only how a hand-back ended', () => {
  const observer = observe()
  observer.note('continue_clicked')
  observer.stop(true)
  observer.stop(true)
  document.dispatchEvent(new Event('visibilitychange'))
  vi.advanceTimersByTime(60_000)
  observer.note('state')
  observer.note('continue_accepted')
  expect(kinds()).toEqual(['state', 'continue_clicked', 'leave', 'continue_accepted'])
  expect(sent[2]).toMatchObject({ visible: false, keepAlive: true })
})

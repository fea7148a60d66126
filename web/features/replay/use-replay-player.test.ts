import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, shallowRef } from 'vue'
import type { TimedEvent } from '@/web/model/browsers/replay-actions'
import { loadPlayer } from './player-files'
import { useReplayPlayer } from './use-replay-player'

vi.mock('./player-files', () => ({
  loadPlayer: vi.fn<() => unknown>(),
  wearPlayerStyle: () => () => {},
}))

let scope = effectScope()
beforeEach(() => void (scope = effectScope()))
afterEach(() => scope.stop())

/** A player of four seconds, and what the page does to it. */
async function openPlayer(isGrowing: boolean) {
  const moves: unknown[][] = []
  let tell: (name: string, payload: unknown) => void = () => {}
  class FakePlayer {
    events: TimedEvent[]
    constructor({ props }: { props: { events: object[] } }) {
      this.events = props.events as TimedEvent[]
      tell = (name, payload) => this.listeners.get(name)?.({ payload })
    }
    listeners = new Map<string, (news: unknown) => void>()
    addEventListener = (name: string, hear: (news: unknown) => void) =>
      void this.listeners.set(name, hear)
    addEvent = (event: object) => void this.events.push(event as TimedEvent)
    getMetaData = () => ({ totalTime: this.events.at(-1)!.timestamp - this.events[0]!.timestamp })
    getReplayer = () => ({ destroy: () => {} })
    pause = () => void moves.push(['pause'])
    goto = (...move: unknown[]) => void moves.push(move)
    triggerResize = () => {}
    $set = () => {}
    $destroy = () => {}
  }
  vi.mocked(loadPlayer).mockResolvedValue(FakePlayer)
  const events = shallowRef<TimedEvent[]>([0, 4000].map((timestamp) => ({ type: 3, timestamp })))
  const { player } = scope.run(() =>
    useReplayPlayer({
      container: shallowRef(document.createElement('div')),
      path: () => 'recording',
      events: () => events.value,
      isGrowing: () => isGrowing,
      openAt: () => null,
    }),
  )!
  await vi.waitFor(() => expect(player.value).not.toBeNull())
  return { moves, events, tell: (name: string, payload: unknown) => tell(name, payload) }
}

it('goes on when more comes while the replay reaches its end', async () => {
  const { moves, events, tell } = await openPlayer(true)
  tell('ui-update-player-state', 'playing')
  tell('ui-update-current-time', 4000)
  events.value = [...events.value, { type: 3, timestamp: 6000 }]
  await nextTick()
  expect(moves).toEqual([['pause'], [4000, true]])
})

it('begins anew when a replay that shows its end is played', async () => {
  const { moves, tell } = await openPlayer(false)
  tell('ui-update-current-time', 4000)
  tell('ui-update-player-state', 'playing')
  expect(moves).toEqual([['pause'], [0, true]])
})

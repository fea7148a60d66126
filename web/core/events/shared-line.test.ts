import { afterEach, expect, it, vi } from 'vitest'
import type { LineEvents } from './line'
import { shareLine } from './shared-line'

/** The browser's locks: whoever asks first holds, the others wait in their order. */
function fakeLocks() {
  let last: Promise<unknown> = Promise.resolve()
  return {
    request(_name: string, { signal }: { signal: AbortSignal }, hold: () => Promise<void>) {
      const turn = last.then(() => (signal.aborted ? undefined : hold()))
      last = turn
      return turn
    },
  }
}

const tabs: { close: () => void }[] = []
afterEach(() => {
  for (const tab of tabs.splice(0)) tab.close()
  vi.unstubAllGlobals()
})

it('one tab holds the line for all, and the next takes over when it closes', async () => {
  vi.stubGlobal('navigator', { locks: fakeLocks() })
  const lines: LineEvents[] = []
  const open = (events: LineEvents) => {
    lines.push(events)
    let isOpen = false
    const opened = () => {
      isOpen = true
      events.opened()
    }
    lines[lines.length - 1] = { ...events, opened }
    return { isOpen: () => isOpen, close: () => (isOpen = false) }
  }
  const heard: string[] = []
  const openTab = (name: string) => {
    const note = (what: string) => void heard.push(`${name} ${what}`)
    const tab = shareLine(
      'events',
      {
        opened: () => note('opened'),
        failed: () => note('failed'),
        received: (data) => note(String(data)),
      },
      open,
    )
    tabs.push(tab)
    return tab
  }
  const hears = async (...expected: string[]) => {
    await vi.waitFor(() => expect(heard.toSorted()).toEqual(expected.toSorted()))
    heard.length = 0
  }

  const first = openTab('a')
  const second = openTab('b')
  await vi.waitFor(() => expect(lines).toHaveLength(1))
  lines[0]!.opened()
  await hears('a opened', 'b opened')
  const third = openTab('c')
  await hears('c opened')
  expect([first, second, third].map((tab) => tab.isOpen())).toEqual([true, true, true])
  lines[0]!.received('news')
  await hears('a news', 'b news', 'c news')

  first.close()
  await vi.waitFor(() => expect(lines).toHaveLength(2))
  lines[1]!.opened()
  lines[1]!.received('more')
  await hears('b opened', 'c opened', 'b more', 'c more')
})

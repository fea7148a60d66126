import { createPageLink } from './link'
import type { PageStep } from './page-step'
import { openPage } from './tools'
import type { PageNode } from './view'

type PageParts = Parameters<typeof openPage>[0]

interface Given {
  findEndpoint: () => Promise<string>
  ask?: PageParts['ask']
  files?: { id: string; name: string; localPath: string }[]
  beforeClick?: () => Promise<void>
}

/** A control, by the words beside it and its place among its namesakes; without a value it is pressed, "?" asks what it offers. */
export type NamedStep = [caption: string, value: string, place?: number]

function findNode(nodes: PageNode[], caption: string, place: number) {
  const named = nodes.filter(
    ({ ref, name }) => ref && name.replaceAll(/[*\s]/g, '').startsWith(caption),
  )
  return named[place]?.ref
}

export function stepFor(ref: string, value: string): Partial<PageStep> {
  if (value.startsWith('file:')) return { type: 'upload', ref, files: [value.slice(5)] }
  if (value === '?') return { type: 'options', ref }
  return value ? { type: 'fill', ref, value } : { type: 'click', ref }
}

/** An agent's own hands, for tests: they find what they act on as a model does. */
export function openTestHands({
  findEndpoint,
  ask = async () => ({}),
  files = [],
  beforeClick,
}: Given) {
  const over = new AbortController()
  const parts = { ask, signal: over.signal, run: { attachments: files } } as unknown as PageParts
  const link = createPageLink(findEndpoint, over.signal)
  const { page, tools, filled } = openPage(parts, link, { isGranted: () => true }, beforeClick)

  /** As many steps at once as a page lets see, until some fail; answers what was said to each turn. */
  async function take(steps: readonly NamedStep[]): Promise<{ text: string; isError?: boolean }[]> {
    const rest = [...steps]
    const turns = []
    while (rest.length > 0) {
      const { nodes } = await page.look()
      const actions = []
      while (rest[0]) {
        const [caption, value, place = 0] = rest[0]
        const ref = findNode(nodes, caption, place)
        if (!ref) break
        rest.shift()
        actions.push(stepFor(ref, value))
        // What a press brings has to be seen first.
        if (!value) break
      }
      if (actions.length === 0) throw new Error(`「${rest[0]?.[0]}」 is not to be seen`)
      const turn = await tools.act!.run({ actions }, 'call')
      turns.push(turn)
      if (turn.isError) break
    }
    return turns
  }

  return { page, tools, filled, take, end: () => over.abort() }
}

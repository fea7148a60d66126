import type { HostNode } from '@/web/resume-renderer/drawing/element-tree'
import type { LaidOutBox, Layout } from './engine-nodes'

export const textsIn = (nodes: readonly HostNode[]): string[] =>
  nodes.flatMap((node) => (node.type === '#text' ? node.text : textsIn(node.children)))

/** In bytes: the engine can't look for the syllables of a longer word, and fails. */
const LONGEST_WORD = 45
const encoder = new TextEncoder()

/** Addresses have no syllables either. */
export const canHyphenate = (text: string): boolean =>
  text
    .split(/\s+/)
    .every((word) => !/.@./.test(word) && encoder.encode(word).length <= LONGEST_WORD)

const ADDRESS = /[\w.+-]+@[\w.-]+/g
const END = /[\w.+@-]+$/
const START = /^[\w.+@-]+/

/** An e-mail address that is wider than its column would break anywhere, as "co/m". */
export class AddressBreaks {
  readonly #addresses: readonly string[]
  readonly #places = new Map<string, Set<number>>()

  constructor(texts: readonly string[]) {
    this.#addresses = [...new Set(texts.flatMap((text) => text.match(ADDRESS) ?? []))]
  }

  /** Each address that breaks, and how it stands on its lines. */
  get broken(): [address: string, lines: string][] {
    return [...this.#places].map(([address, places]) => [
      address,
      Array.from(address, (letter, at) => (places.has(at) ? `\n${letter}` : letter)).join(''),
    ])
  }

  /** Says whether this layout breaks one in a new place. */
  mend(layout: Layout): boolean {
    if (this.#addresses.length === 0) return false
    const torn = layout.pages.flatMap((page) => page.elements.flatMap(tornWords))
    return torn.map((word) => this.#part(word)).some(Boolean)
  }

  #part([end, start]: readonly [string, string]): boolean {
    const address = this.#addresses.find((known) => known.includes(end + start))
    if (!address) return false
    const from = address.indexOf(end + start)
    const place = bestPlace(address, from, from + end.length)
    const places = this.#places.get(address) ?? new Set()
    if (!place || places.has(place)) return false
    this.#places.set(address, places.add(place))
    return true
  }
}

/** After the "@", else before it, else before the last dot that the line has room for. */
function bestPlace(address: string, from: number, to: number): number | undefined {
  const sign = address.indexOf('@')
  const places = [sign + 1, sign, address.lastIndexOf('.', to)]
  return places.find((place) => place > from && place <= to)
}

/** The two halves of each word that goes on in the next line. */
function tornWords(box: LaidOutBox): [string, string][] {
  const lines = box.children.flatMap(({ textContent }) => textContent ?? [])
  const own = lines.slice(1).flatMap((next, index): [string, string][] => {
    const [end] = END.exec(lines[index] ?? '') ?? []
    const [start] = START.exec(next) ?? []
    // Behind a hyphen any word may break.
    return end && start && !end.endsWith('-') ? [[end, start]] : []
  })
  return [...own, ...box.children.flatMap(tornWords)]
}

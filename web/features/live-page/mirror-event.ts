import type { MirrorEvent } from '@/web/model/browsers/dom-stream'
import { RICH_TEXT } from './input-rules'

/** The recorder's numbers, as far as the mirror reads them. */
export const eventTypes = { snapshot: 2, change: 3, meta: 4 }
export const changes = { mutation: 0, mouse: 2, scroll: 3, resize: 4, input: 5 }
export const mouseActs = { down: 1, click: 2, focus: 5 }

type Attributes = Record<string, unknown>
interface MirrorNode {
  id: number
  tagName?: string
  attributes?: Attributes
  childNodes?: MirrorNode[]
}

/** What the view reads of an event; which parts are there depends on its kind. */
export interface MirrorEventData {
  source?: number
  type?: number
  id?: number
  x?: number
  y?: number
  width?: number
  height?: number
  node?: MirrorNode
  adds?: { node: MirrorNode }[]
  attributes?: { id: number; attributes: Attributes }[]
}

const SANDBOX = 'allow-same-origin'
const ELSEWHERE = ['password', 'file']

/**
 * Frames of a mirrored page load nothing: pictures take their place. What can't be operated here takes
 * nothing in.
 */
export class IframeEventSanitizer {
  #frames = new Set<number>()
  #closed = new Set<number>()

  clear(): void {
    this.#frames.clear()
    this.#closed.clear()
  }

  sanitise({ type, data = {} }: MirrorEvent): void {
    const { source, node, adds = [], attributes = [] } = data as MirrorEventData
    if (type === eventTypes.snapshot && node) {
      this.clear()
      this.#sanitiseNode(node)
    }
    if (type !== eventTypes.change || source !== changes.mutation) return
    for (const added of adds) this.#sanitiseNode(added.node)
    for (const change of attributes) {
      refuseTyping(change.attributes)
      withholdReferrer(change.attributes)
      if (this.#closed.has(change.id)) close(change.attributes)
      if (!this.#frames.has(change.id)) continue
      dropAddress(change.attributes)
      if ('sandbox' in change.attributes) change.attributes['sandbox'] = SANDBOX
    }
  }

  #sanitiseNode(node: MirrorNode): void {
    const { id, attributes = {} } = node
    const tagName = node.tagName?.toLowerCase()
    refuseTyping(attributes)
    withholdReferrer(attributes)
    if (tagName === 'iframe') {
      this.#frames.add(id)
      dropAddress(attributes)
      attributes['sandbox'] = SANDBOX
    }
    if (tagName === 'input' && ELSEWHERE.includes(String(attributes['type']))) {
      this.#closed.add(id)
      close(attributes)
    }
    for (const child of node.childNodes ?? []) this.#sanitiseNode(child)
  }
}

function dropAddress(attributes: Attributes): void {
  delete attributes['src']
  delete attributes['srcdoc']
}

/** The page may not ask to be named after all. */
function withholdReferrer(attributes: Attributes): void {
  delete attributes['referrerpolicy']
  if (attributes['name'] === 'referrer') attributes['content'] = 'no-referrer'
}

function close(attributes: Attributes): void {
  delete attributes['value']
  attributes['disabled'] = ''
  attributes['title'] = '请切换网页或桌面模式操作'
}

/** Rich text keeps the keyboard, so that whoever types there is told. */
function refuseTyping(attributes: Attributes): void {
  const { contenteditable } = attributes
  if (typeof contenteditable !== 'string' || contenteditable === 'false') return
  attributes['contenteditable'] = 'false'
  attributes[RICH_TEXT] = ''
  attributes['tabindex'] ??= '0'
}

import type { HostElement } from '@/web/resume-renderer/drawing/element-tree'
import type { ConversionContext } from './conversion-context'
import type { EngineNode } from './engine-nodes'
import { parseSemanticNodeKey } from './node-key'

/** What a conversion has counted so far. */
export interface Counts {
  listItems: number
  boxes: number
}

interface Part {
  element: HostElement
  context: ConversionContext
  before: Counts
}

interface KeptPart extends Part {
  nodes: EngineNode[]
  after: Counts
}

const MOST_KEPT = 1000
const kept = new Map<string, KeptPart>()

/**
 * While one types, all sections and entries but one are drawn as before: they keep the very nodes
 * that the engine was given for them. `settings` are those of the whole conversion.
 */
export function convertedOnce(
  part: Part,
  settings: string,
  convert: () => Pick<KeptPart, 'nodes' | 'after'>,
): Pick<KeptPart, 'nodes' | 'after'> {
  const key = part.element.props['data-resume-node']
  const kind = typeof key === 'string' ? parseSemanticNodeKey(key)?.kind : undefined
  if (kind !== 'section' && kind !== 'item') return convert()
  const place = `${settings} ${String(key)}`
  const keptPart = kept.get(place)
  if (keptPart && isSame(part, keptPart)) return keptPart
  const fresh = { ...part, ...convert() }
  if (kept.size === MOST_KEPT) kept.clear()
  kept.set(place, fresh)
  return fresh
}

const isSame = ({ element, context, before }: Part, known: KeptPart) =>
  isAlike(before, known.before) &&
  isAlike(context, known.context) &&
  isAlike(element, known.element)

/** For plain data. */
function isAlike(one: unknown, other: unknown): boolean {
  if (one === other) return true
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return false
  if (Array.isArray(one)) {
    if (!Array.isArray(other) || one.length !== other.length) return false
    return one.every((value, index) => isAlike(value, other[index]))
  }
  const names = Object.keys(one)
  return (
    names.length === Object.keys(other).length &&
    names.every((name) => name in other && isAlike(one[name as never], other[name as never]))
  )
}

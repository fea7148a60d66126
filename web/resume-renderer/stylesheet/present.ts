import type { Style } from '@/web/resume-renderer/drawing/style'
import type { NodePresentation } from '@/web/resume-renderer/semantic/presentation'
import type { ComputedNodeStyle, NodeStyleRecord } from './node-style'

const drawnNames: Record<string, string> = {
  '-resume-shadow-color': 'shadowColor',
  '-resume-shadow-width': 'shadowWidth',
}
const drawnName = (property: string) =>
  drawnNames[property] ??
  property.replaceAll(/-([a-z])/g, (_, letter: string) => letter.toUpperCase())

/** What the templates lay over a node's own style: only what the stylesheet or the editor sets. */
export function toNodePresentation(
  { style, specified, structural }: ComputedNodeStyle,
  base: NodeStyleRecord,
): NodePresentation {
  const { pageSize, breakBefore, breakInside, ...flow } = structural
  const set = [...specified].map((property) => [drawnName(property), style[property]])
  const startsPage = breakBefore ? true : base.structural.breakBefore && false
  const wrap = breakInside ? false : base.structural.breakInside && true
  return {
    ...(set.length > 0 && { style: Object.fromEntries(set) as Style }),
    ...(pageSize && { size: pageSize }),
    ...(startsPage !== undefined && { break: startsPage }),
    ...(wrap !== undefined && { wrap }),
    ...flow,
  }
}

import type { EngineStyle } from '@/web/resume-renderer/drawing/style-values'
import { CONTAINER_PROPERTIES, pageFixedSlices } from './box-adaptations'
import { pick, without } from './box-style'
import type { EngineBox, EngineNode, EnginePage } from './engine-nodes'
import { isFreeForm } from './free-form'

const SIDES = ['Top', 'Right', 'Bottom', 'Left'] as const

/**
 * A page as the engine takes it: repeated boxes stand first, and what flows moves into a box that
 * keeps the page's arrangement. A free-form page whose height is yet to be measured is laid out
 * without what would fill it.
 */
export function framedPage(page: EnginePage): { style: EngineStyle; children: EngineNode[] } {
  const measured = !isFreeForm(page)
  const slices = (measured ? [...borderBars(page), ...page.repeated] : []).map(
    (box): EngineNode => ({ type: 'fixed', children: pageFixedSlices(box, page) }),
  )
  const fixed = [...slices, ...page.children.filter(isFixed)]
  const style = without(page.style, BORDER)
  if (fixed.length === 0 && measured) return { style, children: page.children }
  const container: EngineStyle = pick(style, CONTAINER_PROPERTIES)
  if (measured) container.flexGrow = 1
  // The columns of a page that is a row would stretch over all of its height.
  else if (container.flexDirection === 'row') container.alignItems = 'flex-start'
  const content: EngineBox = {
    type: 'box',
    style: container,
    children: page.children.filter((child) => !isFixed(child)),
  }
  return { style: without(style, CONTAINER_PROPERTIES), children: [...fixed, content] }
}

const isFixed = (node: EngineNode) => typeof node !== 'string' && node.type === 'fixed'

const BORDER = [
  'borderWidth',
  'borderColor',
  ...SIDES.flatMap((side) => [`border${side}Width`, `border${side}Color`] as const),
] as const

/** The engine draws no border of a page: bars along its edges do. */
function borderBars({ style, width, height }: EnginePage): EngineBox[] {
  return SIDES.flatMap((side) => {
    const thickness = style[`border${side}Width`] ?? style.borderWidth
    if (typeof thickness !== 'number' || thickness <= 0) return []
    const upright = side === 'Left' || side === 'Right'
    const bar: EngineStyle = {
      position: 'absolute',
      left: side === 'Right' ? width - thickness : 0,
      top: side === 'Bottom' ? height - thickness : 0,
      width: upright ? thickness : width,
      height: upright ? height : thickness,
      backgroundColor: style[`border${side}Color`] ?? style.borderColor ?? '#000000',
    }
    return [{ type: 'box', style: bar, children: [] }]
  })
}

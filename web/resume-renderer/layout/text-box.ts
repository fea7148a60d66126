import type { EngineStyle } from '@/web/resume-renderer/drawing/style-values'
import type { EngineText } from './engine-nodes'

const BOX_PROPERTIES = [
  'backgroundColor',
  'padding',
  'paddingTop',
  'paddingRight',
  'paddingBottom',
  'paddingLeft',
  'paddingHorizontal',
  'paddingVertical',
  'border',
  'borderTop',
  'borderRight',
  'borderBottom',
  'borderLeft',
  'borderWidth',
  'borderTopWidth',
  'borderRightWidth',
  'borderBottomWidth',
  'borderLeftWidth',
  'borderColor',
  'borderTopColor',
  'borderRightColor',
  'borderBottomColor',
  'borderLeftColor',
  'borderRadius',
  'borderTopLeftRadius',
  'borderTopRightRadius',
  'borderBottomRightRadius',
  'borderBottomLeftRadius',
] as const

const PLACING_PROPERTIES = [
  'width',
  'minWidth',
  'maxWidth',
  'height',
  'minHeight',
  'maxHeight',
  'flex',
  'flexGrow',
  'flexShrink',
  'flexBasis',
  'alignSelf',
  'margin',
  'marginTop',
  'marginRight',
  'marginBottom',
  'marginLeft',
  'marginHorizontal',
  'marginVertical',
  'position',
  'top',
  'right',
  'bottom',
  'left',
  'wrap',
  'breakBefore',
] as const

const OF_THE_BOX = new Set<string>([...BOX_PROPERTIES, ...PLACING_PROPERTIES])

export const hasBoxStyle = (style: EngineStyle) =>
  BOX_PROPERTIES.some((name) => style[name] !== undefined)

/** A text that is drawn as a box, or placed as one, becomes a box that holds the text. */
export function splitTextStyle(style: EngineStyle): { box: EngineStyle; text: EngineStyle } {
  const given = Object.entries(style).filter(([, value]) => value !== undefined)
  return {
    // Otherwise a long Chinese text, to the engine one long word, leaves the paper.
    box: {
      maxWidth: '100%',
      ...Object.fromEntries(given.filter(([name]) => OF_THE_BOX.has(name))),
    },
    text: Object.fromEntries(given.filter(([name]) => !OF_THE_BOX.has(name))),
  }
}

/** The engine sets a text without runs in half the time. */
export function singleRun(text: EngineText): EngineText {
  const [only, ...others] = text.runs
  if (!only || others.length > 0 || typeof only === 'string') return text
  const style = { ...text.style, ...splitTextStyle(only.style).text }
  return singleRun({ ...text, style, runs: only.runs, href: only.href ?? text.href })
}

import type { RootContent } from 'hast'
import { common, createLowlight } from 'lowlight'
import { h, type VNode } from 'vue'

const lowlight = createLowlight(common)

function colour(node: RootContent): VNode | string {
  if (node.type === 'text') return node.value
  if (node.type !== 'element') return ''
  return h('span', { class: node.properties.className }, node.children.map(colour))
}

/** The code in coloured pieces, or null for a language that is not known. */
export function colourCode(code: string, language: string): (VNode | string)[] | null {
  if (!lowlight.registered(language)) return null
  return lowlight.highlight(language, code).children.map(colour)
}

import type { Token } from 'markdown-it'
import { type FunctionalComponent, h, type VNode } from 'vue'
import OutsideLink from '@/web/ui/OutsideLink.vue'
import ReplyCode from './ReplyCode.vue'
import ReplyFormula from './ReplyFormula.vue'
import ReplyPicture from './ReplyPicture.vue'
import WorkbenchLink from './WorkbenchLink.vue'

type Children = (VNode | string)[]

/** Nothing else of this site is opened by a reply: /logout, say. */
const isOwnPage = (href: string) => /^\/dashboard(?:[/?#][^\\]*)?$/.test(href)

function drawLeaf(token: Token): Children {
  const { type, content } = token
  switch (type) {
    case 'inline':
      return drawTokens(token.children ?? [])
    case 'fence':
    case 'code_block':
      return [h(ReplyCode, { code: content, language: /^\w[^\s{]*/.exec(token.info)?.[0] ?? '' })]
    case 'code_inline':
      return [h('code', content)]
    case 'image':
      return [h(ReplyPicture, { source: token.attrGet('src') ?? '', label: content })]
    case 'formula':
      return [h(ReplyFormula, { formula: content, isBlock: token.block })]
    case 'hardbreak':
    case 'hr':
      return [h(token.tag)]
    case 'softbreak':
      return ['\n']
    default:
      return [content]
  }
}

function drawElement(token: Token, children: Children): Children {
  if (token.hidden) return children
  if (token.type === 'link_open') {
    const href = token.attrGet('href') ?? ''
    return [h(isOwnPage(href) ? WorkbenchLink : OutsideLink, { href }, () => children)]
  }
  if (token.type === 'table_open') {
    return [h('div', { class: 'chat-table', tabindex: 0 }, [h('table', children)])]
  }
  return [h(token.tag, { start: token.attrGet('start') ?? undefined }, children)]
}

/** Elements are made one by one and carry no attribute of the text: nothing in it can run. */
function drawTokens(tokens: Token[]): Children {
  const open: { token: Token; siblings: Children }[] = []
  let children: Children = []
  for (const token of tokens) {
    if (token.nesting === 1) {
      open.push({ token, siblings: children })
      children = []
    } else if (token.nesting === 0) {
      children.push(...drawLeaf(token))
    } else {
      const ended = open.pop()
      if (ended) children = [...ended.siblings, ...drawElement(ended.token, children)]
    }
  }
  return children
}

export const ReplyBlock: FunctionalComponent<{ tokens: Token[] }> = ({ tokens }) =>
  drawTokens(tokens)
ReplyBlock.props = ['tokens']

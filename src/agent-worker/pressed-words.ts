import { plainName, saysOnward, saysSend } from '@/platform/page-controls/button-words.js'
import { isField } from './form-answers'
import type { PageNode, PageView } from './page/view'

const doesMore = ({ name }: PageNode) => saysOnward(plainName(name)) || saysSend(plainName(name))

const QUESTION = /[?？]$/

/**
 * Some pages ask by nothing but words, and go on as soon as one is pressed: answers what such a page would be
 * with circles. Outside a form only what is put as a question is one.
 */
export function readPressedWord(view: PageView, isInForm: boolean): PageView | undefined {
  const { nodes, pressed } = view
  const at = nodes.findIndex(({ ref, name }) => ref && name === pressed)
  const isOther = (node: PageNode) => node.role !== nodes[at]?.role || doesMore(node)
  const first = nodes.slice(0, at + 1).findLastIndex(isOther) + 1
  const end = nodes.findIndex((node, place) => place > at && isOther(node))
  const row = nodes.slice(first, end < 0 ? undefined : end)
  const above = nodes.slice(nodes.slice(0, first).findLastIndex(({ ref }) => ref) + 1, first)
  // An answer that nobody can choose any more may stand between them.
  const before = above.findLast(({ name }) => QUESTION.test(name)) ?? above.at(-1)
  const isAsked = before && (isInForm || QUESTION.test(before.name))
  // A window over a form may ask so, too, where what it offers looks like answers.
  const isAlone = nodes.every(
    (node) => row.includes(node) || !isField(node) || row[0]?.role === 'radio',
  )
  if (at < first || row.length < 2 || !isAsked || !isAlone) return undefined
  const circle = { role: 'radio', set: 0, question: before.name }
  const read = row.map((node) => ({
    ...node,
    ...circle,
    states: node === nodes[at] ? ['checked'] : [],
  }))
  return { ...view, nodes: nodes.toSpliced(first, row.length, ...read) }
}

/** Whether the question has gone with the press, and no field has taken the word. */
export const hasAnswered = ({ pressed, nodes }: PageView, now: PageView): boolean =>
  !now.nodes.some(
    ({ ref, name, value }) =>
      value === pressed ||
      nodes.some((one) => one.set === 0 && one.ref === ref && one.name === name),
  )

import { advancesBy, plainName, saysSend } from '@/platform/page-controls/button-words.js'
import { fieldName, isField, plain } from './form-answers'
import type { PageNode, PageView } from './page/view'

/** What a site gets only by a button of its own: an entry that is still to be added to its list, a file to be uploaded. */
export interface Unpressed {
  names: string[]
  button: { ref: string; name: string }
}

const UPLOADS = /上传|upload/i
/** A single word may be a heading by chance. */
const LEAST = 2

/** Names of fields that stand beside each other as well, as the headings of a list do. */
function headingsOf(nodes: PageNode[]): string[] {
  const said = nodes.map(({ ref, name }) => (ref ? '' : plain(name)))
  const isBeside = (at: number) => [at - 1, at + 1].some((place) => said[place])
  const counted = said.filter((text, at) => text && isBeside(at))
  const names = new Set(nodes.filter(isField).map(fieldName))
  const isHeading = (name: string) =>
    counted.includes(name) && said.filter((text) => text === name).length > 1
  return [...names].filter(isHeading)
}

/** `listed` are the names of fields that have gone into a list of this page before. */
export function findUnpressed({ nodes }: PageView, listed: string[]): Unpressed[] {
  const isOnward = ({ name }: PageNode) => advancesBy(plainName(name)) || saysSend(plainName(name))
  function buttonBehind(at: number): Unpressed['button'] | undefined {
    const next = nodes.slice(at + 1).find(({ ref }) => ref)
    return next?.ref && !isField(next) && !isOnward(next)
      ? { ref: next.ref, name: next.name }
      : undefined
  }
  const files = nodes.flatMap((node, at) => {
    const isShown = nodes.some(({ ref, name }) => !ref && name.includes(node.value))
    const isChosen = node.role === 'file' && node.value !== '' && node.isWaiting !== false
    const button = isChosen && !isShown && buttonBehind(at)
    return button && UPLOADS.test(button.name) ? { names: [plain(node.name)], button } : []
  })
  const headings = [...headingsOf(nodes), ...listed]
  const isOfEntry = (node: PageNode) => isField(node) && headings.includes(fieldName(node))
  const entry = nodes.filter((node) => isOfEntry(node) && node.value !== '')
  const isWritten = entry.length >= LEAST && entry.some(({ role }) => role === 'textbox')
  const button = isWritten && buttonBehind(nodes.findLastIndex(isOfEntry))
  return button ? [...files, { names: entry.map(fieldName), button }] : files
}

/** To the agent, before its page is left or its card is made. */
export const unpressedText = ({ names, button }: Unpressed, isHere: boolean) =>
  isHere
    ? `「${names.join('、')}」填好了，但后面的 [${button.ref}]「${button.name}」还没点，网站还没有收下。`
    : `前面一页的「${names.join('、')}」填好以后没有点「${button.name}」，网站没有收下。请回去看一看。`

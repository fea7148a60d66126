import { parentOf, textOf } from './controls.js'
import { fieldsIn, isChoice, isTypedHere, tidy, upFrom } from './drawn.js'
import { numberOf } from './references.js'

/** What changes an entry of a list, or takes it out. Pages call their icons so, too. */
export const CHANGES =
  /^[^\p{L}]*(编辑|修改|更改|删除|移除|edit|modify|delete|remove)|图标 \S*(edit|modify|delete|remove|trash|pencil|bianji|shanchu)/iu
const LONGEST_NAME = 20
const SPEAKS = /[\p{L}\p{N}]/u

const isChange = ({ ref, role, name }) =>
  ref && /^(button|link|clickable)$/.test(role) && name.length < LONGEST_NAME && CHANGES.test(name)

/** Boxes only choose among entries. */
const isFilledIn = (element) =>
  fieldsIn(element).some((one) => !isChoice(one)) ||
  [...element.querySelectorAll('*')].some(isTypedHere)

/** What is pressed beside it, such as 上移, is drawn alike. */
const isBeside = (one, control) =>
  one === control ||
  (parentOf(one) === parentOf(control) &&
    one.localName === control.localName &&
    one.className === control.className)

const without = (text, parts) =>
  tidy(parts.reduce((rest, part) => rest.replace(part, ''), text)).replace(/^[*＊]\s*/, '')

/** The entry that a control belongs to, and what heads it where that stands in a row with the control. */
function entryAround(control, controls) {
  const own = (at) => controls.filter((one) => at.contains(one))
  const saidIn = (at) => without(textOf(at), own(at).map(textOf))
  const row = [...upFrom(parentOf(control))].find((at) => SPEAKS.test(saidIn(at)))
  if (!row || isFilledIn(row)) return null
  let whole = row
  let part = row
  for (let at = parentOf(row); at && at.localName !== 'body'; at = parentOf(at)) {
    const [first] = [...at.children].filter(textOf)
    if (first !== part || isFilledIn(at) || own(at).length > own(row).length) break
    // The button for another entry says nothing of this one.
    if (headingIn(at) !== headingIn(whole)) whole = at
    part = at
  }
  const isHeaded = textOf(whole) !== textOf(row)
  return { whole, head: isHeaded ? row : null, title: isHeaded ? saidIn(row) : '' }
}

const PRESSED = 'button, a, [role=button]'
const HEADING = 'h1, h2, h3, h4, h5, h6'
const headingIn = (element) =>
  without(
    textOf(element),
    [...element.querySelectorAll('*')]
      .filter((one) => one.matches(PRESSED) || getComputedStyle(one).cursor === 'pointer')
      .map(textOf),
  )

/** The first words since whatever else the form holds before its list. */
function titleOf(entry, entries) {
  const isOther = (one) =>
    fieldsIn(one).length > 0 || [...entries.keys()].some((whole) => one.contains(whole))
  for (const at of upFrom(entry)) {
    let title = ''
    for (let near = at.previousElementSibling; near; near = near.previousElementSibling) {
      if (entries.has(near) && !title) continue
      if (isOther(near)) return title
      title = headingIn(near) || title
      if (title && near.matches(HEADING)) return title
    }
    if (title && at.localName !== 'tr') return title
  }
  return ''
}

/** The heading of its column, for what stands in a table. */
function columnOf(element) {
  const cell = element.closest('td')
  const heading = cell?.closest('table').rows[0]?.cells[cell.cellIndex]
  return heading?.localName === 'th' ? `${textOf(heading)}：` : ''
}

/** What an entry says, line by line, as it is drawn. */
function textIn(said) {
  let text = ''
  let end = Infinity
  let column = ''
  for (const { element, name } of said) {
    const { top, bottom } = element.getBoundingClientRect()
    const heading = columnOf(element)
    const between = top >= end - 1 ? '\n' : ' '
    text += (text && between) + (heading === column ? '' : heading) + name
    ;[end, column] = [bottom, heading]
  }
  return text
}

/** Marks what a form shows of entries that it holds by now, and that their fields have left. */
export function markEntries(nodes, elements) {
  const seen = nodes.map((node, at) => ({ node, element: elements[at], name: node.name }))
  const controls = seen.filter(({ node }) => isChange(node)).map(({ element }) => element)
  const isText = ({ node, element }) =>
    node.role !== 'button' &&
    SPEAKS.test(textOf(element)) &&
    !controls.some((control) => isBeside(element, control))
  const entries = new Map(
    controls.flatMap((one) => {
      const entry = entryAround(one, controls)
      return entry ? [[entry.whole, entry]] : []
    }),
  )
  for (const { whole, head, title } of entries.values()) {
    const isOwn = ({ element }) =>
      whole.contains(element) && !head?.contains(element) && !isChoice(element)
    const own = seen.filter(isOwn)
    const text = textIn(own.filter(isText))
    const entry = { id: numberOf(whole), title: title || titleOf(whole, entries), text }
    if (text) for (const { node } of own) node.entry = entry
  }
  return nodes
}

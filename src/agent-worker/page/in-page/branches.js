import { placeOf } from './boxes.js'
import { textOf } from './controls.js'
import { hasSize, upFrom } from './drawn.js'
import { look, wordsOf } from './look.js'
import { find } from './reading.js'
import { numberOf } from './references.js'

const SPEAKS = /[\p{L}\p{N}]/u
const TREES = '[role=treeitem], [role=tree], [class*=tree]'

/** Trees open their branches by a small mark in front of the name. */
function openerOf(ref) {
  const element = find(ref)
  const { x, y, height } = placeOf(element)
  const around = [...upFrom(element)]
  const tree = around.findLast((one) => one.matches(TREES))
  for (const at of around.slice(1, 5).toReversed()) {
    if (!tree?.contains(at)) continue
    // A picture may stand between that mark and the name.
    const mark = look(at).find((item) => {
      const place = placeOf(item.element)
      const isBefore = place.x + place.width <= x + 2 && place.width >= 6 && place.width <= 40
      const isBeside = Math.abs(place.y + place.height / 2 - y - height / 2) < height / 2
      return (
        isBefore && isBeside && /clickable|button/.test(item.role) && !SPEAKS.test(wordsOf(item))
      )
    })
    if (mark) return String(numberOf(mark.element))
  }
  return null
}

export const openersOf = (refs) => refs.map(openerOf)

const LEADS_ON = /[\p{L}\p{N}]\s*[›>▸▶❯]$/u
const LARGEST_MARK = 24
const ITEMS = 'li, [role=option], [role^=menuitem]'

/** A sign without words behind a name, as cascades have it on what holds more. */
function hasMarkBehind(item, right) {
  const { content, width } = getComputedStyle(item, '::after')
  if (/[›>▸▶❯→]/.test(content) || parseFloat(width) <= LARGEST_MARK) return true
  return [...item.querySelectorAll('*')].some((one) => {
    const { x, width: wide } = one.getBoundingClientRect()
    const isSign = hasSize(one) && wide <= LARGEST_MARK && !SPEAKS.test(textOf(one))
    return isSign && x >= right - 2 && one.checkVisibility({ visibilityProperty: true })
  })
}

/** Where the words of an element end; its sign may lie within it, too. */
function endOfWords(element) {
  const walker = document.createTreeWalker(element, NodeFilter.SHOW_TEXT)
  const range = new Range()
  let right = 0
  while (walker.nextNode()) {
    if (!SPEAKS.test(walker.currentNode.textContent ?? '')) continue
    range.selectNodeContents(walker.currentNode)
    right = Math.max(right, range.getBoundingClientRect().right)
  }
  return right || element.getBoundingClientRect().right
}

/** Whether an option of a cascade holds others. */
function leadsOn(ref) {
  const element = find(ref)
  const said = textOf(element)
  const around = [...upFrom(element)].slice(0, 4)
  const end = around.findIndex((at) => at.matches(ITEMS))
  // A list may have a single one.
  const own = end < 0 ? around : around.slice(0, end + 1)
  const item = own.findLast((at) => textOf(at) === said)
  if (!item) return false
  const isCalledSo = item.ariaHasPopup === 'true' || item.ariaHasPopup === 'menu'
  return LEADS_ON.test(said) || isCalledSo || hasMarkBehind(item, endOfWords(element))
}

export const leadOn = (refs) => refs.map(leadsOn)

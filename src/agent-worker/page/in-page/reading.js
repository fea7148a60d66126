import { choicesWith, readChoice } from './choices.js'
import { isBetween, isSecret, textBefore, textOf } from './controls.js'
import { withCounts, withDrawnLists } from './drawn-lists.js'
import { FIELDS, drawnFor, isFile, isTouchable, tidy, upFrom, usedIn } from './drawn.js'
import { markEntries } from './entries.js'
import { cellOf, noteCells, readCell } from './grids.js'
import { FIELD_ROLES } from './kinds.js'
import { look } from './look.js'
import { besideName, fieldName, listName, nameOf, optionsOf } from './names.js'
import { hiddenBoxOf, joinLoneCircles, questionOf } from './questions.js'
import { elementAt, numberOf, succeed } from './references.js'
import { isSwitchedOn } from './switches.js'
import { tagsBeside } from './tags.js'
import { withTransfers } from './transfers.js'
import { contentOf, uploaderOf, wasUploaded } from './uploads.js'
import { PROMPT, isUnchosen, statesOf, valueOf, vividnessOf } from './values.js'

export const isInline = (element) => /^(inline|contents)/.test(getComputedStyle(element).display)

function blockOf(element) {
  for (const at of upFrom(element)) if (!isInline(at)) return at
  return element
}

/** A hint, a count or a message to the fields before it, and no heading of those that follow. */
function isAside(element, said) {
  // It may stand loosely beside its field.
  const text = [...element.childNodes].find(
    (node) => node.nodeType === Node.TEXT_NODE && tidy(node.data) === said,
  )
  const around = [...upFrom(element)].find((at) => at.querySelector(FIELDS))
  const isBefore = (field) =>
    (field.compareDocumentPosition(text ?? element) & Node.DOCUMENT_POSITION_FOLLOWING) > 0
  return Boolean(around) && usedIn(around).every(isBefore)
}

const leftOf = ({ ref }) => drawnFor(find(ref)).getBoundingClientRect().x

/** The stars of each row, from left to right, by the reference of any of them. */
const rows = new Map()

/** Fonts of icons have signs of their own. */
const STAR = /^[★☆\p{Co}]$/u

/** Stars and the like have no names: their places tell them apart. */
function numberRows(nodes) {
  // Those that are chosen may be called otherwise than the rest.
  const isOfRow = (one, other) =>
    one?.ref &&
    one.role === other.role &&
    (one.name === other.name ||
      (STAR.test(one.name) && STAR.test(other.name)) ||
      rows.get(other.ref)?.includes(one.ref))
  for (let from = 0; from < nodes.length; from++) {
    const first = nodes[from]
    let end = from + 1
    while (isOfRow(nodes[end], first)) end++
    // Full and empty ones: tools have more signs.
    const signs = new Set(nodes.slice(from, end).map(({ name }) => name)).size
    if (first.ref && end - from >= 3 && signs <= 2 && !FIELD_ROLES.test(first.role)) {
      const caption = textBefore(find(first.ref)) || first.name
      const row = nodes.slice(from, end).toSorted((one, other) => leftOf(one) - leftOf(other))
      for (const [at, one] of row.entries()) {
        rows.set(
          one.ref,
          row.map(({ ref }) => ref),
        )
        one.name = `${caption} ${at + 1}/${row.length}`
        Object.assign(one, { set: numberOf(find(row[0].ref)), question: caption })
      }
      const last = row.find(({ ref }) => isLastStar(ref))
      if (last?.role === 'clickable') last.states = ['selected']
      from = end - 1
    }
  }
  return nodes
}

/** The star that stands for a number, by any of its row. */
export const starOf = (ref, number) => rows.get(String(ref))?.[number - 1] ?? null

/** Whether the stars of its row are gilded as far as this one, and no further. */
export function isLastStar(ref) {
  const row = rows.get(String(ref)) ?? []
  const colours = row.map((one) => vividnessOf(find(one)))
  const end = colours.findIndex((one) => one !== colours[0])
  const isRest = colours.slice(end).every((one) => one === colours[end] && one < colours[0])
  return end > 0 && isRest && row[end - 1] === String(ref)
}

/** Fields under one heading, such as those of a login, are told apart by what they ask for. */
function tellApart(nodes) {
  const fields = nodes.filter(({ ref, role }) => ref && /textbox|spinbutton/.test(role))
  const told = fields.map((node) => {
    const example = tidy(find(node.ref).getAttribute('placeholder'))
    const isPart = example && node.name.endsWith(` ${example}`)
    const heading = isPart ? node.name.slice(0, -example.length - 1) : ''
    return { node, name: node.name, example, heading }
  })
  for (const { node, name, example, heading } of told) {
    const isUnclear = told.some((other) => other.name === name && other.example !== example)
    if (isUnclear) node.name = tidy(`${name} ${example}`)
    // What most of them are called is the name of the form.
    const alike = told.filter((other) => heading && other.heading === heading)
    if (alike.length > 2 && alike.length * 2 > told.length) node.name = example
  }
}

/** An example of what to write is no part of a name, unless it tells fields apart. */
function withoutExamples(nodes) {
  const fields = nodes.filter(({ ref, role }) => ref && /textbox|spinbutton/.test(role))
  const short = fields.map((node) => {
    const example = tidy(find(node.ref).getAttribute('placeholder'))
    const isBehind = example && node.name.endsWith(` ${example}`)
    return { node, example, name: isBehind ? node.name.slice(0, -example.length - 1) : node.name }
  })
  for (const { node, example, name } of short) {
    const isUnclear = short.some((one) => one.name === name && one.example !== example)
    if (name === node.name || isUnclear) continue
    node.name = name
    node.states = [...node.states, `如 ${example.replaceAll(/[(),]/g, ' ')}`]
  }
}

/** A file that a button of its own has to send first is no answer yet. */
function readFile(element, states) {
  const button = uploaderOf(element)
  const content = contentOf(element)
  if (!button) return { content, ...(wasUploaded(element) && { isWaiting: false }) }
  const said = textOf(button) || tidy(button.value)
  return { content, isWaiting: true, states: [...states, `还没有上传，要再点击「${said}」`] }
}

/** What a control holds, in the words that its page shows. */
function heldBy(element, role) {
  if (role === 'clickable' || isUnchosen(element)) return ''
  return role === 'button' ? besideName(element) : valueOf(element)
}

const readable = () => withDrawnLists(withCounts(withTransfers(look())))

const areaOf = (element) => [...upFrom(element)].find(isTouchable)

/** A row may answer to clicks as a whole, and each of its choices for itself: its words name them. */
function isCaptionOfChoices(element, { name }, next) {
  if (!next?.ref || next.question !== name) return false
  const [area, choice] = [areaOf(element), elementAt(next.ref)]
  return Boolean(area?.contains(choice)) && areaOf(choice) !== area
}

/** What there is to read and to use, each with its name. */
function list(items) {
  noteCells(items)
  const nodes = items.map(({ element, text, role, list: drawn }) => {
    const ref = String(numberOf(element))
    if (drawn) return { ref, role, ...drawn }
    // A message that goes away when it is pressed only asks for something.
    if (role === 'clickable' && PROMPT.test(text) && !element.closest('[role=alert]')) {
      return { ref, role: 'combobox', name: listName(element, text) }
    }
    const cell = role === 'clickable' ? cellOf(element) : undefined
    if (cell) return readCell(element, cell)
    const box = role === 'clickable' && text ? hiddenBoxOf(element) : null
    if (box) {
      const states = statesOf(box, box.type)
      return { ref, role: box.type, name: text, states, ...questionOf(box, box.type) }
    }
    const choices = /^(clickable|button|link)$/.test(role) ? choicesWith(element) : null
    if (choices) return readChoice(element, choices)
    if (!role) {
      const place = {
        block: numberOf(blockOf(element)),
        ...((isBetween(text) || isAside(element, text)) && { isAside: true }),
      }
      return { ...place, role, name: text }
    }
    const isOn = /clickable|button/.test(role) ? isSwitchedOn(element) : undefined
    const states = statesOf(element, role)
    return {
      ref,
      role,
      name: nameOf(element, role, text),
      value: heldBy(element, role),
      states: isOn ? [...states, 'checked'] : states,
      options: optionsOf(element),
      ...(isFile(element) && readFile(element, states)),
      ...(element.matches(FIELDS) && isSecret(element) && { isSecret: true }),
      isSwitchedOn: isOn,
      ...questionOf(element, role),
    }
  })
  // The label around a list also says what was chosen.
  for (const node of nodes) {
    const isBehind = node.value && !node.options && node.name.endsWith(` ${node.value}`)
    const caption = isBehind ? node.name.slice(0, -node.value.length).trim() : ''
    // A site may have written 姓名 into "* 姓名".
    if (/\p{L}/u.test(caption)) node.name = caption
  }
  // A caption that answers to clicks does what its field does.
  for (const [at, node] of nodes.entries()) {
    const next = nodes[at + 1]
    const isSame = next?.name === node.name && FIELD_ROLES.test(next.role)
    const isNamed = isSame || (next?.ref && next.name.startsWith(`${node.name} `))
    const isCaption = isNamed || isCaptionOfChoices(items[at].element, node, next)
    if (node.role === 'clickable' && isCaption) {
      nodes[at] = { block: numberOf(blockOf(items[at].element)), role: '', name: node.name }
    }
  }
  // An icon beside a field is a part of it; alone in its row it goes by the row's caption.
  const named = new Set(nodes.filter(({ role }) => FIELD_ROLES.test(role)).map(({ name }) => name))
  for (const node of nodes) {
    const [, caption, hint] = /^(.*) (图标 .*)$/.exec(node.name) ?? []
    if (node.ref && named.has(caption)) node.name = hint
  }
  // What a field has taken stands around it in words of its own.
  const tags = items.flatMap(({ element, role }) => (role === 'textbox' ? tagsBeside(element) : []))
  for (const [at, node] of nodes.entries())
    if (!node.ref && tags.some(({ element }) => element.contains(items[at].element)))
      node.isAside = true
  tellApart(nodes)
  withoutExamples(nodes)
  const elementsOf = items.map(({ element }) => element)
  return markEntries(numberRows(joinLoneCircles(nodes)), elementsOf)
}

/** By what the page said when it was last read: the names of its parts, in their order. */
let read = []
const MOSTLY_SAME = 0.6

/** What has gone from sight has other words around it, or none. */
export const nameAsRead = (ref) => read.find((node) => node.ref === String(ref))?.name

/** What a choice answers, where that has words of its own. */
export const questionAsRead = (ref) => read.find((node) => node.ref === String(ref))?.question ?? ''

/** Fields and lists keep that name, whatever is chosen in them and wherever they have moved. */
export function fieldAsRead(ref) {
  const node = read.find((one) => one.ref === String(ref))
  return node && FIELD_ROLES.test(node.role) ? node.name : ''
}

/** Scripts that wait for the whole document often draw the form; pictures may come later. */
function isDrawn() {
  const [visit] = /** @type {PerformanceNavigationTiming[]} */ (
    performance.getEntriesByType('navigation')
  )
  return document.readyState === 'complete' || Boolean(visit?.domContentLoadedEventStart)
}

/** Sites that ask their server at a choice draw the whole form anew: its fields keep their numbers. */
function readAgain() {
  const items = readable()
  const now = list(items)
  const isDrawnAnew = read.some(({ ref }) => ref && !elementAt(ref)?.isConnected)
  if (!isDrawnAnew || !isSamePage(now)) return now
  succeedAll(items, now)
  return list(items)
}

/** Old sites show one page after another in the same frame: their document is that of the frame. */
function openedLast() {
  const documents = read.flatMap(({ ref }) => (ref && elementAt(ref)?.ownerDocument) || [])
  const views = [...new Set(documents)].flatMap(({ defaultView }) => defaultView ?? [])
  return Math.max(...[window, ...views].map((view) => view.performance.timeOrigin))
}

export function readPage() {
  read = readAgain()
  const isReady = document.readyState !== 'loading'
  const openedAt = openedLast()
  const { title } = document
  const isWindow = Boolean(opener)
  return { url: location.href, title, openedAt, isWindow, isReady, isDrawn: isDrawn(), nodes: read }
}

export const fileFields = () =>
  look()
    .filter(({ element }) => isFile(element) && !element.matches(':disabled'))
    .map(({ element }) => ({ ref: String(numberOf(element)), name: fieldName(element) }))

/** Where the controls of each name stand. */
function placesOfNames(nodes) {
  const places = new Map()
  for (const [at, { ref, name }] of nodes.entries())
    if (ref) places.set(name, [...(places.get(name) ?? []), at])
  return places
}

/** Whether it is the page that was read last, with other parts perhaps. */
function isSamePage(now) {
  const names = new Set(now.map(({ name }) => name))
  return read.filter(({ name }) => names.has(name)).length >= read.length * MOSTLY_SAME
}

/** What is drawn anew at one press may be so again at the next: all of it takes over at once. */
function succeedAll(items, now) {
  const own = new Set(read.map(({ ref }) => ref))
  const [before, after] = [read, now].map(placesOfNames)
  for (const [name, places] of before) {
    const others = after.get(name) ?? []
    if (others.length !== places.length) continue
    for (const [at, place] of places.entries()) {
      const { ref } = read[place]
      if (own.has(now[others[at]].ref) || elementAt(ref)?.isConnected) continue
      succeed(Number(ref), items[others[at]].element)
    }
  }
}

/** Apps of views draw everything anew at each change: the same part of the same page takes over. */
function successorOf(ref) {
  const at = read.findIndex((node) => node.ref === ref)
  if (at < 0) return undefined
  const items = readable()
  const now = list(items)
  if (!isSamePage(now)) return undefined
  succeedAll(items, now)
  const { name } = read[at]
  const placesIn = (nodes) => nodes.flatMap((node, place) => (node.name === name ? place : []))
  const [old, same] = [placesIn(read), placesIn(now)]
  if (old.length === same.length) return items[same[old.indexOf(at)]].element
  // What shows its value as its name is known by its place alone.
  return now.length === read.length ? items[at].element : undefined
}

/** The element of a reference, wherever it is now. */
export function elementOf(ref) {
  const element = elementAt(ref)
  if (element?.isConnected) return element
  const successor = successorOf(String(ref))
  if (successor) succeed(Number(ref), successor)
  return successor
}

export function find(ref) {
  const element = elementOf(ref)
  if (element) return element
  throw new Error(`没有 ${ref} 这个元素，网页内容可能已经变化，请重新 observe`)
}

import { placeOf } from './boxes.js'
import { FIELD_BUTTONS } from './buttons.js'
import { boxesWith, captionOf, isSecret, parentOf, textOf } from './controls.js'
import { FIELDS, drawnFor, fieldsIn, isChoice, isTyped, tidy, upFrom, usedIn } from './drawn.js'
import { look, wordsOf } from './look.js'
import { optionsOf } from './names.js'
import { hitsAtEdges, isAside, isCovered, makeRoom, topmostAt } from './places.js'
import { elementOf, fieldAsRead, find, isInline } from './reading.js'
import { elements, numberOf } from './references.js'
import { isSegmented } from './segments.js'
import { boxOf, isFramed, isMiddleIn, shownIn, valueOf, withoutCaption } from './values.js'

const LONGEST_LINE = 160

/** What could be seen before, with all its texts; whatever else is there later has appeared since. */
let before = new Map()

/** What lay over the page already: the field may stand in a dialog itself. */
let veilsBefore = new Set()

export const wasThere = (element) => before.has(element) || veilsBefore.has(element)

/** The same, for pages that draw everything anew: what is said where. */
let saidBefore = new Set()
let isRedrawn = false

const sayingOf = (item) => {
  const { x, y } = placeOf(item.element)
  return `${wordsOf(item)} ${Math.round(x)} ${Math.round(y)}`
}

/**
 * What a field is drawn in: it shows there what was chosen, and that is nothing new.
 * @type {Element | null}
 */
let around = null
let aroundFor = null
/** @type {ReturnType<typeof placeOf> | null} */
let aroundAt = null

export const surroundings = () => around

/** Lists that are searched lay what was chosen over the whole frame of the field. */
function withLayers(box) {
  const own = box.getBoundingClientRect()
  const others = [...upFrom(parentOf(box))]
  const end = others.findIndex((at) => {
    const { height, width } = at.getBoundingClientRect()
    return Math.abs(height - own.height) > 3 || Math.abs(width - own.width) > 3
  })
  return others[end - 1] ?? box
}

const NARROWEST = 60

/** Drawn lists for the least and the most stand in one row, each in a frame of its own. */
const isOneOfFrames = (box) =>
  box.className !== '' &&
  box.getBoundingClientRect().width >= NARROWEST &&
  isFramed(box) &&
  [...(box.parentElement?.children ?? [])].some(
    (one) => one !== box && one.className === box.className,
  )

function surroundingsOf(element) {
  if (!element) return null
  // What is no field is drawn as a whole.
  const box = element.matches(FIELDS) && boxOf(element)
  if (box) return withLayers(box)
  let found = element
  for (const at of upFrom(parentOf(element))) {
    const { height } = at.getBoundingClientRect()
    if (height > 70 || usedIn(at).length > 1 || isOneOfFrames(found)) break
    found = at
  }
  return found
}

/** A list may stand open below the field that narrows it all along, and is as good as opened by it. */
function standingWith(field) {
  for (const at of field?.matches(FIELDS) ? [...upFrom(parentOf(field))].slice(0, 4) : []) {
    if (usedIn(at).length > 1) return []
    const options = [...at.querySelectorAll('[role=option]')].filter((one) => one.checkVisibility())
    if (options.length > 1) return options
  }
  return []
}

/** What a failure has left open for a field, as it can't be closed: it is new again at the next try. */
let leftOpen = { ref: '', elements: /** @type {Element[]} */ ([]) }

export function leaveOpen(ref) {
  leftOpen = {
    ref,
    elements: look()
      .filter(isNew)
      .map(({ element }) => element),
  }
}

/** Answers whether there is such a list. */
export function mark(ref) {
  if (ref) makeRoom(find(ref))
  const standing = new Set(standingWith(ref && find(ref)))
  const left = new Set(leftOpen.ref === ref ? leftOpen.elements : [])
  const items = look().filter(({ element }) => !standing.has(element) && !left.has(element))
  before = new Map()
  for (const { element, text } of items) {
    before.set(element, (before.get(element) ?? new Set()).add(text))
  }
  veilsBefore = new Set(hitsAtEdges().map(({ hit }) => hit))
  saidBefore = new Set(items.map(sayingOf))
  isRedrawn = false
  aroundFor = ref
  surround(ref && find(ref))
  return standing.size > 0
}

function surround(element) {
  around = element ? surroundingsOf(element) : null
  aroundAt = around && placeOf(around)
}

const isNew = ({ element, text }) => !before.get(element)?.has(text)

const TELLS_TIME = /\p{L}.*\d{1,2}:\d{2}/u
/** A page that keeps its form by itself says when, at any moment. */
const isClock = ({ element, text }) => before.has(element) && TELLS_TIME.test(text)

/** What was chosen may be drawn anywhere within the field. */
function newInField() {
  if (!around) return ''
  const frame = placeOf(around)
  const isWithin = ({ element }) => isMiddleIn(placeOf(element), frame)
  const found = look(/** @type {HTMLElement} */ (around)).filter(
    (item) => isNew(item) && isWithin(item),
  )
  return found.map(wordsOf).join(' ').trim()
}

export function news() {
  const isGone = around !== null && !around.isConnected
  isRedrawn ||= isGone
  const successor = isGone && elementOf(aroundFor)
  if (successor) surround(successor)
  return look()
    .filter((item) => isNew(item) && !isClock(item))
    .filter((item) => !isRedrawn || !saidBefore.has(sayingOf(item)))
    .filter(({ element }) => !isInField(element) && !isOfForm(element))
    .map(describe)
}

/**
 * A part of the form may come late, as the answer to an earlier question: it stands in the form's own rows,
 * above the control, and has fields of its own.
 */
function isOfForm(element) {
  if (!around?.isConnected || !around.checkVisibility()) return false
  const path = [...upFrom(element)]
  const own = path.slice(
    0,
    path.findIndex((at) => at.contains(around)),
  )
  const part = own.at(-1)
  if (!part || own.some((at) => /fixed|absolute/.test(getComputedStyle(at).position))) return false
  const isAbove = placeOf(part).y + placeOf(part).height <= placeOf(around).y + 1
  return isAbove && usedIn(part).some(isTyped)
}

/** What a text says together with those that it runs on with. */
function lineOf(item) {
  const words = wordsOf(item)
  const { parentElement } = item.element
  const isPart = item.text && parentElement && isInline(item.element)
  const whole = isPart ? textOf(parentElement) : textOf(item.element) || words
  return whole.length <= LONGEST_LINE ? whole : words
}

/** What was chosen appears within the field; a list that belongs to it opens beside it. */
function isInField(element) {
  if (!around?.contains(element)) return false
  // The page may have moved since, and what opens may have made the field larger.
  const { x, y } = placeOf(around)
  if (!isMiddleIn(placeOf(element), { ...aroundAt, x, y })) return false
  // What opens may lie above the field that holds it.
  const path = [...upFrom(element)]
  const within = path.slice(0, path.indexOf(around))
  return !within.some(opensAbove)
}

function opensAbove(at) {
  const { position } = getComputedStyle(at)
  const isHigher = at.getBoundingClientRect().height > (aroundAt?.height ?? 0) * 2
  return position === 'fixed' || (position === 'absolute' && isHigher)
}

const OPEN_LIST = ':is([role=combobox], [aria-haspopup])[aria-expanded=true]'

/** Whether a field itself says that its list is open: what it shows by then may be a word to search by. */
export function staysOpen(ref) {
  const element = elementOf(ref)
  const isOpen = (one) =>
    one?.isConnected && (one.matches(OPEN_LIST) || one.querySelector(OPEN_LIST))
  return Boolean(element?.closest(OPEN_LIST) || isOpen(element) || isOpen(around))
}

/** What is drawn around a control now; anew, it is mostly where it was. */
function drawnAround(element, ref) {
  if (String(aroundFor) !== String(ref)) return surroundingsOf(element)
  if (around?.isConnected) return around
  const { x = 0, y = 0, width = 0, height = 0 } = aroundAt ?? {}
  const there = width > 0 && topmostAt(x + width / 2, y + height / 2)
  return surroundingsOf(there || element)
}

function sayAround(ref) {
  const element = elementOf(ref)
  const box = drawnAround(element, ref)
  const said = box ? withoutCaption(shownIn(box, box.getBoundingClientRect()), element ?? box) : ''
  // A row that holds its caption is pressed as a whole.
  const caption = `${fieldAsRead(ref)} `
  return caption !== ' ' && said.startsWith(caption) ? said.slice(caption.length) : said
}

/** What a control shows, also when choosing has drawn it anew. */
export function shownFor(ref) {
  const element = elementOf(ref)
  const holdsValue = (one) =>
    one.matches(`${FIELDS}, [role=slider]`) || one.isContentEditable || isSegmented(one)
  if (element?.isConnected && holdsValue(element)) {
    const boxes = isSecret(element) ? [] : boxesWith(element)
    if (boxes.length > 0) return boxes.map(({ value }) => value).join('')
    return valueOf(element) || newInField()
  }
  return sayAround(ref)
}

const COUNT = /^\d+\D{0,2}$/

/** The number between two buttons that change it. */
export function countOf(ref) {
  const element = find(ref)
  const own = element.matches(FIELDS) ? element.value : textOf(element)
  return COUNT.test(own) ? own : shownFor(ref)
}

/** All that can be read in and around a control: some keep a code in their field, and draw the words. */
export const toldBy = (ref) => `${shownFor(ref)} ${sayAround(ref)}`.trim()

/** The field that a text has turned into. */
export function inPlaceOf(ref) {
  const element = elements.get(Number(ref))?.deref()
  const isText = (one) =>
    one?.matches('textarea, input:not([type=checkbox], [type=radio], [type=file])') && !one.readOnly
  const { activeElement } = document
  const isThere = element?.isConnected && element.checkVisibility()
  const isWithin = isThere && getComputedStyle(element).cursor === 'text'
  if (isWithin && element !== activeElement && element.contains(activeElement))
    return isText(activeElement) ? String(numberOf(activeElement)) : null
  if (isThere) return null
  const field = isText(activeElement) ? activeElement : around && fieldsIn(around).find(isText)
  return field ? String(numberOf(field)) : null
}

const ITEMS = 'li, [role=option]'

/** What a whole list calls disabled is an effect, such as a ripple at each press. */
const isList = (at) => !at.matches(ITEMS) && at.querySelector(ITEMS) !== null

export function describe(item) {
  const { element, text, role } = item
  const place = placeOf(role && !text ? drawnFor(element) : element)
  // A box in a list is one of its options; old sites make buttons of fields.
  const [isBox, isButton] = [isChoice(element), element.matches(FIELD_BUTTONS)]
  const isField = element.matches(FIELDS) && !isBox && !isButton
  const said = isBox ? captionOf(element) : isButton ? tidy(element.value) : wordsOf(item)
  return {
    ref: String(numberOf(element)),
    role,
    text: isField ? valueOf(element) : said,
    choices: optionsOf(element) ?? [],
    line: isField
      ? `${element.placeholder ?? ''}${element.value}`
      : isBox || isButton
        ? said
        : lineOf(item),
    ...place,
    isField,
    isCovered: isCovered(element, place),
    isAside: isAside(element, place.x + place.width / 2),
    isOff:
      element.matches(':disabled') ||
      [...upFrom(element)]
        .slice(0, 5)
        .some(
          (at) =>
            at.getAttribute('aria-disabled') === 'true' ||
            (/(^|[-_ ])disabled($|[-_ ])/.test(at.getAttribute('class') ?? '') && !isList(at)),
        ),
  }
}

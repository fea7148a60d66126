import {
  captionBefore,
  captionOf,
  hasCaption,
  parentOf,
  textBefore,
  textOf,
  wordsBehind,
} from './controls.js'
import { FIELDS, fieldsIn, frameOf, isFile, tidy, upFrom } from './drawn.js'
import { FIELD_ROLES, INPUTS } from './kinds.js'
import { tagsBeside } from './tags.js'
import { isTransfer, transferAt } from './transfers.js'
import { PROMPT, promptOf } from './values.js'

/** Says how to give a file, not which one. */
const UPLOAD =
  /^[+＋\s]*((点击|选择|浏览|添加|本地)*上传|浏览|(点击|选择|浏览|添加|本地)+(?=.))(文件|附件|图片|照片)?$/

/** Something to tell an icon by: it may be a switch with its caption beside it. */
const iconName = (element) => tidy(`${textBefore(element).slice(0, 30)} ${iconHint(element)}`)

function iconHint(element) {
  const titled = element.querySelector('[aria-label], [title], title')
  const name =
    element.getAttribute('aria-label') ||
    element.getAttribute('title') ||
    element.getAttribute('alt') ||
    titled?.getAttribute('aria-label') ||
    titled?.getAttribute('title') ||
    titled?.textContent
  if (name) return tidy(name)
  const classes = [element, ...element.querySelectorAll('*'), parentOf(element)].map((one) =>
    tidy(one?.getAttribute('class')),
  )
  return `图标 ${classes.find(Boolean)?.split(' ').at(-1) ?? ''}`.trim()
}

/** Old sites paint the words of their links and buttons. */
const paintedWords = (element) =>
  element.matches('a, button') ? tidy(element.querySelector('img[alt]')?.alt) : ''

/** What each upload said before it showed the file that it has got. */
const uploads = new WeakMap()
const MOST_LEVELS = 5

const HIGHEST_UPLOAD = 240

/** What is pressed to choose a file may say which one; where other rows have captions of their own, what stands above is none. */
function fileName(element) {
  const isOwn = (at) =>
    fieldsIn(at).length === 1 && at.getBoundingClientRect().height < HIGHEST_UPLOAD
  const own = [...upFrom(element)].slice(0, MOST_LEVELS).findLast(isOwn) ?? element
  const caption = captionOf(element)
  if (textOf(own).includes(caption)) return caption
  const isPressed = (one) => one.matches('button') || getComputedStyle(one).cursor === 'pointer'
  const pressed = [...own.querySelectorAll('*')].filter((one) => isPressed(one) && textOf(one))
  const first = pressed.find((one) => ![...one.children].some(textOf))
  if (!uploads.has(element)) uploads.set(element, first ? textOf(first) : '')
  const said = uploads.get(element)
  if (said && !UPLOAD.test(said)) return said
  const beside = [own.previousElementSibling, own.nextElementSibling]
  const isRow = beside.some(
    (one) => one && fieldsIn(one).some((field) => !isFile(field)) && hasCaption(one),
  )
  return isRow ? '' : caption
}

/** An example of what to write tells fields of one row apart. */
export function fieldName(element) {
  if (isFile(element)) return fileName(element)
  const isFrame = element.localName === 'body' && frameOf(element)
  const isAlone = element.isContentEditable && frameOf(element)
  const said = captionOf(isFrame || element) || (isAlone ? captionOf(isAlone) : '')
  const [tag] = tagsBeside(element)
  const caption = tag && said.includes(tag.text) ? textBefore(tag.element) : said
  const example = tidy(element.getAttribute('placeholder')) || promptOf(element)
  // The caption of a row may name each of its fields: 学历 / 专业.
  if (caption.split(/\s*[/／、]\s*/).includes(example)) return example
  if (!element.hasAttribute('placeholder')) return caption
  const isTelling = /[\p{L}\p{N}]/u.test(example)
  const isNew = isTelling && !PROMPT.test(example) && !caption.includes(example)
  return isNew && caption ? `${caption} ${example}` : caption
}

/** A list drawn as a button has its caption as its name and shows what was chosen. */
export function besideName(element) {
  const said = textOf(element)
  const name = tidy(element.getAttribute('aria-label'))
  return name && said && !name.includes(said) && !said.includes(name) ? said : ''
}

/** A list that shows nothing yet goes by its caption. */
export const listName = (element, text) => {
  if (UPLOAD.test(text)) return textBefore(element) ? `${text}（${textBefore(element)}）` : text
  return (PROMPT.test(text) && captionBefore(element)) || text
}

export const nameOf = (element, role, text) => {
  if (text) return UPLOAD.test(text) ? listName(element, text) : text
  if (element.matches(FIELDS) && INPUTS[element.type] !== 'button') return fieldName(element)
  if (element.isContentEditable) return fieldName(element)
  if (FIELD_ROLES.test(role)) return captionOf(element) || textOf(element)
  return (
    tidy(element.getAttribute('aria-label')) ||
    textOf(element) ||
    paintedWords(element) ||
    (/checkbox|radio/.test(role) && captionOf(element)) ||
    tidy(element.value) ||
    tidy(element.querySelector('img[alt]')?.alt) ||
    wordsBehind(element) ||
    iconName(element)
  )
}

/** The first option of a list often stands there, in whatever words, until something is chosen. */
const isInvitation = ({ value, index }, { multiple }) => value === '' && index === 0 && !multiple

/** Offered by the page itself; others show theirs when they are opened. */
export function optionsOf(element) {
  if (isTransfer(element)) return transferAt(element).options
  if (element.localName !== 'select') return undefined
  return [...element.options]
    .filter((option) => !option.disabled && !isInvitation(option, element))
    .map(({ text }) => tidy(text))
}

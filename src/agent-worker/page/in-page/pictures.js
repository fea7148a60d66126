import { captionOf, parentOf } from './controls.js'
import { fieldsIn, upFrom } from './drawn.js'

/** Smaller ones are signs. */
const SMALLEST = 40
const MOST_LEVELS = 4
const IN_STYLE = /url\("?(.+?)"?\)/

function sourceOf(element) {
  const { width, height } = element.getBoundingClientRect()
  if (Math.min(width, height) < SMALLEST) return []
  const source = element.currentSrc || IN_STYLE.exec(getComputedStyle(element).backgroundImage)?.[1]
  return source ?? []
}

/** By the captions of their fields: what was drawn there at first, such as a sample, and the names of files since. */
const shown = new Map()

/** Some sites take a photo out of its field at once, and only show it there. */
export function filesIn(field) {
  const names = [...field.files].map(({ name }) => name).join('、')
  const own = [...upFrom(parentOf(field))].slice(0, MOST_LEVELS)
  const around = own.findLast((at) => fieldsIn(at).length === 1)
  const pictures = around ? [...around.querySelectorAll('*')].flatMap(sourceOf).join() : ''
  const caption = captionOf(field) || field
  if (!shown.has(caption)) shown.set(caption, { pictures, names })
  const first = shown.get(caption)
  if (names) first.names = names
  const isGiven = pictures !== '' && pictures !== first.pictures
  return names || (isGiven ? first.names || '图片' : '')
}

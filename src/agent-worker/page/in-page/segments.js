import { textOf } from './controls.js'
import { upFrom } from './drawn.js'
import { numberOf } from './references.js'

const SEGMENTS = '[role=spinbutton]:not(input)'
const BETWEEN = /[\s\d年月日号时分秒至到./:~–—-]+/g

const UNITS = {
  year: /年|year|^y+$/i,
  month: /月|month|^M+$/,
  day: /日|号|day|^d+$/i,
  hour: /时|hour|^h+$/i,
  minute: /分|minute|^m+$/,
  half: /[上下]午|am|pm|^a+$/i,
}

export const segmentsIn = (node) => [...node.querySelectorAll(SEGMENTS)]

/** Component libraries part a date, one field for each number: together they are one. */
export function isSegmented(node) {
  const segments = segmentsIn(node)
  if (segments.length < 2) return false
  const rest = segments.reduce((text, one) => text.replace(textOf(one), ''), textOf(node))
  return rest.replace(BETWEEN, '') === ''
}

/** The fields of a node that are written in parts. */
export const segmentedIn = (node) => [
  ...new Set(segmentsIn(node).flatMap((one) => [...upFrom(one)].find(isSegmented) ?? [])),
]

function unitOf(segment) {
  const said = [textOf(segment), segment.getAttribute('aria-label') ?? '']
  const [unit] = Object.entries(UNITS).find(([, word]) => said.some((one) => word.test(one))) ?? []
  return unit ?? ''
}

/** Those that say nothing of themselves stand in the usual order. */
export function segmentsOf(element) {
  const segments = segmentsIn(element)
  const units = segments.map(unitOf)
  const isMute = units.every((unit) => unit === '')
  const order = Object.keys(UNITS).slice(
    segments.length === 2 && textOf(element).includes(':') ? 3 : 0,
  )
  return segments.map((one, at) => ({
    ref: String(numberOf(one)),
    unit: (isMute ? order[at] : units[at]) ?? '',
  }))
}

import { textOf } from './controls.js'
import { find } from './reading.js'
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

/** Some dates are written in parts, one for each number: together they are one field. */
export function isSegmented(node) {
  const segments = segmentsIn(node)
  if (segments.length < 2) return false
  const rest = segments.reduce((text, one) => text.replace(textOf(one), ''), textOf(node))
  return rest.replace(BETWEEN, '') === ''
}

function unitOf(segment) {
  const said = [textOf(segment), segment.getAttribute('aria-label') ?? '']
  const [unit] = Object.entries(UNITS).find(([, word]) => said.some((one) => word.test(one))) ?? []
  return unit ?? ''
}

export const segmentsOf = (ref) =>
  segmentsIn(find(ref)).map((one) => ({ ref: String(numberOf(one)), unit: unitOf(one) }))

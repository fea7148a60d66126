import { captionOf, textOf } from './controls.js'
import { HIGHEST_ROW, isChoice, upFrom, usedIn } from './drawn.js'
import { find } from './reading.js'
import { numberOf } from './references.js'

const MOST_BLANKS = 6
/** Between numbers, or with any of them: a range, a list, a unit. */
const LOOSE = /[\s~～至到,，、;；—–-]|(千|万)?元|[kw]|每|\/|月薪|日薪|天|左右/gi

const LEAST = /最低|最少|最小|下限|从|min/i
const MOST = /最高|最多|最大|上限|到|至|max/i

const isTyped = (field) => !isChoice(field) && field.matches('input') && !field.readOnly

/**
 * The blanks of one answer, from a field on: the least and the most under one caption, or numbers within a
 * sentence, whose words the answer repeats. Answers none where it is the only one, or the answer another.
 */
export function blanksFrom(ref, answer) {
  const element = find(ref)
  const around = [...upFrom(element)].find((at) => usedIn(at).length > 1)
  const fields = around ? usedIn(around) : []
  const isRow = around?.getBoundingClientRect().height < HIGHEST_ROW && fields.length <= MOST_BLANKS
  if (!isRow || fields[0] !== element || !fields.every(isTyped)) return []
  const captions = fields.map((one) => `${captionOf(one)} ${one.placeholder}`)
  const said = textOf(around)
  const words = answer.replace(LOOSE, ' ').match(/\p{L}+/gu) ?? []
  const isSentence = words.length > 0 && words.every((word) => said.includes(word))
  const areEnds = fields.length === 2 && LEAST.test(captions[0]) && MOST.test(captions[1])
  const areSame = new Set(fields.map(captionOf)).size === 1
  const isRange = words.length === 0 && (areSame || areEnds)
  return isSentence || isRange ? fields.map((one) => String(numberOf(one))) : []
}

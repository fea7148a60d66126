import { holdsWord } from '@/platform/server/model/user/field-names'
import { choiceFor, isDenial } from '@/web/model/applications/spoken-choice'
import { inDigits } from '@/web/model/numerals'
import type { Choice, Control } from './form-page'

export const lettersOf = (name: string) => name.replaceAll(/[^\p{L}\p{N}]/gu, '')

/** Stars and the like are called by their place: "英语能力 4/5". */
const GRADE = /(\d+)\/(\d+)$/
const SAID_GRADE = /^(\d+)[颗个]?[星分级]?$/

function gradedBy(choices: Choice[], said: string): Choice | undefined {
  const [, grade] = SAID_GRADE.exec(inDigits(said.replaceAll(/\s/g, ''))) ?? []
  return grade ? choices.find(({ name }) => GRADE.exec(name)?.[1] === grade) : undefined
}

function oneOf(choices: Choice[], value: string, question: string): Choice | undefined {
  const all = choices.map(({ name }) => name)
  if (all.every((name) => GRADE.test(name))) return gradedBy(choices, value)
  const wanted = lettersOf(choiceFor(all, value, question) ?? value)
  const isLike = ({ name }: Choice) =>
    isDenial(name) === isDenial(wanted) && lettersOf(name).includes(wanted)
  return choices.find(({ name }) => lettersOf(name) === wanted) ?? choices.find(isLike)
}

const ALL = /^(全部|全选|全都|都[选会是行能]|都可以)/

/** "早班 8:00-15:00" is called 早班. */
const shortOf = (name: string) => /^\p{Script=Han}{2,}(?=[\s\d（(])/u.exec(name)?.[0] ?? name

/** "北京杭州都要" names nothing else. */
function listedIn(choices: Choice[], value: string): Choice[] {
  let rest = value
  const found = choices
    .toSorted((a, b) => b.name.length - a.name.length)
    .filter(({ name }) => {
      const called = [name, shortOf(name)].find((one) => holdsWord(rest, one))
      rest = rest.replace(called ?? '', '')
      return called !== undefined
    })
  const isAll = /^[\s；;、，,和与跟及]*[两三]?个?都?(?:要|选|可以?|行)?的?$/.test(rest)
  return isAll ? choices.filter((one) => found.includes(one)) : []
}

/** Each word has to be one of them: "Go和Java". */
function severalOf(choices: Choice[], value: string): Choice[] {
  if (ALL.test(value)) return choices
  const listed = listedIn(choices, value)
  if (listed.length > 0) return listed
  const found = value.split(/[、，,和与跟及\s]+/).map((word) => {
    const called = (isSo: (name: string) => boolean) => choices.find(({ name }) => isSo(name))
    return (
      called((name) => name.toLowerCase() === word.toLowerCase()) ??
      called((name) => holdsWord(name, word))
    )
  })
  return found.every((one) => one !== undefined) ? found : []
}

/** What brings a control to say so; nothing where it can't, or does. */
export function stepTo(control: Control, value: string) {
  const { ref, choices, role, name } = control
  if (value === '') return []
  if (!choices) return [{ type: 'fill', ref, value }]
  if (role !== 'boxes' && !control.isSeveral) {
    const choice = oneOf(choices, value, name)
    return choice ? [{ type: 'click', ref: choice.ref }] : []
  }
  const wanted = severalOf(choices, value)
  const ticked = control.value.split('、')
  const due = choices.filter((one) => wanted.includes(one) !== ticked.includes(one.name))
  // Room for others comes first.
  const presses = due.toSorted((a, b) => Number(wanted.includes(a)) - Number(wanted.includes(b)))
  if (control.isSeveral && wanted.length > 0) {
    return presses.map((one) => ({ type: 'click', ref: one.ref }))
  }
  return wanted.length === 0
    ? []
    : due.map((one) => ({ type: 'fill', ref: one.ref, value: wanted.includes(one) ? '是' : '否' }))
}

/** "Go和Java" as the boxes are called; nothing where one is called otherwise. */
export const asListed = ({ choices = [] }: Control, value: string): string =>
  severalOf(choices, value)
    .map(({ name }) => name)
    .join('、')

/** Whether one of the choices is called so, or several together. */
export const isOffered = ({ choices, role, name, isSeveral }: Control, value: string): boolean =>
  !choices ||
  (role === 'boxes' || isSeveral
    ? severalOf(choices, value).length > 0
    : Boolean(oneOf(choices, value, name)))

/** What leaves a control without an answer; a circle that is chosen stays. */
export function stepsToEmpty({ ref, role, value, choices = [] }: Control) {
  if (value === '' || role === 'choice' || role === 'file') return []
  const ticked = value.split('、')
  return role === 'boxes'
    ? choices
        .filter(({ name }) => ticked.includes(name))
        .map((one) => ({ type: 'fill', ref: one.ref, value: '否' }))
    : [{ type: 'fill', ref, value: role === 'switch' ? '否' : '' }]
}

export const offeredBy = ({ choices = [] }: Control): string =>
  choices.map(({ name }) => GRADE.exec(name)?.[1] ?? name).join('、')

import type { Step } from '@/platform/server/model/chat-request'
import { holdsWord, isOwnedAlike, isPartOf } from '@/platform/server/model/user/field-names'
import { placeOf } from '@/platform/server/model/user/removals'
import type { Wish } from '@/platform/server/model/user/wishes'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { isSamePlace } from '@/platform/server/profiles/form-places'
import { withKin } from '@/web/model/applications/answers-beside'
import { choiceFor } from '@/web/model/applications/spoken-choice'
import { optionsSeen } from './complaints'
import { type Control, type FormPage, isAnswerable } from './form-page'
import { entryNameOf, isInSteps, relativeIn, rowOf } from './form-rows'

const ENTRY = /^第([一二三四五六七八九\d])[段个条份项](?:[^的]*的)?(.+)$/

/** "第二段教育的学校": the field by its name, and its place among its namesakes. */
function readLabel(label: string): { caption: string; at?: number } {
  const [, ordinal = '', caption] = ENTRY.exec(label) ?? []
  if (!caption) return { caption: label }
  return { caption, at: placeOf(ordinal) }
}

/** By which a field may be meant, the surest first. */
const ways: ((wanted: string, name: string, held: string[], offered: string[]) => boolean)[] = [
  (wanted, name) => name.toLowerCase() === wanted.toLowerCase(),
  isSamePlace,
  isOwnedAlike,
  (wanted, name) => isPartOf(name, wanted),
  (wanted, name) => !/^[父母]亲/.test(wanted) && holdsWord(wanted, name),
  // "地点" for a field that asks "希望在哪里工作".
  (wanted, name) => isSamePlace(`期望${wanted}`, name),
  (wanted, _, held) => held.includes(wanted),
  // "把机动车驾驶证勾上"
  (wanted, _, __, offered) => offered.some((one) => one === wanted || holdsWord(one, wanted)),
]
const SURE = 3

/** In a table by whom or what it is about: "父亲出生年月", "拾光传媒的开始日期". */
function ownNameOf(control: Control, page: FormPage): string | undefined {
  const { name } = control
  const row = relativeIn(name)
  if (!row) return entryNameOf(page, control)
  const kin = page.controls.find((one) => [`${row}称谓`, `${row}关系`].includes(one.name))?.value
  return kin && kin + name.slice(row.length)
}

/** Of two fields under one caption, "绩点 / 满分 绩点" is called by its last word. */
function lastWordOf({ name }: Control, { controls }: FormPage): string[] {
  const [, head = '', last = ''] = /^(.+\S)\s+(\S+)$/.exec(name) ?? []
  const isShared = controls.some((one) => one.name !== name && one.name.startsWith(`${head} `))
  return head && isShared ? [captionOf(last)] : []
}

const named = new WeakMap<Control, string[]>()

/** What a field is called; each view of a page has controls of its own. */
export function namesOf(control: Control, page: FormPage): string[] {
  const nameBefore = named.get(control)
  if (nameBefore) return nameBefore
  const [own, { school }] = [ownNameOf(control, page), rowOf(page, control)]
  const [caption, last] = [captionOf(control.name), lastWordOf(control, page)]
  const names = [
    caption,
    ...(own ? [captionOf(own)] : []),
    ...(school ? [caption, ...last].map((name) => `${school}的${name}`) : []),
    ...last,
  ]
  named.set(control, names)
  return names
}

export interface Meant {
  controls: Control[]
  /** Of how many schools, jobs or relatives it is asked. */
  owners: number
  /** Named by its own name, not by a part of it. */
  isSure: boolean
  /** A province, its town and its district, which are one answer. */
  isOne: boolean
  /** By one of its answers only. */
  isByAnswer?: boolean
}
export const none: Meant = { controls: [], owners: 0, isSure: false, isOne: false }

/** Boxes and the like are known by what they offer, too. */
export const choicesOf = (control: Control, steps: readonly Step[]): string[] =>
  [
    ...new Set([
      ...control.options,
      ...(control.choices ?? []).map(({ name }) => name),
      ...optionsSeen(steps, control),
    ]),
  ].filter((one) => !/^请?选择/.test(one))

/** "专科的平均成绩": the row that says so. */
const isAbout = (control: Control, whose: string, page: FormPage) =>
  namesOf(control, page).some((name) => name.includes(whose)) ||
  rowOf(page, control).mates.some(({ value }) => value.includes(whose))

/** `held` tells what a field has said since the turn began. */
export function meantOn(
  page: FormPage,
  label: string,
  held: (control: Control) => string[],
  steps: readonly Step[],
): Meant {
  const { controls, rows } = page
  const { caption, at } = readLabel(label)
  const [, whose] = /^(.{1,12}?)的.{2,}$/.exec(caption) ?? []
  const fields = [...controls, ...rows].filter((one) => isAnswerable(one) || one.role === 'file')
  for (const [way, isMeant] of ways.entries()) {
    const found = fields.filter(
      (one) =>
        namesOf(one, page).some(
          (name) =>
            // A school alone names none of its fields.
            !name.startsWith(`${caption}的`) &&
            isMeant(withKin(caption), name, held(one), choicesOf(one, steps)),
        ) &&
        (way < SURE || !whose || isAbout(one, whose, page)),
    )
    // What is asked of several schools is told of the first by its plain name.
    const plain = way < SURE ? found.filter((one) => !ownNameOf(one, page)) : []
    const chosen = at === undefined ? (plain.length > 0 ? plain : found) : found.slice(at, at + 1)
    const isOne = found.length > 1 && found.every((one) => isInSteps(page, one))
    const owners = new Set(chosen.flatMap((one) => ownNameOf(one, page) ?? [])).size
    const [isSure, isByAnswer] = [way < SURE, way === ways.length - 1]
    if (found.length > 0) return { controls: chosen, owners, isSure, isOne, isByAnswer }
  }
  return none
}

/** Several of different names, or of one name that say different things, can't all be meant. */
export function isVague({ controls, owners, isSure, isOne }: Meant, value: string): boolean {
  const kinds = new Set(controls.map((one) => (isSure ? one.value : captionOf(one.name))))
  // "都是统招" is said of each school, a day of one job.
  const isOfOne = owners > 1 && !/^[是否有无]$/.test(value)
  return !isOne && (kinds.size > 1 || isOfOne)
}

/** Lists of one name, such as a province and its city, each take the answer that they offer. */
export function takersOf(
  found: Meant,
  { label, value, near, change }: Wish,
  page: FormPage,
): Meant {
  // "微信填 lin99" says nothing to a list that offers 微信.
  if (found.isByAnswer && !change && value !== label) return none
  const close = near ? found.controls.filter((one) => isAbout(one, near, page)) : []
  const controls = close.length > 0 ? close : found.controls
  const exact = controls.filter(({ options }) => options.includes(value))
  // "岗位改成后端" is said of the list that has one.
  const takers =
    exact.length > 0 || found.isOne
      ? exact
      : controls.filter(({ options }) => choiceFor(options, value))
  const owners = close.length > 0 ? 1 : found.owners
  return { ...found, owners, controls: takers.length > 0 ? takers : controls }
}

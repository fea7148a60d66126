import { SENDING_IS_USERS } from '@/platform/page-controls/users-part.js'
import type { Step } from '@/platform/server/model/chat-request'
import {
  type AskedField,
  holdsWord,
  isOwnedAlike,
  isPartOf,
  withEnd,
  withPart,
} from '@/platform/server/model/user/field-names'
import { placeOf } from '@/platform/server/model/user/removals'
import type { Wish } from '@/platform/server/model/user/wishes'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { isSamePlace, placesFor } from '@/platform/server/profiles/form-places'
import { isLeftOpen } from '@/platform/server/profiles/open-answers'
import { withKin } from '@/web/model/applications/answers-beside'
import { choiceFor, spokenChoice } from '@/web/model/applications/spoken-choice'
import { asListed, isOffered, offeredBy } from './choosing'
import { optionsSeen } from './complaints'
import { type Control, type FormPage, isAnswerable, readForm, refsOf } from './form-page'
import { entryNameOf, isInSteps, relativeIn, rowOf, withRelatives } from './form-rows'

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
function namesOf(control: Control, page: FormPage): string[] {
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

interface Meant {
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
const none: Meant = { controls: [], owners: 0, isSure: false, isOne: false }

/** Boxes and the like are known by what they offer, too. */
const choicesOf = (control: Control, steps: readonly Step[]): string[] =>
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
function meantOn(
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
function isVague({ controls, owners, isSure, isOne }: Meant, value: string): boolean {
  const kinds = new Set(controls.map((one) => (isSure ? one.value : captionOf(one.name))))
  // "都是统招" is said of each school, a day of one job.
  const isOfOne = owners > 1 && !/^[是否有无]$/.test(value)
  return !isOne && (kinds.size > 1 || isOfOne)
}

/** Lists of one name, such as a province and its city, each take the answer that they offer. */
function takersOf(found: Meant, { label, value, near, change }: Wish, page: FormPage): Meant {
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

/** What became of each thing that was filled in or chosen: why it failed, or nothing. */
const deedsIn = (steps: readonly Step[]): { ref: string; value: string; failure: string }[] =>
  steps.flatMap(({ name, input, result }) => {
    const actions =
      name === 'act' ? (input['actions'] as { type: string; ref: string; value?: string }[]) : []
    return actions.flatMap(({ type, ref, value = '' }, at) => {
      const line = new RegExp(`^${at + 1}\\. .*?：(完成|失败)，?(.*)$`, 'm').exec(result)
      // A last button is no field, though another page may have had one of the same number.
      const isHeld = line?.[2]?.startsWith(SENDING_IS_USERS)
      if (!line || isHeld || type === 'options') return []
      // What comes behind its first sentence is meant for agents.
      const [reason = ''] = (line[2] ?? '').split('。')
      return [{ ref, value, failure: line[1] === '失败' ? reason || '网页没有接受' : '' }]
    })
  })

/** Of words that stand apart, each with the mark before it. */
function without(value: string, word: string): string {
  const parts = value.split(/([、，,。；;\s]+)/)
  const at = parts.indexOf(word)
  return at < 0 ? value : parts.toSpliced(Math.max(0, at - 1), 2).join('')
}

const PLACE_IN_TEXT = /^(?:第([一二三四五六七八九\d])|(最后[那这一]?))([条个项句段篇])$/

/** Sentences, or what stands apart in a list, each with the mark behind it. */
function itemsOf(said: string, isSentence = false): string[] {
  const mark = ['\n', '；', '、'].find((one) => !isSentence && said.includes(one)) ?? '。！？；\n'
  return said.match(new RegExp(`[^${mark}]+[${mark}]*`, 'g')) ?? []
}
const withoutLast = (items: string[]) => items.join('').replace(/[\n；、]$/, '')

/** "获奖删掉第二条" */
function withoutItem(said: string, which: string): string | undefined {
  const [, ordinal = '', isLast, kind] = PLACE_IN_TEXT.exec(which) ?? []
  if (!kind) return undefined
  const items = itemsOf(said, kind === '句')
  const at = isLast ? items.length - 1 : placeOf(ordinal)
  return withoutLast(items.filter((_, place) => place !== at))
}

/** "奖学金那条删了": the item that speaks of it, but no sentence. */
function withoutWord(said: string, word: string): string {
  const rest = without(said, word)
  if (rest !== said || /[，。]/.test(said)) return rest
  return withoutLast(itemsOf(said).filter((one) => !one.includes(word)))
}

/** What is added to a text follows it as its other parts do. */
function withMore(said: string, value: string, name: string): string {
  const text = without(said, value)
  if (!text || text.includes(value)) return text || value
  // 江州大学设计学院
  const isOne = placesFor(name)[0]?.startsWith('education_background.')
  const [mark = isOne ? '' : /[，。！]/.test(text) ? '。' : '、'] = /\n|；/.exec(text) ?? []
  return text + (/[。！？；\n]$/.test(text) ? '' : mark) + value
}

/** What each kind of change makes of what a field says. */
const changes: Record<
  NonNullable<Wish['change']>,
  (wish: Wish, said: string, control: Control, held: readonly string[]) => string
> = {
  part: ({ part = '', value }, said) => said.replace(part, () => value),
  end: withEnd,
  less: ({ value }, said) =>
    value === '空格'
      ? said.replaceAll(/\s/g, '')
      : (withoutItem(said, value) ?? withoutWord(said, value)),
  more: ({ value }, said, { name }) => withMore(said, value, name),
  none({ label }, said, { role, options }, held) {
    if (held.includes(label)) return without(said, label)
    const no = spokenChoice(options, '没有') ?? options.find((one) => /^(?:没有|无)$/.test(one))
    return role === 'switch' ? '否' : (no ?? '')
  },
}

/** What a wish makes of what a field says; nothing where it is to be empty. `held` is what it has said before. */
function saidAfter(wish: Wish, said: string, control: Control, held: string[] = []): string {
  const { value, change } = wish
  const { role, options } = control
  if (change) return changes[change](wish, said, control, held)
  if (role === 'switch' && value.startsWith('都')) return '是'
  const decided = spokenChoice(options, value, control.name)
  if (decided || isLeftOpen(value)) return decided ?? value
  if (role === 'boxes' || control.isSeveral) return asListed(control, value) || said
  return role === 'textbox' ? withPart(captionOf(control.name), wish.label, said, value) : value
}

/** Why nobody can bring a control to say what is wanted. */
function whyNot(control: Control, wish: Wish): string {
  const isLeft = control.value !== '' && saidAfter(wish, control.value, control) === ''
  if (isLeft && control.role === 'choice') return '网页不能取消这一项，只能选另一个'
  if (isLeft && control.role === 'file') return '附件请在网页上删掉'
  const missed = wish.part ?? (wish.change === 'less' ? wish.value : undefined)
  const isSame = saidAfter(wish, control.value, control) === control.value
  if (missed && isSame) return `现在的内容里没有「${missed}」`
  const isAdded = wish.change === 'more' && !isOffered(control, wish.value)
  return (wish.change && !isAdded) || isLeftOpen(wish.value) || isOffered(control, wish.value)
    ? ''
    : `没有这个选项，现有：${offeredBy(control)}`
}

/** What a user wants single fields to say, found among the fields that the form has shown so far. */
export function findTold(steps: readonly Step[], page: FormPage) {
  const pages = steps.flatMap(({ result }) => {
    const seen = readForm(result)
    return seen ? withRelatives(seen) : []
  })
  const keyOf = ({ ref, name }: Control) => `${ref} ${name}`
  const values = new Map<string, string[]>()
  for (const one of pages.flatMap(({ controls, rows }) => [...controls, ...rows])) {
    values.set(keyOf(one), [...(values.get(keyOf(one)) ?? []), one.value])
  }
  /** What a field has said since the turn began. */
  const valuesOf = (control: Control) => values.get(keyOf(control)) ?? []
  const heldBy = (control: Control) => valuesOf(control).flatMap((value) => value.split('、'))
  const deeds = deedsIn(steps)
  function failuresAt(controls: readonly Control[]): string[] {
    const refs = controls.flatMap(refsOf)
    return deeds.filter(({ ref }) => refs.includes(ref)).map(({ failure }) => failure)
  }
  const failureAt = (controls: readonly Control[]) => failuresAt(controls).at(-1)

  /** The same is asked for each field of a form. */
  const byLabel = new Map<FormPage, Map<string, Meant>>()
  function find(one: FormPage, label: string): Meant {
    const labels = byLabel.get(one) ?? new Map<string, Meant>()
    const found = labels.get(label) ?? meantOn(one, label, heldBy, steps)
    byLabel.set(one, labels.set(label, found))
    return found
  }
  /** A vague word means the first field that it fits, and only where none bears that very name. */
  function meant(one: FormPage, label: string): Meant {
    const found = find(one, label)
    if (found.isSure || found.controls.length === 0) return found
    const all = pages.map((seen) => find(seen, label))
    const first = all.find(({ controls }) => controls.length > 0)?.controls.map(({ name }) => name)
    // The same page may have shown more since, or less.
    const isFirst = !first || found.controls.some(({ name }) => first.includes(name))
    return isFirst && !all.some(({ isSure }) => isSure) ? found : none
  }
  /** "不是十五中，是十六中" means the one that says so; a score behind it would be another's. */
  function fieldsFor({ label, part, value: now, change }: Wish, one: FormPage): Meant {
    const found = part === label ? none : meant(one, label)
    if (part === undefined || change === 'end') return found
    const isSaid = (value: string) => value.includes(part) && !/^\s*\d/.test(value.split(part)[1]!)
    // By the next message it says so no longer.
    const isHolder = (control: Control) =>
      valuesOf(control).some((value) => isSaid(value) || (now.length > 1 && value.includes(now)))
    // "作品里的三个人" stands in one of the fields that ask for 作品.
    const controls = found.controls.filter(isHolder)
    if (controls.length > 0) return { ...found, controls }
    const holders = one.controls.filter(isHolder)
    return found.isSure || holders.length !== 1 ? found : { ...none, controls: holders }
  }
  /** "合肥改成长沙", "奖学金那条删了": what no field is called may stand in one. */
  function asSaid(wish: Wish): Wish {
    const { label, value, change } = wish
    const isCalled = pages.some((one) => takersOf(meant(one, label), wish, one).controls.length > 0)
    const isOther = label === value || (change && change !== 'none')
    if (isCalled || label.length < 2 || isOther) return wish
    return change
      ? { label, part: label, value: label, change: 'less' }
      : { label, part: label, value, change: 'part' }
  }
  function isFor(wish: Wish, { ref }: Control): boolean {
    const found = takersOf(fieldsFor(wish, page), wish, page)
    const isMeant =
      !wish.isUnclear && !isVague(found, wish.value) && (found.isSure || !wish.isExact)
    return isMeant && found.controls.some((one) => one.ref === ref)
  }
  /** The oldest first. `known` is what an empty field would say by itself. */
  function wordsFor(wishes: readonly Wish[], control: Control, known = ''): string[] {
    let said = valuesOf(control)[0] || known
    return wishes
      .map(asSaid)
      .filter((wish) => isFor(wish, control))
      .map((wish) => (said = saidAfter(wish, said, control, heldBy(control))))
  }

  const all = pages.flatMap((one) =>
    [...one.controls, ...one.rows].filter(isAnswerable).flatMap((control) => {
      const options = choicesOf(control, steps)
      return namesOf(control, one).map((name): AskedField => ({ name, options }))
    }),
  )
  /** Of pages that were left long ago only the deeds are told. */
  const told = steps
    .flatMap(({ result }) => [...result.matchAll(/\. (?:填写|点击)「(.+?)」：完成/g)])
    .map(([, name = '']) => captionOf(name))
    .filter((name) => !all.some(({ options }) => options?.map(captionOf).includes(name)))
  function isTold(label: string): boolean {
    const asked = label.replace(/^.{1,16}?的(?=.{2})/, '')
    return told.some((name) => isPartOf(name, asked) || isSamePlace(asked, name))
  }
  return {
    /** What the form calls its fields, each once, as it was seen last. */
    fields: [
      ...new Map(
        [...told.map((name) => ({ name })), ...all].map((one) => [one.name, one]),
      ).values(),
    ],
    isOnPage: (wish: Wish) => fieldsFor(asSaid(wish), page).controls.length > 0,
    /** On any page that is still told. */
    isSeen: (label: string) => pages.some((one) => find(one, label).controls.length > 0),
    wordsFor,
    /** The last word on it is that it is to say nothing; a question that was skipped is no such word. */
    isToBeEmpty(wishes: readonly Wish[], control: Control): boolean {
      const last = wishes.map(asSaid).findLast((wish) => isFor(wish, control))
      const words = wordsFor(wishes, control)
      // What stands there was no answer after all.
      const isTakenBack =
        last?.value === '' && control.value !== '' && words.includes(control.value)
      const isMeant =
        last?.change === 'none' || isTakenBack || (last?.change && valuesOf(control)[0])
      return Boolean(isMeant) && words.at(-1) === ''
    },
    isDone: (control: Control): boolean => failureAt([control]) === '',
    hasComeTrue: (wish: Wish): boolean =>
      failureAt(pages.flatMap((one) => fieldsFor(asSaid(wish), one).controls)) === '',
    /** Why a wish has not come true; nothing where it has, or where all was as wanted. */
    failureOf(asked: Wish): string {
      const wish = asSaid(asked)
      const { label, value, change } = wish
      const found = pages.map((one) => takersOf(fieldsFor(wish, one), wish, one))
      const controls = found.flatMap((one) => one.controls)
      if (controls.length === 0) {
        // What it stood in may be told no longer.
        const isDone =
          wish.part === label &&
          deeds.some(
            (one) => one.failure === '' && (change === 'less' || one.value.includes(value)),
          )
        return isTold(label) || isDone ? '' : `申请表里没有找到「${withKin(label)}」，这项没有改。`
      }
      if (found.some((one) => isVague(one, value))) {
        const names = [...new Set(controls.map(({ name }) => `「${captionOf(name)}」`))]
        const which = names.length > 1 ? names.join('还是') : '第几项'
        return `不确定「${label}」指的是${which}，这项没有改。`
      }
      // The first try tells most: what the page offers instead.
      const failure = failureAt(controls) && failuresAt(controls)[0]
      const isTried = failuresAt(controls).length > 0
      if (wish.isUnclear) return `「${label}」没有改：不确定要改成什么。`
      const fault = isTried ? failure : whyNot(controls.at(-1)!, wish)
      const wanted = change ? '按你说的改' : `改成「${value}」`
      return fault ? `「${label}」没有${wanted}：${fault}。` : ''
    },
  }
}
export type Told = ReturnType<typeof findTold>

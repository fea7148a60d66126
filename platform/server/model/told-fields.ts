import { captionOf } from '@/platform/server/profiles/form-captions'
import { placesFor } from '@/platform/server/profiles/form-places'
import type { Step } from './chat-request'
import { type Control, type FormPage, isAnswerable, readForm, refsOf } from './form-page'
import { entryNameOf, isInSteps, relativeIn, withRelatives } from './form-rows'
import { type Wish, withKin } from './wishes'

const ORDINALS = '一二三四五六七八九'
const ENTRY = /^第([一二三四五六七八九\d])[段个条份项](?:[^的]*的)?(.+)$/

/** "第二段教育的学校": the field by its name, and its place among its namesakes. */
function readLabel(label: string): { caption: string; at?: number } {
  const [, ordinal = '', caption] = ENTRY.exec(label) ?? []
  if (!caption) return { caption: label }
  const at = ORDINALS.includes(ordinal) ? ORDINALS.indexOf(ordinal) : Number(ordinal) - 1
  return { caption, at }
}

const isSamePlace = (one: string, other: string) => {
  const [place] = placesFor(one)
  return place !== undefined && placesFor(other)[0] === place
}
const isPart = (part: string, whole: string) => part.length > 1 && whole.includes(part)

/** By which a field may be meant, the surest first. */
const ways: ((wanted: string, name: string, value: string) => boolean)[] = [
  (wanted, name) => name === wanted,
  isSamePlace,
  (wanted, name) => isPart(wanted, name),
  (wanted, name) => isPart(name, wanted),
  // "地点" for a field that asks "希望在哪里工作".
  (wanted, name) => isSamePlace(`期望${wanted}`, name),
  (wanted, _, value) => value === wanted,
]
const SURE = 2

/** In a table by whom or what it is about: "父亲出生年月", "拾光传媒的开始日期". */
function ownNameOf(control: Control, page: FormPage): string | undefined {
  const { name } = control
  const row = relativeIn(name)
  if (!row) return entryNameOf(page, control)
  const kin = page.controls.find((one) => [`${row}称谓`, `${row}关系`].includes(one.name))?.value
  return kin && kin + name.slice(row.length)
}

const named = new WeakMap<Control, string[]>()

/** What a field is called; each view of a page has controls of its own. */
function namesOf(control: Control, page: FormPage): string[] {
  const own = named.has(control) ? undefined : ownNameOf(control, page)
  const names = named.get(control) ?? [captionOf(control.name), ...(own ? [captionOf(own)] : [])]
  named.set(control, names)
  return names
}

interface Meant {
  controls: Control[]
  /** Named by its own name, not by a part of it. */
  isSure: boolean
  /** A province, its town and its district, which are one answer. */
  isOne: boolean
}
const none: Meant = { controls: [], isSure: false, isOne: false }

function meantOn(page: FormPage, label: string): Meant {
  const { controls } = page
  const { caption, at } = readLabel(label)
  const fields = controls.filter((one) => isAnswerable(one) || one.role === 'file')
  for (const [way, isMeant] of ways.entries()) {
    const found = fields.filter((one) =>
      namesOf(one, page).some((name) => isMeant(withKin(caption), name, one.value)),
    )
    const chosen = at === undefined ? found : found.slice(at, at + 1)
    const isOne = found.length > 1 && found.every((one) => isInSteps(page, one))
    if (found.length > 0) return { controls: chosen, isSure: way < SURE, isOne }
  }
  return none
}

/** Several of different names, or of one name that say different things, can't all be meant. */
const isVague = ({ controls, isSure, isOne }: Meant) =>
  !isOne && new Set(controls.map(({ name, value }) => (isSure ? value : captionOf(name)))).size > 1

/** Lists of one name, such as a province and its city, each take the answer that they offer. */
function takersOf(found: Meant, value: string): Meant {
  const takers = found.controls.filter(({ options }) => options.includes(value))
  return takers.length > 0 ? { ...found, controls: takers } : found
}

const namesOn = ({ controls }: FormPage) => controls.map(({ name }) => name).join()

/** What became of each thing that was filled in or chosen: why it failed, or nothing. */
const deedsIn = (steps: readonly Step[]): { ref: string; failure: string }[] =>
  steps.flatMap(({ name, input, result }) => {
    const actions = name === 'act' ? (input['actions'] as { type: string; ref: string }[]) : []
    return actions.flatMap(({ type, ref }, at) => {
      const line = new RegExp(`^${at + 1}\\. .*?：(完成|失败)，?(.*)$`, 'm').exec(result)
      if (!line || type === 'options') return []
      return [{ ref, failure: line[1] === '失败' ? line[2] || '网页没有接受' : '' }]
    })
  })

/** What a user wants single fields to say, found among the fields that the form has shown so far. */
export function findTold(steps: readonly Step[], page: FormPage) {
  const pages = steps.flatMap(({ result }) => {
    const seen = readForm(result)
    return seen ? withRelatives(seen) : []
  })
  const deeds = deedsIn(steps)
  function failuresAt(controls: readonly Control[]): string[] {
    const refs = controls.flatMap(refsOf)
    return deeds.filter(({ ref }) => refs.includes(ref)).map(({ failure }) => failure)
  }
  const failureAt = (controls: readonly Control[]) => failuresAt(controls).at(-1)

  /** A vague word means the first field that it fits, and only where none bears that very name. */
  function meant(one: FormPage, label: string): Meant {
    const found = meantOn(one, label)
    if (found.isSure || found.controls.length === 0) return found
    const all = pages.map((seen) => ({ seen, ...meantOn(seen, label) }))
    const first = all.find(({ controls }) => controls.length > 0)
    const isFirst = !first || namesOn(first.seen) === namesOn(one)
    return isFirst && !all.some(({ isSure }) => isSure) ? found : none
  }
  function isFor({ label, value }: Wish, { ref }: Control): boolean {
    const found = takersOf(meant(page, label), value)
    return !isVague(found) && found.controls.some((one) => one.ref === ref)
  }

  const all = pages.flatMap((one) =>
    one.controls.filter(isAnswerable).flatMap((control) => namesOf(control, one)),
  )
  /** Of pages that were left long ago only the deeds are told. */
  const isTold = (label: string) =>
    steps
      .flatMap(({ result }) => [...result.matchAll(/\. (?:填写|点击)「(.+?)」：完成/g)])
      .some(([, name = '']) => captionOf(name) === label || isSamePlace(label, name))
  return {
    /** What the form calls its fields. */
    names: [...new Set(all)],
    isOnPage: (label: string) => meant(page, label).controls.length > 0,
    /** On any page that is still told. */
    isSeen: (label: string) => pages.some((one) => meantOn(one, label).controls.length > 0),
    /** The oldest first. */
    wordsFor: (wishes: readonly Wish[], control: Control): string[] =>
      wishes.filter((wish) => isFor(wish, control)).map(({ value }) => value),
    isDone: (control: Control): boolean => failureAt([control]) === '',
    hasComeTrue: ({ label }: Wish): boolean =>
      failureAt(pages.flatMap((one) => meant(one, label).controls)) === '',
    /** Why a wish has not come true; nothing where it has, or where all was as wanted. */
    failureOf({ label, value }: Wish): string {
      const found = pages.map((one) => takersOf(meant(one, label), value))
      const controls = found.flatMap((one) => one.controls)
      if (controls.length === 0) {
        return isTold(label) ? '' : `申请表里没有找到「${label}」，这项没有改。`
      }
      if (found.some(isVague)) {
        const names = [...new Set(controls.map(({ name }) => `「${captionOf(name)}」`))]
        const which = names.length > 1 ? names.join('还是') : '第几项'
        return `不确定「${label}」指的是${which}，这项没有改。`
      }
      // The first try tells most: what the page offers instead.
      const failure = failureAt(controls) && failuresAt(controls)[0]
      return failure ? `「${label}」没有改成「${value}」：${failure}。` : ''
    },
  }
}
export type Told = ReturnType<typeof findTold>

import { SENDING_IS_USERS } from '@/platform/page-controls/users-part.js'
import type { Step } from '@/platform/server/model/chat-request'
import { changes, without, withPart } from '@/platform/server/model/user/changed-text'
import { type AskedField, isPartOf } from '@/platform/server/model/user/field-names'
import type { Wish } from '@/platform/server/model/user/wishes'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { isSamePlace, placesFor } from '@/platform/server/profiles/form-places'
import { isLeftOpen } from '@/platform/server/profiles/open-answers'
import { withKin } from '@/web/model/applications/answers-beside'
import { spokenChoice } from '@/web/model/applications/spoken-choice'
import { asListed, isOffered, offeredBy } from './choosing'
import { type Control, type FormPage, isAnswerable, readForm, refsOf } from './form-page'
import { withRelatives } from './form-rows'
import { choicesOf, isVague, type Meant, meantOn, namesOf, none, takersOf } from './meant-controls'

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

/** What a field says that is to say nothing: a list may have a word for it. `held` is what it has said before. */
function emptied({ label }: Wish, said: string, { role, options }: Control, held: string[]) {
  if (held.includes(label)) return without(said, label)
  const no = spokenChoice(options, '没有') ?? options.find((one) => /^(?:没有|无)$/.test(one))
  return role === 'switch' ? '否' : (no ?? '')
}

/** What a wish makes of what a field says; nothing where it is to be empty. */
function saidAfter(wish: Wish, said: string, control: Control, held: string[] = []): string {
  const { value, change } = wish
  const { role, options } = control
  if (change === 'none') return emptied(wish, said, control, held)
  if (change) return changes[change](wish, said, control.name)
  if (role === 'switch' && value.startsWith('都')) return '是'
  const decided = spokenChoice(options, value, control.name)
  if (decided || isLeftOpen(value)) return decided ?? value
  if (role === 'boxes' || control.isSeveral) return asListed(control, value) || said
  return role === 'textbox' ? withPart(captionOf(control.name), wish, said) : value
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
    // Its page may lie before this one.
    const isName = !change && placesFor(label).length > 0
    if (isCalled || isName || label.length < 2 || isOther) return wish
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

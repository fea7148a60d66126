import { expect, it } from 'vitest'
import { describeForm } from '@/web/model/applications/filled-form'
import { createFormPages } from './form-pages'
import type { PageView } from './page/view'
import { type Control, diceOf, openSite, type Step } from './testing-site'

/** `FORMS=10000` plays more applications, `SEED=17` shows one of them. */
const MOST = Number(process.env['FORMS'] ?? 300)
const SEED = Number(process.env['SEED'] ?? 0)

/** Fills in a whole application as agents and their users do, and keeps its card. */
function play(seed: number) {
  const dice = diceOf(seed)
  const { chance, pick, roll } = dice
  const site = openSite(dice)
  const { habits } = site
  const story: string[] = []
  let forms = createFormPages()
  let form = forms('task')
  let filled = new Map<string, { name: string; value: string }>()
  let isByHand = false
  /** A document is read for its user's sake once they press something beside an answer. */
  let shownIn = 0
  const isShown = () => !isByHand || shownIn === site.openedAt
  let count = 0

  /** Each answer has a number of its own; months and years are alike everywhere. */
  function answerTo({ name, options, lost }: Control) {
    if (lost && chance(90)) return lost
    if (options) return pick(options)
    if (name.endsWith('月份')) return String(1 + roll(12))
    if (name.endsWith('年份')) return String(2022 + roll(6))
    return `${name === '手机' ? 1380000 : name}${100 + ++count}`
  }
  function fill(controls: Control[]) {
    for (const one of controls) {
      const value = answerTo(one)
      site.fill(one, value)
      if (!isByHand) filled.set(one.ref, { name: one.name, value })
    }
  }
  function see(): PageView {
    const view = site.look()
    const said = view.nodes.flatMap(({ ref, role, name, value }) => {
      if (role !== 'text' && role !== 'button') return `${name}=${value}`
      return !ref && /\d{3}/.test(name) ? `[${name}]` : []
    })
    story.push(said.join(' ') || '·')
    return view
  }
  let look: PageView | undefined = see()

  /** The agent looks after each of its steps; of its user's, the page tells at each press. */
  function press(name: string, effect: () => void) {
    const view = { ...see(), pressed: name }
    if (isByHand && view.nodes.some(({ value }) => value)) shownIn = view.openedAt
    if (!isByHand) form.note(view, look, filled)
    else if (isShown()) form.note(view)
    story.push(`${isByHand ? '✋' : '→'} ${name}`)
    site.react(effect)
    look = isByHand ? undefined : see()
  }
  /** Begins another turn, now and then in another process. Answers whether the form begins anew. */
  function rest(): boolean {
    form.note(see(), look, filled)
    // What a site has forgotten shows nowhere in a list that nobody reads.
    isByHand = chance(habits.forgets && habits.opensSteps ? 0 : 25)
    const isRestart = chance(25)
    if (isRestart) story.push('restart')
    const isLost = isRestart && site.reload()
    const kept: unknown = JSON.parse(JSON.stringify(form.kept()))
    if (isRestart) forms = createFormPages()
    form = forms('task', [], kept)
    filled = new Map()
    look = isByHand ? undefined : see()
    return isLost
  }

  function writeEntry(step: Step, of?: Control[]) {
    if (habits.asks === 'beside') {
      fill(step.next)
      // What its user adds is read at their next press only, and told in the words of its fields.
      press('新增', () => site.addEntry(step, habits.opensSteps && !isByHand))
      return
    }
    press(of ? '编辑' : '新增', () => site.openEntry(step, of))
    fill(site.entry!.controls.filter(() => !of || chance(40)))
    const isKept = chance(85)
    press(isKept ? '保存' : '取消', () => site.closeEntry(isKept))
  }
  function writeList(step: Step) {
    const { entries } = step
    for (let more = roll(3); more > 0; more--) writeEntry(step)
    if (entries.length === 0 || !isShown()) return
    if (habits.asks !== 'beside' && chance(25)) writeEntry(step, pick(entries))
    if (chance(15)) press('删除', () => entries.splice(roll(entries.length), 1))
  }
  /** Answers whether the form has begun anew meanwhile. */
  const visit = () => site.shown().some(visitPart)
  function visitPart(step: Step): boolean {
    const mended = chance(40) ? pick([undefined, ...step.controls]) : undefined
    const open = () => site.asked(step).filter(({ isFolded, value }) => !isFolded && !value)
    if (mended?.value && site.asked(step).includes(mended) && !mended.isFolded) fill([mended])
    fill(open().slice(0, 3))
    if (chance(30) && rest()) return true
    while (open().length > 0) fill(open())
    if (step.asks.length > 0) writeList(step)
    if (habits.folds && step.controls.length > 3) press('收起', () => site.fold(step))
    return false
  }
  /** Some go back, and on again. */
  function goBack(): boolean {
    const last = site.at
    for (let more = roll(last + 1); more > 0; more--) press('上一步', () => site.goTo(site.at - 1))
    if (visit()) return true
    while (site.at < last) press('下一步', () => site.goTo(site.at + 1))
    return false
  }

  for (let isOver = false; !isOver;) {
    if (visit() || (chance(15) && goBack())) continue
    isOver = site.at === site.last
    if (!isOver) press('下一步', () => site.goTo(site.at + 1))
  }
  if (chance(50)) press('下一步', () => (site.isReview = true))
  form.note(see(), look, filled)
  const card = describeForm(form.pages())
  const truth = compare(card, site.sent())
  // Where the next entry would be written, nothing is missing; dates are called alike in all lists.
  const gaps = card.match(/^还空着：(.*)/)?.[1]?.split('、') ?? []
  const written = site.steps.filter(({ entries }) => entries.length > 0)
  truth.extra.push(
    ...gaps.filter((name) => written.some(({ asks }) => asks.slice(0, 3).includes(name))),
  )
  return { seed, habits, story, card, ...truth, ...approve() }

  /** Looks through the form once more, with its user's approval; then a field holds something else. */
  function approve() {
    form.noteCard('card')
    ;[isByHand, site.isReview, filled] = [false, false, new Map()]
    form = forms('task')
    look = see()
    const last = site.at
    for (let more = roll(last + 1); more > 0; more--) press('上一步', () => site.goTo(site.at - 1))
    form.note(see(), look, filled)
    const alarms = form.changesSince('card')
    const shown = site
      .shown()
      .flatMap(site.asked)
      .filter(({ isFolded, value }) => value && !isFolded)
    const changed = shown.find(({ options }) => !options)
    if (!changed) return { alarms, isAsked: true }
    changed.value = '另一个人写的'
    form.note(see(), look, filled)
    return { alarms, isAsked: form.changesSince('card').join().includes(changed.value) }
  }
}

const idsIn = (words: string) =>
  [...words.matchAll(/(?:\p{L}|1380000)(\d{3})(?!\d)/gu)].map(([, id]) => id!)

/** What the employer has and the card doesn't tell; what it tells besides, or twice. */
function compare(card: string, sent: Control[]) {
  const told = idsIn(card)
  const ids = sent.flatMap(({ value }) => idsIn(value))
  const missing = sent.filter(({ value }) => !card.includes(value)).map(({ name }) => name)
  const extra = told.filter((id, at) => !ids.includes(id) || told.indexOf(id) !== at)
  return { missing, extra }
}

it('tells on the card what the employer gets, no more and no less, and what changes after that', () => {
  const games = Array.from({ length: SEED ? 1 : MOST }, (_, at) => play(SEED || at + 1))
  const isWrong = ({ missing, extra, alarms, isAsked }: (typeof games)[number]) =>
    missing.length + extra.length + alarms.length > 0 || !isAsked
  const wrong = games.filter(isWrong)
  const [least] = wrong.toSorted((one, other) => one.story.length - other.story.length)
  const shown = SEED ? games[0] : least
  const { story = [], card, ...rest } = shown ?? {}
  if (shown) console.log([...story, '', card].join('\n'), rest)
  expect(wrong.map(({ seed }) => seed)).toEqual([])
})

import type { Step, TurnView } from '@/platform/server/model/chat-request'
import { employerIn } from '@/platform/server/model/user/form-answers'
import { coveredBy, pageTexts } from '@/web/model/agents/model-texts'
import { isPromise } from '@/web/model/applications/form-words'
import { spokenChoice } from '@/web/model/applications/spoken-choice'
import { namesInTitle } from '@/web/model/jobs/job-names'
import { type Control, type FormPage, readForm } from './form-page'

/** A window of the site's own over its form, in which its visitors have to agree to something. */
export interface Consent {
  /** Whose and what, for another form of the same employer asks for it, too. */
  name: string
  /** The same without whose it is: an application may get its employer's name only on its way. */
  title: string
  text: string
  /** To be ticked before. */
  boxes: Control[]
  buttons: Control[]
}

const COVERED = new RegExp(coveredBy('([^」]+)'))
const AGREES = /同意|接受|agree|accept/i
const LONGEST_TEXT = 600
/** An application that has no name yet may have a page that says whose it is. */
function employerOn({ text }: FormPage, system: string): string {
  const [, title = ''] = new RegExp(`^${pageTexts.title}(.*)$`, 'm').exec(text) ?? []
  return employerIn(system) || namesInTitle(title).employer
}

/** Where a window begins that has stopped the last step. */
function coverOn({ steps }: TurnView, lines: string[]) {
  const [, covering = ''] =
    COVERED.exec(steps.findLast(({ name }) => name === 'act')?.result ?? '') ?? []
  const isOver = (line: string) => {
    const text = line.replace(/^- /, '')
    return text.length > 3 && (covering.startsWith(text) || text.startsWith(covering))
  }
  const start = covering === '' ? -1 : lines.findIndex(isOver)
  const text = `${pageTexts.url}\n${lines.slice(start).join('\n')}`
  return start < 0 ? undefined : { covering, start, controls: readForm(text)?.controls ?? [] }
}

/** Only a step that it has stopped tells of such a window. */
export function findConsent(turn: TurnView, page: FormPage): Consent | undefined {
  const lines = page.text.split('\n')
  const cover = coverOn(turn, lines)
  if (!cover) return undefined
  const { covering, start, controls } = cover
  const isBox = ({ name }: Control) => isPromise(name, false)
  // Where nothing else agrees, what is pressed does so itself: 我已阅读并同意.
  const agrees = controls.findLast((one) => !isBox(one) && AGREES.test(one.name))
    ? undefined
    : controls.findLast(({ role, name }) => role !== 'checkbox' && AGREES.test(name))
  const boxes = controls.filter((one) => isBox(one) && one !== agrees)
  const buttons = controls.filter((one) => !boxes.includes(one))
  if (!buttons.some(({ name }) => AGREES.test(name))) return undefined
  const [, title = covering.split(' ')[0]!] = /《(.+?)》/.exec(boxes[0]?.name ?? '') ?? []
  // The step may have met the middle of it.
  const before = lines.slice(0, start + 1)
  const top = before.findLastIndex((line) => line.slice(2) === title)
  const isWhole = top > before.findLastIndex((line) => line.startsWith('['))
  const said = lines
    .slice(isWhole ? top : start)
    .filter((line) => line.startsWith('- '))
    .map((line) => line.slice(2))
  return {
    name: `${employerOn(page, turn.system)}${title}`,
    title,
    text: said.join('\n').slice(0, LONGEST_TEXT),
    boxes,
    buttons,
  }
}

/** The last step that such a window has stopped, once it is gone: what was tried before says nothing. */
export function uncoveredAt(steps: readonly Step[]): number {
  const last = steps.findLastIndex(({ result }) => COVERED.test(result))
  return steps.slice(last + 1).some(({ name }) => name === 'act') ? last : -1
}

/** What the user has decided. `onward`: leads on for whoever agrees, where no button says that they do. */
export function stepsFor({ boxes, buttons }: Consent, said: string, onward?: Control) {
  const decision =
    spokenChoice(
      buttons.map(({ name }) => name),
      said,
    ) ?? said
  const agrees = AGREES.test(decision) && !decision.startsWith('不')
  const button = buttons.find(({ name }) => name === decision) ?? (agrees ? onward : undefined)
  if (!button) return []
  const ticked = agrees ? boxes : []
  return [...ticked.filter(({ checked }) => !checked), button].map(({ ref }) => ({
    type: 'click',
    ref,
  }))
}

/** What only tells something, and has to be closed before anything else. */
export const closerOn = (turn: TurnView, { text }: FormPage): Control | undefined =>
  coverOn(turn, text.split('\n'))?.controls.find(({ role }) => /^(button|clickable)$/.test(role))

import { advancesBy, plainName, saysSend } from '@/platform/page-controls/button-words.js'
import { pressOfUser } from '@/platform/page-controls/users-part.js'
import { sentTexts, stepHead } from '@/web/model/agents/model-texts'
import { isAgreement, type Work } from './application-work'
import type { Step, TurnView } from './chat-request'
import { type Control, type FormPage, isField, readForm } from './form-page'

/** Gives something up, or belongs to a part of a form or to its visitor's account. */
const ASIDE =
  /返回|首页|打印|下载|取消|重置|清空|删除|保存草稿|暂存|上一|不同意|验证码|图标|退出|登录|注册|记录|我的|print|cancel|back|reset/i

const isPressed = ({ role }: Control) => role === 'button' || role === 'clickable'
/** Might lead somebody on who wants to apply. */
export const isWay = (one: Control): boolean =>
  (isPressed(one) || one.role === 'link') && one.name !== '' && !ASIDE.test(one.name)

const sends = ({ name }: Control) => saysSend(plainName(name))

const fieldsOn = ({ controls }: FormPage) =>
  controls.filter((one) => !one.choices && (isField(one) || one.role === 'file'))

/** What stands behind the last field. */
const endOf = (page: FormPage) => {
  const fields = fieldsOn(page).map((one) => page.controls.indexOf(one))
  return page.controls.slice(Math.max(-1, ...fields) + 1)
}

/** The same part of a form, whatever is written there by now. */
const placeOf = ({ url, controls }: FormPage) =>
  [url, ...controls.map(({ role, name }) => `${role} ${name}`)].join('\n')

interface Press {
  name: string
  page: FormPage
  /** With its user's approval. */
  isApproved: boolean
  outcome: 'held' | 'refused' | 'nothing' | 'back' | 'on'
}

const PRESSED = new RegExp(`^\\d+\\. ${stepHead('click', '(.+)')}`, 'gm')

const isSent = (result: string) => Object.values(sentTexts).some((text) => result.startsWith(text))

/** What has been pressed in this turn, and where that has led. */
function pressesIn(steps: readonly Step[]): Press[] {
  const presses: Press[] = []
  const seen: string[] = []
  let page: FormPage | undefined
  let open: (Omit<Press, 'outcome'> & { isHeld: boolean }) | undefined
  for (const { name: tool, input, result } of steps) {
    const [, caption] = [...result.matchAll(PRESSED)].at(-1) ?? []
    const pressed = page?.controls.find(({ ref, name }) =>
      caption === undefined ? isSent(result) && ref === input['ref'] : name === caption,
    )
    if (page && pressed && isWay(pressed)) {
      const isApproved = tool === 'submit_application'
      open = {
        name: pressed.name,
        page,
        isApproved,
        isHeld: result.includes(pressOfUser(pressed.name)),
      }
    }
    const now = readForm(result)
    if (!now) continue
    const place = placeOf(now)
    if (open) {
      const { isHeld, ...press } = open
      const stayed = (now.answer?.says ?? []).length > 0 ? 'refused' : 'nothing'
      const led = seen.includes(place) ? 'back' : 'on'
      const isSame = place === placeOf(press.page)
      presses.push({ ...press, outcome: isHeld ? 'held' : isSame ? stayed : led })
    }
    open = undefined
    page = now
    seen.push(place)
  }
  return presses
}

const isLike = (one: Control) => (other: Control) =>
  other.role === one.role && other.name === one.name

/** What the last press has opened over its page, and asks for nothing but another press. */
function windowOver(page: FormPage, presses: Press[]): Control[] {
  const last = presses.findLast(({ outcome }) => outcome !== 'held')
  const before = last?.page.controls ?? []
  const isOver = before.length > 0 && before.every((one) => page.controls.some(isLike(one)))
  const news = page.controls.filter((one) => !before.some(isLike(one)))
  return isOver && !news.some(isField) ? news.filter(isPressed) : []
}

/** A site that wants to know something in a window of its own has nothing against the form. */
export function withoutQuestion({ answer, ...page }: FormPage, steps: readonly Step[]): FormPage {
  const isAsked = windowOver(page, pressesIn(steps)).length > 1
  return answer && !isAsked ? { ...page, answer } : page
}

/** What may be the main button of a page: behind its fields, or anywhere where it says so. */
function candidatesOn(page: FormPage): Control[] {
  const isMain = (one: Control) => isPressed(one) && isWay(one)
  const behind = endOf(page).filter(isMain)
  const says = (one: Control) => advancesBy(plainName(one.name)) || sends(one)
  return behind.length > 0 ? behind : page.controls.filter((one) => isMain(one) && says(one))
}

type Where = Pick<Work, 'turn' | 'page' | 'whole' | 'approved'>

/** What goes on from a page, and whether it is the last step. */
export function wayOn({ turn, page, whole, approved }: Where) {
  const place = placeOf(whole)
  const all = pressesIn(turn.steps)
  const presses = all.filter((one) => placeOf(one.page) === place)
  const outcomeOf = ({ name }: Control) => presses.findLast((one) => one.name === name)?.outcome
  const isOpen = (one: Control) => !['nothing', 'back'].includes(outcomeOf(one) ?? '')
  const over = windowOver(page, all).filter((one) => isWay(one) && isOpen(one))
  const offered = over.length > 0 ? over : candidatesOn(page)
  const held = offered.find((one) => outcomeOf(one) === 'held')
  const isOver = over.length > 0
  if (held) return { button: held, isLast: true, isOver, isVain: false }
  const open = offered.filter(isOpen)
  const button =
    open.findLast(({ name }) => advancesBy(plainName(name))) ?? open.find(sends) ?? open.at(-1)
  // Where nothing leads on, it may wait for more than a press.
  if (!button) return offered[0] && { button: offered.at(-1)!, isLast: true, isOver, isVain: true }
  // What is to be promised there its user approves of first.
  const isPromised = !approved && page.controls.some(isAgreement)
  const isLast = sends(button) || (isPromised && !advancesBy(plainName(button.name)))
  return { button, isLast, isOver, isVain: false }
}

/** What has come of the last press that its user had approved. */
export const lastOutcome = ({ turn }: Pick<Work, 'turn'>): Press['outcome'] | undefined =>
  pressesIn(turn.steps).findLast((one) => one.isApproved)?.outcome

/** From one part of the form to another. */
export const hasGoneOn = ({ steps }: Pick<TurnView, 'steps'>): boolean =>
  pressesIn(steps).some(({ page, outcome }) => outcome === 'on' && fieldsOn(page).length > 0)

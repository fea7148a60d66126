import { call, readRecord, say, type ScriptReply, type Step, type TurnView } from './chat-request'
import { answerTo } from './conversation-script'
import { answerFor, profileIn } from './form-answers'
import { readForm, type Control, type FormPage } from './form-page'

const MOST_TRIES = 2

/** What an application's agent is at: the page it saw last and what the user has told it. */
interface Work {
  turn: TurnView
  page: FormPage
  /** The profile's answer to a label, or the user's. */
  answer: (label: string) => string
  has: (tool: string) => boolean
}

const SUBMIT = /提交|投递|submit|apply/i
const FIELD = /^(textbox|searchbox|spinbutton|combobox)$/

const isPassword = ({ name, value }: Control) => value === '[密码]' || /密码/.test(name)
const isCode = ({ role, name }: Control) => role === 'textbox' && /验证码|短信码/.test(name)
/** A list of the page's own may be a button that shows what was chosen. */
const isField = ({ role, value }: Control) =>
  FIELD.test(role) || (role === 'button' && value !== '')
const isEmpty = ({ value }: Control) => !/[^请选择日期\s-]/.test(value)

function succeeded({ page }: Work) {
  const [evidence] =
    /(投递|申请|提交)成功|感谢(你|您)的(投递|申请)|已收到(你|您)的(申请|简历)|(申请|简历)已收到/.exec(
      page.text,
    ) ?? []
  return evidence && call('report_submission_success', { evidence, note: '网页显示投递成功' })
}

function login({ page }: Work) {
  if (page.controls.some(isPassword) || /扫码登录|请先登录/.test(page.text)) {
    return call('request_user_action', { kind: 'login', action: '登录招聘网站' })
  }
  const isBlocked = page.controls.some(isCode) || /拖动滑块|人机验证/.test(page.text)
  return isBlocked && call('request_user_action', { kind: 'captcha', action: '完成网站验证' })
}

/** The page shows nothing any more that the earlier to-do asked for. */
function resolved({ turn, has }: Work) {
  const wasAsked = turn.system.includes('之前交给用户的待办：') && !turn.system.includes('确认卡片')
  return wasAsked && !has('resolve_user_action') && call('resolve_user_action')
}

function handOver({ turn, page }: Work) {
  if (!turn.system.includes('用户刚刚点击了确认')) return undefined
  const button = page.controls.find(({ role, name }) => role === 'button' && SUBMIT.test(name))
  const target = button ? `点击「${button.name}」` : '提交申请'
  return call('hand_over_submission', { instructions: `请在网页上核对内容，然后${target}。` })
}

const timesTried = (steps: Step[], { ref }: Control) =>
  steps.filter(({ name, input }) => name === 'act' && JSON.stringify(input).includes(`"${ref}"`))
    .length

const lettersOf = (name: string) => name.replaceAll(/\P{L}/gu, '')

function fill({ turn, page, answer }: Work) {
  const isOpen = (control: Control) => timesTried(turn.steps, control) < MOST_TRIES
  const fields = page.controls
    .filter((control) => isField(control) && isEmpty(control) && isOpen(control))
    .map(({ ref, name }) => ({ type: 'fill', ref, value: answer(name) }))
    .filter(({ value }) => value !== '')
  const isMeant = ({ role, name, checked }: Control) =>
    role === 'radio' && !checked && lettersOf(name) === answer('性别')
  const choices = page.controls
    .filter((control) => isMeant(control) && isOpen(control))
    .map(({ ref }) => ({ type: 'click', ref }))
  const actions = [...fields, ...choices].slice(0, 60)
  return actions.length > 0 && call('act', { actions })
}

function askForMissing({ page, answer, has }: Work) {
  const missing = page.controls.filter(
    (control) =>
      isField(control) &&
      control.required &&
      isEmpty(control) &&
      control.name !== '' &&
      !answer(control.name),
  )
  if (missing.length === 0 || has('ask_user_question')) return undefined
  const questions = missing.slice(0, 10).map(({ name }) => ({
    id: name,
    question: `「${name.replaceAll(/[*\s]/g, '')}」应该怎么填？`,
    detail: '档案里没有这项资料。',
  }))
  return call('ask_user_question', { questions })
}

function upload({ turn, page }: Work) {
  const field = page.controls.find(({ role, value }) => role === 'file' && !value)
  if (!field) return undefined
  const files = [...turn.system.matchAll(/^- (.+?)（编号 .*$/gm)]
  const file = files.find(([line]) => /简历|resume/.test(line))?.[1]
  const tried = turn.steps.some(({ input }) => JSON.stringify(input).includes('"upload"'))
  if (file && /上传/.test(turn.userText) && !turn.userText.includes('停下')) {
    return !tried && call('act', { actions: [{ type: 'upload', ref: field.ref, files: [file] }] })
  }
  return call('request_user_action', { kind: 'upload', action: '上传简历' })
}

const namesOn = ({ controls }: FormPage) => controls.map(({ name }) => name).join()

function nextPage({ turn, page }: Work) {
  const next = page.controls.find(
    ({ role, name }) => role === 'button' && name.startsWith('下一步'),
  )
  if (!next) return undefined
  const click = turn.steps.findLastIndex(({ name }) => name === 'act')
  const before = turn.steps
    .slice(0, click)
    .map(({ result }) => readForm(result))
    .findLast(Boolean)
  const wasTaken = turn.steps[click]?.result.includes(`点击「${next.name}」`)
  return wasTaken && before && namesOn(before) === namesOn(page)
    ? call('request_user_action', { kind: 'missing_info', action: '补充页面上的必填内容' })
    : call('act', { actions: [{ type: 'click', ref: next.ref }] })
}

function confirm({ turn, page, has }: Work) {
  const fields = page.controls.filter(isField)
  const filled = fields.filter((control) => !isEmpty(control))
  // The last of several pages often lists the answers and offers nothing but to send them.
  const isEnd = page.controls.some(({ role, name }) => role === 'button' && SUBMIT.test(name))
  if (filled.length === 0 && !isEnd) return undefined
  const namesOf = (controls: Control[]) =>
    controls.map(({ name }) => name.replaceAll(/[*\s]/g, '')).join('、')
  const names = namesOf(filled) || '申请表各页'
  if (!has('report_application_service_completed') && !turn.system.includes('已经填写并记录过')) {
    const input = { url: page.url, note: `已填写：${names}`.slice(0, 500) }
    return call('report_application_service_completed', input)
  }
  const open = page.controls.filter(({ role, checked }) => role === 'checkbox' && !checked)
  const rest = open.map(({ name }) => `「${name}」`).join('、')
  const left = namesOf(fields.filter(isEmpty))
  const summary = [
    `已按档案填写：${names}。`,
    left && `档案里没有、还空着：${left}。`,
    rest && `这些由你勾选：${rest}。`,
  ]
    .filter(Boolean)
    .join('')
  return call('request_submission_confirmation', { summary })
}

/** An opening's own page has no form yet, only the way to it. */
function openForm({ turn, page }: Work) {
  if (page.controls.some(({ role }) => role === 'textbox')) return undefined
  const link = page.controls.find(({ role, name }) => role === 'link' && /申请/.test(name))
  const isNew = link && timesTried(turn.steps, link) === 0
  return isNew && call('act', { actions: [{ type: 'click', ref: link.ref }] })
}

const moves = [
  succeeded,
  login,
  handOver,
  openForm,
  fill,
  askForMissing,
  upload,
  nextPage,
  resolved,
  confirm,
]

function lastWord({ steps }: TurnView): ScriptReply {
  const last = steps.at(-1)
  const { action = '', instructions = '' } = last?.input ?? {}
  switch (last?.name) {
    case 'request_user_action':
      return say(`需要你来完成：${String(action)}。完成后发送「继续」，我会重新检查页面。`)
    case 'request_submission_confirmation':
      return say('申请表已经按档案填好，请核对后在确认卡片上选择。我不会自动提交。')
    case 'hand_over_submission':
      return say(`${String(instructions)}提交后告诉我，我来核实结果。`)
    case 'report_submission_success':
      return say('网页显示投递成功，已经记录。祝你顺利！')
    default:
      return say('我先停在这里。可以在网页上核对已填写的内容，发送「继续」我会接着做。')
  }
}

function answersIn(steps: Step[]): Map<string, string> {
  const asked = steps.filter(({ name }) => name === 'ask_user_question')
  return new Map(
    asked.flatMap(({ result }) => {
      const { answers } = readRecord(result)
      if (!Array.isArray(answers)) return []
      return answers.map((one: { id: string }): [string, string] => [
        one.id,
        answerTo(JSON.stringify({ answers: [one] })) ?? '',
      ])
    }),
  )
}

const KNOWN_REQUEST = /继续|好了|完成|已|上传|确认|填写|检查|重试|提交/

/** Stands in for the model of an application's agent. */
export function applicationScript(turn: TurnView): ScriptReply {
  const { steps, system, userText, mayCall } = turn
  if (!mayCall) return lastWord(turn)
  if (!KNOWN_REQUEST.test(userText)) {
    return say(
      '我现在由本地的规则脚本应答，不是真正的大模型：只会按档案填写这一页，发送「继续」就会开始。',
    )
  }
  const page = steps.map(({ result }) => readForm(result)).findLast(Boolean)
  if (!page) {
    const failure = steps.at(-1)?.result
    return failure ? say(`暂时看不到网页：${failure}`) : call('observe')
  }
  const last = steps.at(-1)
  // What an action answers may name the changes only.
  if (last?.name === 'act' && !readForm(last.result)) return call('observe')
  const profile = profileIn(system)
  const told = answersIn(steps)
  const work: Work = {
    turn,
    page,
    answer: (label) => told.get(label) ?? answerFor(label, profile),
    has: (tool) => steps.some(({ name }) => name === tool),
  }
  for (const move of moves) {
    const reply = move(work)
    if (reply) return reply
  }
  return say('这个页面上没有我能填写的表单。请打开申请页面后发送「继续」。')
}

import {
  cardWords,
  type ScriptReply,
  type TurnView,
  say,
} from '@/platform/server/model/chat-request'
import { complaintsOn, remarksOn, saidToUser } from '@/platform/server/model/page/complaints'
import { knownPhoto, knownResume } from '@/platform/server/model/page/form-files'
import { isAnswerable, readForm } from '@/platform/server/model/page/form-page'
import { findTold } from '@/platform/server/model/page/told-fields'
import { namedAnswer } from '@/platform/server/model/user/named-answers'
import { besideAnswers, wishesIn } from '@/platform/server/model/user/wishes'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { approvalTexts, IN_DOUBT, TELL_THEM } from '@/web/model/agents/model-texts'
import { SENT_OTHERWISE } from '@/web/model/applications/form-changes'
import { answeredToUser, refusalIn } from './site-answer'
import { TICK_FIRST, GIVEN_UP } from './todos'
import { unchanged, unchangedSoFar } from './unchanged'
import { isFilledBefore, withoutMarks } from './work'

const askForPhoto = ({ userText }: TurnView, photo?: string) =>
  photo
    ? `网站要上传证件照。发送「上传证件照」，我就传「${photo}」，再接着填写。`
    : `${userText.includes('上传证件照') ? '你的附件里没有照片' : '网站要上传证件照'}。请在对话框里加上照片发给我，我传好后接着填写。`

const askForUpload = (resume?: string) =>
  resume
    ? `网站要上传简历。发送「上传简历」，我就传「${resume}」，再接着填写。`
    : '网站要上传简历。请在对话框里加上简历，发送「上传简历」，我传好后接着填写。'

const DIFFERENCES = new RegExp(`${SENT_OTHERWISE}\\n[^]+(?=\\n${TELL_THEM})`)

/** What the page says beside its fields, for its user to see to. */
function refusedIn({ steps }: TurnView): string {
  const page = steps.map(({ result }) => readForm(result)).findLast(Boolean)
  if (!page) return ''
  const complaints = complaintsOn(page)
  const named = complaints.map(
    ({ control, text }) => `- 「${withoutMarks(control.name)}」：${text}`,
  )
  return (named.length > 0 ? named : remarksOn(page).map((text) => `- ${text}`)).join('\n')
}

/** What somebody wanted changed and the form lacks is told at once: its card may come much later. */
function withUnchanged(turn: TurnView, text: string, tell = unchangedSoFar): ScriptReply {
  const page = turn.steps.map(({ result }) => readForm(result)).findLast(Boolean)
  const form = page && findTold(turn.steps, page)
  const beside = besideAnswers(turn.userText)
  const answered = form && namedAnswer(turn, form.fields)
  const wishes = answered ? [answered] : form ? wishesIn(beside, form.fields, turn.said.at(-2)) : []
  // What answers nothing is asked once more.
  const isTold = beside === turn.userText || wishes.length > 0
  const told = form && isTold ? tell({ turn, page, form, wishes }) : ''
  return say([told, text].filter(Boolean).join('\n\n'))
}

const MOST_CHANGES = 4
const LONGEST_TOLD = 30
const shortOf = (value: string) =>
  value.length > LONGEST_TOLD ? `${value.slice(0, LONGEST_TOLD)}…` : value

/** What has come of a correction, as the form shows it by now. */
function changedIn(turn: TurnView): string {
  const views = turn.steps.flatMap(({ result }) => readForm(result) ?? [])
  const fields = views.flatMap(({ controls }) => controls).filter(isAnswerable)
  const seen = fields.map(({ ref, name, value }): [string, string] => [`${ref} ${name}`, value])
  const [before, now] = [new Map(seen.toReversed()), new Map(seen)]
  const changed = [...now].filter(([key, value]) => before.get(key) !== value)
  if (!isFilledBefore(turn) || changed.length > MOST_CHANGES) return ''
  return changed
    .map(([key, value]) => {
      const name = `「${captionOf(key.slice(key.indexOf(' ') + 1))}」`
      return value ? `${name}改成了「${shortOf(value)}」。` : `${name}清空了。`
    })
    .join('')
}

/** Nothing is left to change. */
const ENDS = /^(report_submission_success|hand_over_submission)$/

export function lastWord(turn: TurnView): ScriptReply {
  const text = wordsAfter(turn)
  const name = turn.steps.at(-1)?.name ?? ''
  if (ENDS.test(name)) return say(text)
  if (name !== 'request_submission_confirmation') return withUnchanged(turn, text)
  return withUnchanged(turn, [changedIn(turn), text].filter(Boolean).join('\n\n'), unchanged)
}

function wordsAfter(turn: TurnView): string {
  const last = turn.steps.at(-1)
  const { kind, action = '', instructions = '' } = last?.input ?? {}
  switch (last?.name) {
    case 'request_user_action':
      if (action === '上传证件照') return askForPhoto(turn, knownPhoto(turn))
      if (action === TICK_FIRST) {
        return '请在网页上勾选承诺，再点击「下一步」，我接着填写后面的内容。'
      }
      if (kind === 'upload') return askForUpload(knownResume(turn))
      if (action === GIVEN_UP) {
        return '好的，这个岗位不投了，我不会再提交。点击「关闭任务」就结束了。'
      }
      if (refusalIn(turn)) {
        return `网站没有显示投递成功，它说「${refusalIn(turn)}」。不投这个岗位的话，可以关闭任务；要再试，处理好后发送「继续」。`
      }
      if (answeredToUser(turn)) {
        return `网页还没有显示投递成功。你点击以后，网页上多了：${answeredToUser(turn)}。处理好后在网页上再点一次提交，或者发送「继续」，我再检查一遍。`
      }
      if (kind === 'missing_info' && refusedIn(turn)) {
        return `网页没有接受这些内容：\n\n${refusedIn(turn)}\n\n告诉我怎么改，例如「邮箱改成 …」，也可以在网页上改好再发送「继续」。`
      }
      if (kind === 'missing_info' && saidToUser(turn).length > 0) {
        const told = saidToUser(turn).map((text) => `「${text}」`)
        return `网页提示${told.join('')}。请在网页上改好，再点一次刚才的按钮，我接着填写。`
      }
      return `需要你来完成：${String(action)}。完成后我会先检查页面，再接着填写。`
    case 'request_submission_confirmation':
      return last.result.includes(approvalTexts.differs) ? cardWords.again : cardWords.first
    case 'request_operation_confirmation':
      return '请核对后在卡片上选择。'
    case 'hand_over_submission':
      return turn.told.includes(IN_DOUBT)
        ? `${String(instructions)}请核对官网是否已经收到，在卡片上告诉我。`
        : `${String(instructions)}提交后告诉我，我来核实结果。`
    case 'report_submission_success':
      return ['网页显示投递成功，已经记录。祝你顺利！', DIFFERENCES.exec(last.result)?.[0]]
        .filter(Boolean)
        .join('\n')
        .replaceAll('\n', '\n\n')
    case 'ask_user_question':
      return '有些内容需要你来回答，答完我接着填写。'
    case 'request_code':
      return '网站把验证码发给你了，收到后告诉我。'
    default:
      return '我先停在这里。可以在网页上核对已填写的内容，发送「继续」我会接着做。'
  }
}

import { cardHead, taskTexts } from '@/web/model/agents/model-texts'
import { applicationScript } from './application-script'
import type { Step, TurnView } from './chat-request'

export const sees = (...lines: string[]): Step => ({
  name: 'observe',
  input: {},
  result: ['网址：https://jobs.example/apply', '标题：网申', ...lines].join('\n'),
})
/** The same, with what the page says to a press that has led no further. */
export const answering = (button: string, says: string[], ...lines: string[]): Step =>
  sees(...lines, `点击「${button}」以后还是这一页，网页说：`, ...says.map((text) => `- ${text}`))
export const did = (input: object, result: string): Step => ({
  name: 'act',
  input: { actions: [input] },
  result,
})

/** In the instructions of a turn: what its user has approved. */
export const approvedOf = (summary: string) =>
  `${cardHead({ status: 'approved' })}${summary}\n${taskTexts.approvedOnce}`

const profile = {
  basic_info: {
    name: '周岚',
    date_of_birth: '2004-05-17',
    current_residence: '南京市',
    graduation_school: '云山大学',
  },
  education_background: [{ school: '云山大学' }, { school: '海棠学院' }],
}

/** A turn of an application in the cloud; `more` is what else its profile holds. */
export function turnOf(steps: Step[], said = '继续', more = {}): TurnView {
  return {
    system: `任务：青禾 · 前端\n\n## 本轮档案\n\n${JSON.stringify({ ...profile, ...more })}`,
    userText: said,
    told: '',
    heard: [],
    steps,
    said: [said],
    unshown: [said],
    remarks: [],
    tools: new Set(['ask_user_question', 'submit_application']),
    mayCall: true,
    now: Date.parse('2026-11-12T09:00:00+08:00'),
  }
}

export const next = (...given: Parameters<typeof turnOf>) =>
  applicationScript(turnOf(...given)).call

import { z } from 'zod'
import { asksSecret } from '@/platform/page-controls/secret-words.js'
import {
  CONSENT,
  formatQuestionAnswers,
  normalizeAskUserQuestions,
  validateQuestionAnswers,
  type AskUserQuestion,
  type QuestionAnswer,
  type QuestionReplyResult,
} from '@/web/model/agents/question'
import { profileSectionCatalogue } from '@/web/model/profile-form'
import type { Inbox } from './inbox'
import { agentTool, type ToolOutcome } from './tools'

/** The task keeps its page and its place among the running ones while a question waits. */
const ANSWER_WITHIN = 3 * 60_000

/** The result of a question that its user answers in a later turn: its card stays open. */
export const ANSWERED_LATER = JSON.stringify({
  pending: true,
  stops: true,
  message: '问题已发给用户，回答会在下一轮送达',
})

interface Asked {
  questions: AskUserQuestion[]
  /** Gone once the turn has gone on without an answer. */
  answer?: (answers: QuestionAnswer[] | null) => void
}

/** Of which somebody has one each, whatever form asks. */
const PERSONAL = ['basic_info', 'job_intentions', 'application_preferences']
const places = profileSectionCatalogue()
  .filter(({ key }) => PERSONAL.includes(key))
  .flatMap(({ key, fields }) => fields.map((field) => `${key}.${field.key} ${field.label}`))

const Questions = z.object({
  questions: z
    .array(
      z.object({
        id: z.string().describe('同一次提问内不重复'),
        question: z.string(),
        header: z.string().nullish().describe('短标题'),
        detail: z.string().nullish(),
        options: z
          .array(z.object({ label: z.string(), description: z.string().nullish() }))
          .nullish(),
        multiSelect: z.boolean().nullish(),
        draft: z.string().nullish().describe('建议的回答，用户可以修改'),
        keepAs: z
          .string()
          .nullish()
          .describe(
            `其他公司的申请表也会问的事实都要填：它在档案中的位置，只能是下面列出的，或者档案没有对应字段时的 supplementary.content。用户同意后，回答会存进档案，代替那里原来的内容。只和这次申请有关的，或档案里已经有、只是网页不接受的，不填。位置：${places.join('；')}`,
          ),
      }),
    )
    .min(1)
    .max(40),
})

const SECRET =
  '密码和验证码不能向用户提问：它们只填在要它们的网页里。请用 request_user_action 请用户在网页里填写；有 request_code 时，短信和邮箱验证码用它。其他问题去掉这一项后再问。'

const isSecret = ({ question, header = '', detail = '', draft = '' }: AskUserQuestion) =>
  [question, header, detail, draft].some(asksSecret)

/** The questions of one turn: asked as cards, answered while it waits or later while it runs. */
export function createQuestions(
  inbox: Pick<Inbox, 'offer'>,
  signal: AbortSignal,
  /**
   * Else the answer begins the next turn: an application would keep its page from the user until then, and
   * its site from the others.
   */
  waits = true,
) {
  const asked = new Map<string, Asked>()

  function waitForAnswer(callId: string, questions: AskUserQuestion[]) {
    return new Promise<QuestionAnswer[] | null>((resolve, reject) => {
      const settle = (end: () => void) => {
        clearTimeout(timer)
        signal.removeEventListener('abort', stop)
        asked.set(callId, { questions })
        end()
      }
      const stop = () => settle(() => reject(signal.reason))
      const timer = setTimeout(() => settle(() => resolve(null)), ANSWER_WITHIN)
      signal.addEventListener('abort', stop)
      asked.set(callId, { questions, answer: (answers) => settle(() => resolve(answers)) })
    })
  }

  const tool = agentTool({
    description: waits
      ? '缺少必要信息时向用户提问并等待回答。相关问题一次问完，能给选项就给选项。'
      : '缺少必要信息时向用户提问。提问后本轮就结束，回答在下一轮送达：先填好其他能填的，再把问题一次问完，能给选项就给选项。',
    input: Questions,
    trace: '等待你的回答',
    async run(input, callId): Promise<ToolOutcome> {
      const questions = normalizeAskUserQuestions(JSON.parse(JSON.stringify(input)))
      if (!questions) return { text: '问题的格式不正确，或 id 重复', isError: true }
      // Whoever agrees to one of the system's own has said all that stands on its card.
      if (questions.some(({ id }) => id.startsWith(CONSENT))) {
        return { text: `id 不能以 ${CONSENT} 开头，请换一个再问`, isError: true }
      }
      if (questions.some(isSecret)) return { text: SECRET, isError: true }
      if (!waits) return { text: ANSWERED_LATER, handsOver: true }
      const answers = await waitForAnswer(callId, questions)
      if (!answers) {
        const message = '用户暂未回答，之后的回答会另行送达'
        return { text: JSON.stringify({ pending: true, message }) }
      }
      return { text: JSON.stringify({ answers }), questionAnswers: answers }
    },
  })

  return {
    tool,
    /** The user has written something else instead: the turn goes on with that. */
    stopWaiting() {
      for (const { answer } of asked.values()) answer?.(null)
    },
    async receive(callId: string, given: QuestionAnswer[]): Promise<QuestionReplyResult> {
      const card = asked.get(callId)
      if (!card) return { accepted: false, continued: false }
      const answers = validateQuestionAnswers(card.questions, given)
      if (card.answer) {
        card.answer(answers)
        return { accepted: true, continued: false }
      }
      const taken = await inbox.offer(formatQuestionAnswers(card.questions, answers))
      return { accepted: taken, continued: taken }
    },
  }
}

export type Questions = ReturnType<typeof createQuestions>

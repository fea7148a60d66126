import { randomUUID } from 'node:crypto'
import type { RunMessage } from '@/web/model/agents/agent-messages'
import { nothingLeftText, systemCheckPrefix } from '@/web/model/agents/message-texts'
import { attentionResumeText, type AttentionTodo } from '@/web/model/applications/attention'
import type { ModelAnswer } from './model-client'

const GO_ON = `${systemCheckPrefix}你没有调用工具，填写就停在这里了。还有能做的步骤，现在就调用工具继续；要等用户做什么，用 request_user_action 登记；用户要你停下，或只是回答用户、没有别的要做，就只回复「${nothingLeftText}」。`
const EMPTY = `${systemCheckPrefix}你的回答是空的。请继续，或者用文字回答用户。`

export const noAnswerText = ({ kind }: Pick<RunMessage, 'kind'>) =>
  kind === 'application'
    ? '助手没有给出回答，填写停在这里。'
    : '助手没有给出回答，请再发一次，或换个说法。'

/**
 * Models announce what they are about to do and stop there, or answer nothing at all. What to tell one
 * whose answer would end the turn like that; nothing where it may.
 */
export function urgeOn({ kind }: RunMessage, { text, finishReason }: ModelAnswer): string | null {
  if (finishReason === 'content-filter') return null
  if (kind === 'application') return GO_ON
  return text.trim() ? null : EMPTY
}

export const isNothingLeft = ({ text }: ModelAnswer) =>
  text.replaceAll(/[\s「」。.！!]/g, '') === nothingLeftText

/** Nobody goes on, and the user is to know. */
export const resumeTodo = (): AttentionTodo => ({
  id: randomUUID(),
  kind: 'action',
  action: attentionResumeText,
  createdAt: new Date().toISOString(),
})

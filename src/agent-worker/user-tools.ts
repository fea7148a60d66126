import { randomUUID } from 'node:crypto'
import { z } from 'zod'
import { plainName, saysSend } from '@/platform/page-controls/button-words.js'
import { ConfirmationAnswer } from '@/web/model/agents/agent-commands'
import { approvalTexts, TELL_THEM } from '@/web/model/agents/model-texts'
import { plainLine } from '@/web/model/applications/agent-words'
import {
  AttentionTodo,
  CheckResult,
  HandOverText,
  todoActions,
  UserStep,
} from '@/web/model/applications/attention'
import { describeForm, describeRemark, describeStep } from '@/web/model/applications/filled-form'
import { changedText, differencesText, sentText } from '@/web/model/applications/form-changes'
import type { SubmissionConfirmation } from '@/web/model/applications/task'
import { isField } from './form-answers'
import type { FormPages } from './form-pages'
import type { Page } from './page/page'
import { agentTool, type AgentTools, ModelText, type ToolOutcome, type ToolParts } from './tools'

/** A sentence may stand in several parts of a page. */
const letters = (text: string) => text.replaceAll(/\s/g, '')

const handedOver = (text: string): ToolOutcome => ({
  text: `${text}。用一两句话告诉用户要做什么，然后结束本轮。`,
  handsOver: true,
})

const APPROVED_BEFORE = `${approvalTexts.known}请接着完成确认过的操作。`

const STILL_ASKED = '和还在等用户确认的卡片一致，不用再发。请用户在那张卡片上选择'

type Asked = Omit<SubmissionConfirmation, 'id' | 'status'>
const saidOn = ['operation', 'summary', 'actionDetails', 'consequences'] as const

const kinds = {
  login: 'action',
  captcha: 'verification',
  upload: 'action',
  missing_info: 'action',
  press: 'blocked',
  blocked: 'blocked',
} as const

/** What the turn's result tells besides its text. */
export interface TurnOutcome {
  attention?: AttentionTodo
  submission?: { submittedUrl: string; note: string }
}

const USERS_PART = ModelText.optional().describe('用户要操作的元素编号，网页会滚动到那里')

/** The form as it is filled in by now. */
export interface FormNotes extends Pick<
  FormPages,
  'pages' | 'changesSince' | 'findUnpressed' | 'findUnseen'
> {
  noteCard: (cardId: string) => void | Promise<void>
  notePage: () => Promise<void>
  /** Scrolls to what its user is to do there. */
  show?: (ref: string) => Promise<unknown>
  /** By the agent, in this turn. */
  isFilled?: () => boolean
}

/** The steps that are the user's alone: each is registered with the task before the agent stops. */
export function userTools(
  { ask, run }: ToolParts,
  page: Page,
  outcome: TurnOutcome,
  form: FormNotes,
): AgentTools {
  const { inCloud, confirmation, confirmationState: asked } = run
  const address = () => page.seen?.url ?? ''

  /** In the cloud the server compares, and knows more cards than the last one. */
  const changesHere = () =>
    confirmation?.approved && !inCloud ? form.changesSince(confirmation.id) : []

  /** Long pages stand where the agent has filled in the last field. */
  const showPart = (ref = '') => form.show?.(ref.replace(/\D/g, '')).catch(() => {})

  async function askApproval(card: Asked, action: string) {
    if (asked?.status === 'pending' && saidOn.every((part) => asked[part] === card[part])) {
      if (run.attention) outcome.attention = run.attention
      return handedOver(STILL_ASKED)
    }
    const id = randomUUID()
    const attention = { id, kind: 'action' as const, action, createdAt: new Date().toISOString() }
    const value: SubmissionConfirmation = { ...card, id, status: 'pending' }
    const answer = await ask({ action: 'task_hook', hook: 'confirmation', value, attention })
    const { isApproved, changes } = ConfirmationAnswer.parse(answer)
    if (isApproved) return APPROVED_BEFORE
    // Others tell of a step, not of the form.
    if (card.operation === 'submit') await form.noteCard(id)
    outcome.attention = AttentionTodo.parse(attention)
    const isChanged = changes.length > 0 && approvalTexts.differs
    return handedOver(`确认卡片已发给用户${isChanged || ''}`)
  }

  async function askToSend(remark: string, warning = '') {
    await form.notePage()
    const left = form.findUnpressed() || form.findUnseen()
    if (left) return { text: left, isError: true }
    const summary = [describeRemark(remark), describeForm(form.pages(), inCloud)]
      .filter(Boolean)
      .join('\n\n')
    const changes = changesHere()
    const told = [
      warning && describeStep(plainLine(warning)),
      changes.length > 0 && differencesText(changes),
    ]
    const consequences = told.filter(Boolean).join('\n\n')
    const card = { summary, operation: 'submit' as const, ...(consequences && { consequences }) }
    return askApproval(card, todoActions.approve)
  }

  /** Whether a step presses the button that sends the form: by its name, or by what is said to come of it. */
  function isSending(step: string, consequences = ''): boolean {
    const buttons = (page.seen?.nodes ?? []).filter(
      ({ role, name }) => /^(button|link)$/.test(role) && name,
    )
    const named = buttons.filter(({ name }) => step.includes(name))
    const meant = named.length === 0 && saysSend(step + consequences) ? buttons : named
    return meant.some(({ name }) => saysSend(plainName(name)))
  }

  return {
    request_user_action: agentTool({
      description:
        '只能由用户在网页上完成的步骤：登记待办并停下。要用户提供资料时用 ask_user_question。',
      input: z.object({
        kind: UserStep.describe('press：点击只能由用户点击的按钮；blocked：其他原因做不下去'),
        action: z
          .string()
          .describe('20 字以内的操作短语，只用文字，如：登录招聘网站、上传简历、点击下一步'),
        checkResult: CheckResult.optional().describe('用户操作后重新检查仍未通过时填写'),
        nextStep: z.string().optional().describe('与 checkResult 同时填写：用户下一步怎么做'),
        ref: USERS_PART,
      }),
      trace: '正在登记待办',
      async run({ kind, ref, ...rest }) {
        const value = AttentionTodo.safeParse({
          ...rest,
          id: randomUUID(),
          kind: kinds[kind],
          asks: kind,
          createdAt: new Date().toISOString(),
        })
        if (!value.success) return { text: z.prettifyError(value.error), isError: true }
        await form.notePage().catch(() => {})
        await showPart(ref)
        // The turn's result brings it to the task even when the server cannot be reached now.
        outcome.attention = value.data
        await ask({ action: 'task_hook', hook: 'attention', value: value.data }).catch(() => {})
        return handedOver('待办已登记')
      },
    }),
    resolve_user_action: agentTool({
      description: '重新观察并确认用户已完成之前的待办后，清除它，再继续填写。',
      input: z.object({}),
      trace: '正在更新待办',
      async run() {
        await ask({ action: 'task_hook', hook: 'attention', value: null })
        delete outcome.attention
        return '待办已清除'
      },
    }),
    request_submission_confirmation: agentTool({
      description:
        '申请表填好并检查后，请用户核对内容并确认投递。表单各页的内容和附件会自动列在卡片上。',
      input: z.object({ summary: z.string().default('').describe('还要提醒用户的话，没有就留空') }),
      trace: '正在请你确认',
      run: ({ summary: remark }) => askToSend(remark),
    }),
    request_operation_confirmation: agentTool({
      description:
        '网页写明做了就不能修改或撤销的操作，先请用户确认。保存草稿和保存一条经历不用确认；投递只用 request_submission_confirmation，网页说提交后不能修改时也一样。',
      input: z.object({
        operation: z
          .enum(['save', 'irreversible', 'received'])
          .describe(
            'save：用户要求保存前先问他；received：用户自己提交过，网页没有说明是否收到，请他核对',
          ),
        summary: z.string().describe('要做什么，涉及哪些内容'),
        consequences: z.string().optional().describe('操作的后果'),
        actionDetails: z.string().optional().describe('将要点击什么'),
      }),
      trace: '正在请你确认',
      async run({ operation, summary, consequences, actionDetails }) {
        // Many sites say that a sent form can't be changed: its one card tells that, too.
        const step = [summary, actionDetails].join('\n')
        const isLast = operation === 'irreversible' && isSending(step, consequences)
        if (isLast) return askToSend(summary, consequences)
        const card = {
          operation,
          summary: describeStep(summary),
          ...(consequences && { consequences: describeStep(plainLine(consequences)) }),
          ...(actionDetails && { actionDetails: plainLine(actionDetails, 100) }),
        }
        return askApproval(card, operation === 'received' ? '核对官网是否已收到申请' : '确认操作')
      },
    }),
    hand_over_submission: agentTool({
      description: '用户确认投递后调用：把网页交给用户，由用户自己点击最终提交。',
      input: z.object({
        instructions: HandOverText.describe('用户在哪里、点击什么'),
        ref: USERS_PART,
      }),
      trace: '正在交给你提交',
      async run({ instructions, ref }) {
        await form.notePage().catch(() => {})
        const changes = changesHere()
        // What they have changed in the page by themselves, and will send so, they needn't approve of.
        const isUsers = run.missed?.isTouched === true && form.isFilled?.() === false
        if (changes.length > 0 && !isUsers) return { text: changedText(changes), isError: true }
        await showPart(ref)
        await ask({ action: 'task_hook', hook: 'submission', url: address() })
        const value = { kind: 'manual_submit', instructions: plainLine(instructions) }
        const todo = await ask({ action: 'task_hook', hook: 'manual_submission', value })
        outcome.attention = AttentionTodo.parse(todo)
        return handedOver('已交给用户提交')
      },
    }),
    report_submission_success: agentTool({
      description: '用户提交后，网页明确显示投递成功时调用。没有看到成功提示就不能调用。',
      input: z.object({
        evidence: z.string().trim().min(2).describe('网页上表示投递成功的原文'),
        note: z.string().max(500).default(''),
      }),
      trace: '正在确认投递结果',
      async run({ evidence, note }) {
        const views = [await page.look(), page.answered]
        const texts = views.flatMap((view) => [
          view?.title,
          ...(view?.nodes ?? []).flatMap(({ name, value }) => [name, value]),
        ])
        // What it has said in passing counts, too.
        texts.push(...(run.missed?.said ?? []))
        if (!letters(texts.join('')).includes(letters(evidence))) {
          return { text: '当前页面上没有这段文字，不能确认投递成功', isError: true }
        }
        if (inCloud) await ask({ action: 'cloud', step: 'sent' })
        else await ask({ action: 'task_hook', hook: 'sent' })
        // In the page its user may have changed what they had approved.
        const fields = views[0]?.nodes.filter(isField) ?? []
        // Some sites clear a form once they have it.
        const isCleared = fields.length > 0 && fields.every(({ value }) => value === '')
        const changes = isCleared ? [] : form.changesSince()
        const differences = changes.length > 0 ? `${sentText(changes)}\n` : ''
        const told = [note || evidence, differences.trim()].filter(Boolean)
        outcome.submission = { submittedUrl: address(), note: told.join('\n') }
        return handedOver(`${differences && `${differences}${TELL_THEM}`}已记录投递成功`)
      },
    }),
  }
}

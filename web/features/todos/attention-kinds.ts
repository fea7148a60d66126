import { confirmationTexts } from '@/web/features/agent-cards'
import type { ApplicationTask, SubmissionConfirmation } from '@/web/model/applications/task'
import type { ManualAttentionKind } from '@/web/model/applications/waiting-hint'

interface Handled {
  approved?: boolean
  operation?: SubmissionConfirmation['operation'] | null
  login?: ManualAttentionKind | null
}

interface KindFacts {
  /** What is to be done. */
  label: string | ((task: ApplicationTask) => string)
  /** Told once the user has done their part. */
  done: string | ((handled: Handled) => string)
  /** Comes up even over its task's own page, whose conversation has no place for it. */
  popsUp: boolean
  /** The conversation itself can settle it as well. */
  isInline: boolean
  /** The dialog's name in usage events. */
  surface: string
}

function manualLabel({ pendingSubmission, attention }: ApplicationTask): string {
  if (pendingSubmission) {
    return pendingSubmission.kind === 'captcha' ? '完成投递验证' : '手动完成投递'
  }
  return attention?.action || '需要你操作'
}

/** What a waiting task may need from its user, the most urgent first. */
const kinds = {
  sms: {
    label: '填短信验证码',
    done: '验证码已提交，助手正在登录',
    popsUp: false,
    isInline: false,
    surface: 'sms_code_dialog',
  },
  email: {
    label: '填邮箱验证码',
    done: '验证码已提交，助手正在填入网页',
    popsUp: false,
    isInline: false,
    surface: 'email_code_dialog',
  },
  visual: {
    label: '完成网站验证',
    done: '已请助手检查验证结果',
    popsUp: true,
    isInline: false,
    surface: 'visual_captcha_dialog',
  },
  confirm: {
    label: (task) => confirmationTexts(task.submissionConfirmation?.operation).label,
    done: ({ approved, operation }) =>
      confirmationTexts(operation)[approved === false ? 'declined' : 'done'],
    popsUp: false,
    isInline: true,
    surface: 'human_action_dialog',
  },
  question: {
    label: '补充信息',
    done: '已提交回答，助手继续填写',
    popsUp: false,
    isInline: true,
    surface: 'human_action_dialog',
  },
  manual: {
    label: manualLabel,
    done: ({ login }) =>
      `已交还助手，正在检查${login === 'verification' ? '验证结果' : '登录状态'}`,
    popsUp: false,
    isInline: false,
    surface: 'human_action_dialog',
  },
  interrupted: {
    label: '继续填写',
    done: '助手继续填写',
    popsUp: false,
    isInline: false,
    surface: 'human_action_dialog',
  },
} satisfies Record<string, KindFacts>

export type TaskAttentionKind = keyof typeof kinds
export const attentionKinds: Record<TaskAttentionKind, KindFacts> = kinds

const byUrgency = Object.keys(kinds)
export const urgencyOf = (kind: TaskAttentionKind): number => byUrgency.indexOf(kind)

export function attentionLabel(task: ApplicationTask, kind: TaskAttentionKind): string {
  const { label } = attentionKinds[kind]
  return typeof label === 'string' ? label : label(task)
}

export function attentionDoneText(kind: TaskAttentionKind, handled: Handled = {}): string {
  const { done } = attentionKinds[kind]
  return typeof done === 'string' ? done : done(handled)
}

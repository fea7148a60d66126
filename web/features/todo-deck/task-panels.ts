import type { Component } from 'vue'
import { isDesktopTask } from '@/web/features/tasks'
import {
  dialogCaptchaAttention,
  emailCodeAttention,
  humanActionAttention,
  smsCodeAttention,
  type TaskAttentionKind,
} from '@/web/features/todos'
import type { ApplicationTask } from '@/web/model/applications/task'
import ConfirmTodo from './ConfirmTodo.vue'
import type { TaskEntry } from './deck-entries'
import EmailCodeTodo from './EmailCodeTodo.vue'
import FileTodo from './FileTodo.vue'
import LoginTodo from './LoginTodo.vue'
import QuestionTodo from './QuestionTodo.vue'
import SmsCodeTodo from './SmsCodeTodo.vue'
import TaskPageTodo from './TaskPageTodo.vue'
import VisualCaptchaTodo from './VisualCaptchaTodo.vue'

/**
 * A panel gets its task and tells `submitting` around its request, `done` after its success and `go`
 * when the user would rather see to it on the task's page.
 */
export interface TodoPanel {
  is: Component
  /** Besides the task. */
  needs?: object
  /** How wide the deck gets for it, in pixels: with nothing else in it, and beside its list. */
  widths?: readonly [alone: number, besideList: number]
}

type FindPanel = (task: ApplicationTask) => TodoPanel | null | false | undefined

/** What settles each kind of to-do on the spot; null where the task lacks what the panel needs. */
const panels: Record<TaskAttentionKind, FindPanel> = {
  sms(task) {
    const sms = smsCodeAttention(task)
    return sms && { is: SmsCodeTodo, needs: { sms } }
  },
  email(task) {
    const email = emailCodeAttention(task)
    return email && { is: EmailCodeTodo, needs: { email } }
  },
  confirm({ submissionConfirmation: confirmation }) {
    return confirmation && { is: ConfirmTodo, needs: { confirmation } }
  },
  visual(task) {
    const captcha = dialogCaptchaAttention(task)
    return captcha && { is: VisualCaptchaTodo, needs: { captcha }, widths: [720, 960] }
  },
  manual(task) {
    const purpose = humanActionAttention(task)
    return purpose && { is: LoginTodo, needs: { purpose }, widths: [880, 1120] }
  },
  question: ({ attention }) => ({
    is: attention?.action.startsWith('上传') ? FileTodo : QuestionTodo,
  }),
  interrupted: () => null,
}

/** Any other to-do, and every task in a desktop client's browser, is settled on the task's page. */
export function panelOf({ task, kind }: TaskEntry): TodoPanel {
  const panel = isDesktopTask(task) ? null : panels[kind](task)
  return panel || { is: TaskPageTodo, needs: { kind } }
}

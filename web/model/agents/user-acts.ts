import type { SubmissionConfirmation } from '@/web/model/applications/task'
import type { TaskMessage } from '@/web/model/applications/task-message'

/** Status reasons that tell what a task's user has done. */
export const userActs = {
  smsCode: '你已在弹窗里提交短信验证码，助手正在填入并登录',
  emailCode: '你已在弹窗里提交邮箱验证码，助手正在填入网页',
  stop: '已停止，发送消息可继续',
  stopAfterSending:
    '已停止。最终投递已点击，官网结果尚未核实；如网站要求验证，请先完成，再点击「检查并继续」让助手核实结果，请勿重复投递。',
  leaveQueue: '已取消排队，发送消息可重新开始',
  close: '用户关闭了任务',
} as const

const operations = { submit: '投递', save: '暂存/保存', irreversible: '不可撤销操作' } as const
const RECEIVED = ['用户核对过，官网已经收到申请', '用户核对过，官网没有收到申请'] as const
type Operation = SubmissionConfirmation['operation']

/** The user's answer to a card that asked for their approval. */
export function decisionText(operation: Operation, approved: boolean): string {
  if (operation === 'received') return RECEIVED[approved ? 0 : 1]
  const label = operations[operation ?? 'submit']
  return approved
    ? `用户已点击确认${label}，仅确认本次事项`
    : `用户暂不执行${label}，可继续修改申请内容`
}

const known = new Set<string>([
  ...Object.values(userActs),
  ...RECEIVED,
  ...(['submit', 'save', 'irreversible'] as const).flatMap((operation) => [
    decisionText(operation, true),
    decisionText(operation, false),
  ]),
])

/** The status tells what the user did, not what became of the task. */
export const isUserActionNotice = (reason: string | undefined): boolean =>
  reason !== undefined && known.has(reason)

/** Nobody has said anything since the user stopped the agent. */
export function isStoppedByUser(messages: readonly Pick<TaskMessage, 'content'>[]): boolean {
  const last = messages.findLast(({ content }) =>
    ['text', 'status'].includes(content.type),
  )?.content
  const stops: string[] = [userActs.stop, userActs.stopAfterSending]
  return last?.type === 'status' && stops.includes(last.reason ?? '')
}

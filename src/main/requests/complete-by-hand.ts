import { completeTask, type DesktopTask, ownsTask, tabUrl } from '@/src/main/tasks'
import type { RequestParts } from './request-parts'

const SUBMITTED = 1
const question = {
  title: '确认手动提交',
  message: '你已在招聘官网完成提交了吗？',
  detail: '确认后，线上求职进度会更新为“已投递”。已经进入面试或 Offer 阶段的岗位会保留当前阶段。',
  buttons: ['取消', '我已手动提交'],
  defaultButton: 0,
  cancelButton: 0,
}

/** The user has sent the application and says so. */
export async function completeByHand(parts: RequestParts, taskId: string): Promise<void> {
  const { state, shell, witnesses, publisher } = parts

  function findResting(): DesktopTask {
    const task = state.tasks.get(taskId)
    if (!ownsTask(state, task) || task.epoch !== null) {
      throw new Error('请先停止或等待当前轮结束')
    }
    return task
  }

  const task = findResting()
  if (task.serverTask || (task.positionId !== null && !task.legacyMigrated)) {
    if ((await shell.dialogs.ask(parts.window(), question)) !== SUBMITTED) return
    findResting()
    const note = '用户确认已在招聘官网手动提交'
    await parts.applications.recordSucceeded(task, tabUrl(state, task), note)
    void witnesses.recorder?.finish(task)
  }
  // A run may have begun while the server was told.
  if (task.epoch !== null) await parts.control.stopTask(taskId)
  completeTask(task)
  parts.agent.send({ type: 'stop', taskId })
  parts.drainQueue()
  publisher.publish()
}

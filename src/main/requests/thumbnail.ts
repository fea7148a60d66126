import { type ClientState, ownsTask, taskTab } from '@/src/main/tasks'

const WIDTH = 360

/** A small picture of the task's page; null without one. */
export async function takeThumbnail(state: ClientState, taskId: string): Promise<string | null> {
  const task = state.tasks.get(taskId)
  if (!ownsTask(state, task)) throw new Error('任务不存在')
  const tab = taskTab(state, task)
  if (!tab) return null
  const picture = await tab.view.page.capture()
  if (picture.empty) return null
  const png = await picture.resize({ width: WIDTH }).toPng()
  return `data:image/png;base64,${Buffer.from(png).toString('base64')}`
}

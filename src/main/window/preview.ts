import { setTimeout as sleep } from 'node:timers/promises'
import type { AppWindow } from '@/platform/shell'
import {
  type ClientState,
  currentTab,
  currentTask,
  type DesktopTask,
  finishedTask,
  type TaskTab,
} from '@/src/main/tasks'
import { browserVisible, shownPicture, type WindowState } from './window-state'

const JPEG_QUALITY = 72
/** A page that answers no camera is not waited for. */
const CAPTURE_MS = 500
/** The workbench's page takes this long to show a new picture. */
const DRAW_MS = 80

export interface PreviewParts {
  state: ClientState
  windowState: WindowState
  window: () => AppWindow | null
  publish: () => void
}

/** Pictures of the page that an agent drives, which the user watches without disturbing it. */
export function createPreview({ state, windowState, window, publish }: PreviewParts) {
  let generation = 0
  let isCapturing = false
  /** The run whose page was taken out of sight last, or is about to be. */
  let handedOver: string | null = null
  let isHeld = false

  /** What the user could watch now, or null. */
  function findDriven(): { tab: TaskTab; task: DesktopTask } | null {
    const tab = currentTab(state)
    const task = currentTask(state)
    if (!tab || task?.browserMode !== 'agent' || finishedTask(task)) return null
    const isSeen = !windowState.overlayOpen && browserVisible(state, windowState)
    return isSeen && !state.closing && !tab.view.page.destroyed ? { tab, task } : null
  }

  async function capture(): Promise<void> {
    const before = findDriven()
    if (!before || !window()?.visible) return
    const { tab, task } = before
    const run = { generation, epoch: task.epoch }
    const shot = await tab.view.page.capture()
    if (shot.empty) return
    const jpeg = Buffer.from(await shot.toJpeg(JPEG_QUALITY)).toString('base64')
    const now = findDriven()
    const isSame = now?.tab === tab && now.task === task && task.epoch === run.epoch
    if (!isSame || generation !== run.generation) return
    const data = `data:image/jpeg;base64,${jpeg}`
    if (data === shownPicture(state, windowState)) return
    windowState.picture = { data, tabId: tab.id, epoch: run.epoch }
    publish()
  }

  async function hold(layout: () => void): Promise<void> {
    await Promise.race([capture().catch(() => {}), sleep(CAPTURE_MS)])
    await sleep(DRAW_MS)
    isHeld = false
    layout()
  }

  return {
    /**
     * True while a page that was just handed over waits for the picture that takes its place. Then
     * the views are laid out again.
     */
    staysInSight({ taskId, view }: Pick<TaskTab, 'taskId' | 'view'>, layout: () => void): boolean {
      const run = state.tasks.get(taskId)?.epoch ?? null
      if (run === handedOver) return isHeld
      handedOver = run
      isHeld = view.visible
      if (isHeld) void hold(layout)
      return isHeld
    },

    /** To be called at intervals; a picture that takes longer is not hurried. */
    async capturePreview(): Promise<void> {
      if (isCapturing) return
      isCapturing = true
      // The page may go away under the camera; the next picture is soon taken.
      await capture().catch(() => {})
      isCapturing = false
    },

    clearPreview(): void {
      windowState.picture = null
      generation += 1
    },
  }
}
export type Preview = ReturnType<typeof createPreview>

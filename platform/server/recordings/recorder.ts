import { createHash } from 'node:crypto'
import { evaluate, type Session } from '@/platform/chromium/protocol'
import { recorderCall, recordingScript } from '@/platform/page-recorder'
import type { ServerParts } from '@/platform/server/parts'
import type { BrowserAct, TaskBrowser } from '@/platform/server/task-browsers/browser'
import { hasEnded } from '@/platform/server/tasks/tasks'
import { PixelCapture, type RecordedEvent } from '@/web/model/browsers/recording'
import { CUSTOM_EVENT, REPLAY_ACTION_TAG } from '@/web/model/browsers/replay-actions'
import { type Recordings, stillAt } from './recordings'

const WORLD = 'recorder'
/** What a page calls with its events. Only the recorder's own world sees it. */
const BINDING = 'vanduRecorded'

const LOOK_EVERY_MS = 2000
const SAME_STEP_MS = 1500
const LONGEST_PAUSE_MS = 30_000
/** A replay takes a picture for outdated after a minute. */
const KEEP_AGAIN_MS = 45_000

type PixelPlace = Omit<PixelCapture, 'timestamp' | 'image'>

/** Typing is one step, not one for each letter. */
function repetitions() {
  let last = { name: '', at: 0 }
  const left = new Set<string>()
  return ({ id, actor, action, phase }: BrowserAct, now: number): boolean => {
    if (phase === 'start') {
      const name = `${actor} ${action === 'key' ? 'text' : action}`
      if (name === last.name && now - last.at < SAME_STEP_MS) left.add(id)
      last = { name, at: now }
      return left.has(id)
    }
    // One that fails is told in any case.
    return left.delete(id) && phase === 'success'
  }
}

/** Records what the browsers of cloud tasks show, and who acts in them. */
export function recordTasks({
  browsers,
  tasks,
  recordings,
}: Pick<ServerParts, 'browsers' | 'tasks'> & { recordings: Recordings }) {
  const watched = new WeakSet<TaskBrowser>()
  /** Tasks with a browser that has been recorded, until they end. */
  const recorded = new Set<string>()

  const noteStill = (taskId: string) => recordings.add(taskId, [stillAt(Date.now())])

  tasks.onUpdate((task) => {
    if (!hasEnded(task) || !recorded.delete(task.id)) return
    noteStill(task.id)
    recordings.save(task.id)
  })

  browsers.prepareEach(({ page }, browser, taskId) => {
    recorded.add(taskId)
    let context: number | undefined
    const isShown = () => browser.tabs.length > 0 && browser.front.page === page
    page.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      if (name !== BINDING) return
      context = executionContextId
      if (isShown()) recordings.add(taskId, JSON.parse(payload) as RecordedEvent[])
    })
    // Without it nobody tells of the calls.
    page.tell('Runtime.enable')
    page.tell('Runtime.addBinding', { name: BINDING, executionContextName: WORLD })
    const source = recordingScript({ sampling: { mousemove: 100, scroll: 150 } }, BINDING)
    page.tell('Page.addScriptToEvaluateOnNewDocument', { source, worldName: WORLD })

    const ask = async (expression: string) =>
      context === undefined ? null : evaluate(page, expression, { contextId: context })
    browser.watch({
      // A page that comes to the front is drawn anew; the one before it is left out from there on.
      onFront: () => void (isShown() && ask(recorderCall('redraw')).catch(() => {})),
    })
    lookAgain(page, { browser, taskId, isShown, ask })
    if (watched.has(browser)) return
    watched.add(browser)
    const isRepeated = repetitions()
    browser.watch({
      onAct: (payload) => {
        const timestamp = Date.now()
        if (isRepeated(payload, timestamp)) return
        const data = { tag: REPLAY_ACTION_TAG, payload: { ...payload, timestamp } }
        recordings.add(taskId, [{ type: CUSTOM_EVENT, timestamp, data }])
      },
      onEnded: () => recordings.save(taskId),
    })
  })

  interface Recorded {
    browser: TaskBrowser
    taskId: string
    isShown: () => boolean
    ask: (expression: string) => Promise<unknown>
  }

  /**
   * Looks every now and then. Canvases and frames of other sites are photographed when they have
   * changed; one that never rests, less and less often.
   */
  function lookAgain(page: Session, { browser, taskId, isShown, ask }: Recorded) {
    const seen = new Map<string, { look: string; pause: number; at: number; keptAt: number }>()
    async function photograph(places: PixelPlace[]) {
      const now = Date.now()
      const due = places.filter(({ id }) => {
        const last = seen.get(id)
        return !last || now - last.at >= last.pause
      })
      if (due.length === 0) return
      // With a `clip` Chromium would resize the page for a moment, before its user's eyes.
      const { data } = await page.send('Page.captureScreenshot', { format: 'jpeg', quality: 90 })
      const images = (await ask(recorderCall('cut', data, due))) as string[]
      for (const [index, place] of due.entries()) keep(place, images[index]!, now)
    }
    function keep(place: PixelPlace, image: string, now: number) {
      const last = seen.get(place.id)
      const look = createHash('sha1').update(image).update(JSON.stringify(place)).digest('hex')
      const hasChanged = last?.look !== look
      const pause = last && hasChanged ? Math.min(last.pause * 2, LONGEST_PAUSE_MS) : LOOK_EVERY_MS
      const isKept = hasChanged || now - last.keptAt > KEEP_AGAIN_MS
      seen.set(place.id, { look, pause, at: now, keptAt: isKept ? now : last.keptAt })
      if (isKept) recordings.addPicture(taskId, { ...place, timestamp: now, image })
    }
    let isBusy = false
    const timer = setInterval(async () => {
      if (isBusy || browser.isAsleep || !isShown()) return
      isBusy = true
      noteStill(taskId)
      try {
        const look = `${recorderCall('compareFields')}; ${recorderCall('listPixels')}`
        await photograph(((await ask(look)) ?? []) as PixelPlace[])
      } catch {
        // The page has moved on.
      }
      isBusy = false
    }, LOOK_EVERY_MS)
    timer.unref()
    page.on('detached', () => clearInterval(timer))
  }
}

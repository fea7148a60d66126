import type { WebSocket } from 'ws'
import { pageCall } from '@/platform/chromium/protocol'
import { pageChangedText } from '@/web/model/browsers/page-input'
import {
  packPageFrame,
  PageStreamRequest,
  type PageStreamMessage,
  PlaceInUse,
} from '@/web/model/browsers/page-stream'
import { readJson } from '@/web/model/read-json'
import type { TaskBrowser } from './browser'
import placeInUse from './in-page/place-in-use.js?in-page'
import { CannotAct, Hands } from './input'
import { Screencast } from './screencast'

/** What a view of a browser may do, and whom its acts concern. */
export interface Viewer {
  browser: TaskBrowser
  /** The user may act on the page now. */
  mayAct: () => boolean
  /** Something was done with mouse or keyboard. */
  onActed: () => void
}

/** For what an input changes in the page to be there. */
const SETTLED_MS = 150

/** Serves one view: pictures and the page's state go out, input comes in. */
export function servePageStream(socket: WebSocket, { browser, mayAct, onActed }: Viewer) {
  let acknowledges = true
  let said = ''
  const send = (message: PageStreamMessage) => socket.send(JSON.stringify(message))

  const screencast = new Screencast(browser, (meta, jpeg) => {
    socket.send(packPageFrame(meta, jpeg), { compress: false })
    if (!acknowledges) screencast.acknowledge()
  })
  const hands = new Hands(browser)

  let follows = false
  let place: PlaceInUse | null = null
  let look: NodeJS.Timeout | undefined
  function lookForPlace(): void {
    clearTimeout(look)
    if (!follows) return
    look = setTimeout(async () => {
      const asked = { expression: pageCall(placeInUse), returnByValue: true }
      const answer = await browser.front.page.send('Runtime.evaluate', asked).catch(() => null)
      const { value } = (answer?.['result'] ?? {}) as { value?: unknown }
      place = PlaceInUse.safeParse(value).data ?? null
      if (socket.readyState === socket.OPEN) tellState()
    }, SETTLED_MS)
  }

  function tellState() {
    const { front, tabs, view } = browser
    const state: PageStreamMessage = {
      t: 'state',
      pageToken: front.token,
      url: front.url,
      tabs: tabs.map(({ title, url }, index) => ({ index, title, url })),
      controlled: mayAct(),
      activeIndex: tabs.indexOf(front),
      view,
      ...(follows && { place }),
    }
    const text = JSON.stringify(state)
    if (text === said) return
    said = text
    socket.send(text)
    if (!state.controlled) hands.letGo()
  }

  async function act({ seq, pageToken, action }: Extract<PageStreamRequest, { t: 'input' }>) {
    const isRelease =
      action.type === 'pointer' && (action.phase === 'up' || action.phase === 'cancel')
    await browser.unfinished
    try {
      // A button that is down is let go of wherever the page has gone meanwhile.
      if (!isRelease && !mayAct()) throw new CannotAct('助手正在操作，请稍候再试')
      if (!isRelease && pageToken !== browser.front.token) throw new CannotAct(pageChangedText)
      onActed()
      send({ t: 'result', seq, ok: true, applied: await hands.act(action) })
      if (action.type !== 'move') lookForPlace()
    } catch (error) {
      const message = error instanceof CannotAct ? error.message : '操作未完成'
      send({ t: 'result', seq, ok: false, applied: false, message })
    }
  }

  function receive(text: string) {
    const { success, data: request } = PageStreamRequest.safeParse(readJson(text))
    if (!success) return
    if (request.t === 'frameAck') screencast.acknowledge()
    else if (request.t === 'input') void act(request)
    else {
      acknowledges = request.frameAck
      screencast.show(request.maxWidth)
      follows = request.follows === true
      lookForPlace()
    }
  }

  const leave = browser.watch({
    onChanged: tellState,
    onRedrawn: lookForPlace,
    onSaid: (text) => send({ t: 'said', text }),
  })
  socket.on('message', (data: Buffer, isBinary) => {
    if (!isBinary) receive(data.toString())
  })
  socket.on('close', () => {
    clearTimeout(look)
    leave()
    hands.letGo()
    screencast.end()
  })
  tellState()

  return { onTaskChanged: tellState, beat: () => send({ t: 'heartbeat' }) }
}

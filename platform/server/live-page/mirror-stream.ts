import type { WebSocket } from 'ws'
import { CannotAct } from '@/platform/server/task-browsers/input'
import type { Viewer } from '@/platform/server/task-browsers/page-stream'
import type { Tab } from '@/platform/server/task-browsers/tab'
import {
  type DomStreamMessage,
  DomStreamRequest,
  type PixelFrame,
} from '@/web/model/browsers/dom-stream'
import { pageChangedText } from '@/web/model/browsers/page-input'
import type { StreamSignal } from '@/web/model/browsers/page-stream'
import { readJson } from '@/web/model/read-json'
import { NodeHands } from './node-hands'
import { PageFiles } from './page-files'
import { mirrorCall, PageLine, type PageNews } from './page-line'
import { PagePixels } from './page-pixels'

/** The document that the view mirrors. */
interface Mirrored {
  token: string
  line: PageLine
  files: PageFiles
}

/** Bytes that a slow line has still to carry. */
const CROWDED = 50_000
/** For what a page's own scripts make of an input. */
const SETTLED_MS = 100

/** Serves one view that mirrors the page: its records go out, input for its elements comes in. */
export function serveLivePage(socket: WebSocket, { browser, mayAct, onActed }: Viewer) {
  let tab: Tab | undefined
  let page: Mirrored | undefined
  let turn = Promise.resolve()
  let hasEnded = false
  let said = ''

  const say = (text: string) => {
    if (socket.readyState === socket.OPEN) socket.send(text)
  }
  const send = (message: DomStreamMessage | StreamSignal) => say(JSON.stringify(message))

  async function ask(called: string): Promise<unknown> {
    if (!page) throw new Error('No page is mirrored yet')
    return page.line.ask(called)
  }

  const pixels = new PagePixels(
    browser,
    async (picture) => (await ask(mirrorCall('photograph', picture))) as PixelFrame[],
    (frames) => page && send({ t: 'pixels', pageToken: page.token, frames }),
    () => socket.bufferedAmount < CROWDED,
  )

  function enter(line: PageLine, token: string): void {
    pixels.end()
    const files = new PageFiles(line.session, line.ask.bind(line), (event) => {
      if (page?.files === files) tellEvent(token, {}, JSON.stringify(event))
    })
    page = { token, line, files }
    send({ t: 'reset', pageToken: token })
    tellState()
  }

  /** As text: a page's first record is long. */
  function tellEvent(pageToken: string, cause: PageNews['cause'], event: string): void {
    say(`${JSON.stringify({ t: 'dom', pageToken, ...cause }).slice(0, -1)},"event":${event}}`)
  }

  /** One after the other, for some have to wait for their style sheets. */
  let telling = Promise.resolve()
  function hear(news: PageNews): void {
    const heard = page
    if (heard) telling = telling.then(() => tellNews(heard, news)).catch(() => {})
  }
  async function tellNews(from: Mirrored, { events, cause, wanted, hasPixels }: PageNews) {
    for (const event of events) {
      const whole = await from.files.complete(event)
      if (from !== page) return
      tellEvent(from.token, cause, whole)
    }
    from.files.deliver(wanted).catch(() => {})
    pixels.watch(hasPixels)
  }

  /** The tab in front is the one that is mirrored. */
  function follow(): void {
    const { front } = browser
    if (front === tab) return
    tab = front
    turn = turn.then(() => call(front)).catch(() => {})
  }
  async function call(called: Tab): Promise<void> {
    await hangUp()
    if (called !== tab || hasEnded) return
    await PageLine.open(browser.chromium, called.id, (line) => ({
      onDocument: (token) => enter(line, token),
      onNews: hear,
    }))
  }
  async function hangUp(): Promise<void> {
    pixels.end()
    const left = page
    page = undefined
    await left?.line.hangUp()
  }

  function tellState(): void {
    const controlled = mayAct()
    const state = JSON.stringify({ t: 'state', controlled, url: browser.front.url })
    if (state === said) return
    said = state
    say(state)
    if (!controlled) hands.letGo()
  }

  /** One after the other, so that what the page tells is put down to the right one. */
  let acting = browser.unfinished
  let input: object = {}
  const hands = new NodeHands(browser, (name, action) =>
    ask(mirrorCall('act', input, name, action)),
  )
  let settling: NodeJS.Timeout | undefined
  const compare = () => void ask(mirrorCall('compare')).catch(() => {})

  async function act({ seq, clientId, pageToken, action }: DomStreamRequest) {
    const isRelease =
      action.type === 'pointer' && (action.phase === 'up' || action.phase === 'cancel')
    input = { clientId, seq }
    try {
      // A button that is down is let go of wherever the page has gone meanwhile.
      if (!isRelease && !mayAct()) throw new CannotAct('助手正在操作，请稍候再试')
      if (!isRelease && pageToken !== page?.token) throw new CannotAct(pageChangedText)
      onActed()
      await hands.act(action)
      send({ t: 'result', seq, ok: true, applied: true })
      compare()
      clearTimeout(settling)
      settling = setTimeout(compare, SETTLED_MS)
    } catch (error) {
      const message = error instanceof CannotAct ? error.message : '操作未完成'
      send({ t: 'result', seq, ok: false, applied: false, message })
      if ('value' in action || 'checked' in action)
        ask(mirrorCall('restore', input, action.id)).catch(() => {})
    }
  }

  const leave = browser.watch({
    onChanged: tellState,
    onFront: follow,
    onSaid: (text) => send({ t: 'said', text }),
  })
  socket.on('message', (data: Buffer, isBinary) => {
    const request = isBinary ? undefined : DomStreamRequest.safeParse(readJson(data.toString()))
    const asked = request?.data
    if (asked) acting = acting.then(() => act(asked))
  })
  socket.on('close', () => {
    hasEnded = true
    clearTimeout(settling)
    leave()
    // Whoever types and at once turns to another view finds there what they have typed.
    browser.unfinished = acting.then(() => hands.letGo())
    turn = Promise.all([turn, acting]).then(hangUp)
  })
  follow()
  tellState()

  return { onTaskChanged: tellState, beat: () => send({ t: 'heartbeat' }) }
}

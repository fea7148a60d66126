import { randomUUID } from 'node:crypto'
import { callsOf, evaluate, type Session } from '@/platform/chromium/protocol'
import type { FrameInfo } from '@/platform/chromium/protocol-events'
import { recordingScript } from '@/platform/page-recorder'
import type { Chromium } from '@/platform/server/task-browsers/chromium'
import mirrorPage from './in-page/mirror-page.js?in-page'

/** Something that the view has to be given, for it can ask no site. */
export interface WantedFile {
  /** The element, and its attribute. */
  id: number
  name: string
  address: string
}

/** What a page tells of itself. */
export interface PageNews {
  /** Each as text. */
  events: string[]
  /** The view's input that they are due to. */
  cause: { clientId?: string; seq?: number }
  wanted: WantedFile[]
  /** It has something that only pictures can show. */
  hasPixels: boolean
}

type PageMirror = ReturnType<typeof import('./in-page/mirror-page.js').default>
export type MirroredAct = Parameters<PageMirror['act']>[1]

/** Calls of what is left in a page that is mirrored. */
export const mirrorCall = callsOf<PageMirror>('vanduMirror')

const settings = {
  pause: 0,
  isMirror: true,
  sampling: {
    mousemove: false as const,
    scroll: 50,
    // Others would take the keyboard away from whoever looks.
    mouseInteraction: { MouseDown: true, Click: true, Focus: true, MouseUp: false, Blur: false },
  },
}

interface LineEvents {
  /** Another document begins; `loaderId` names it. */
  onDocument: (loaderId: string) => void
  onNews: (news: PageNews) => void
}

/** A line of one view's own to a page, with a world there that nothing else uses. */
export class PageLine {
  #context: number | undefined

  private constructor(
    readonly chromium: Chromium,
    readonly session: Session,
  ) {}

  static async open(
    chromium: Chromium,
    targetId: string,
    begin: (line: PageLine) => LineEvents,
  ): Promise<void> {
    const session = await chromium.attach(targetId)
    const line = new PageLine(chromium, session)
    const { onDocument, onNews } = begin(line)
    const name = `mirror_${randomUUID().replaceAll('-', '')}`
    session.on('Runtime.bindingCalled', ({ name: called, payload, executionContextId }) => {
      if (called !== name) return
      line.#context = executionContextId
      onNews(JSON.parse(payload) as PageNews)
    })
    session.on('Page.frameNavigated', ({ frame }) => {
      if (frame.parentId === undefined) onDocument(frame.loaderId)
    })
    // Of a page that crashes no answer would come otherwise.
    session.tell('Inspector.enable')
    session.tell('Page.enable')
    session.tell('Runtime.enable')
    session.tell('Runtime.addBinding', { name, executionContextName: name })
    const { frameTree } = await session.send('Page.getFrameTree')
    onDocument((frameTree as { frame: FrameInfo }).frame.loaderId)
    const parts = [
      `globalThis.vanduMirror = ${mirrorPage}(globalThis.${name})`,
      recordingScript(settings, 'vanduMirrored'),
    ]
    // Frames are seen as pictures. A page that is just loading runs this twice.
    const source = `if (window === top && !globalThis.vanduMirror) {\n${parts.join('\n;')}\n}`
    const script = { source, worldName: name, runImmediately: true }
    await session.send('Page.addScriptToEvaluateOnNewDocument', script)
  }

  /** `called` is a `mirrorCall`, for the present document. */
  async ask(called: string): Promise<unknown> {
    return evaluate(this.session, called, { contextId: this.#context })
  }

  async hangUp(): Promise<void> {
    await this.ask(mirrorCall('end')).catch(() => {})
    const { id: sessionId } = this.session
    await this.chromium.root.send('Target.detachFromTarget', { sessionId }).catch(() => {})
  }
}

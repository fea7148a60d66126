import { setImmediate as nextTurn } from 'node:timers/promises'
import { type GuardedPage, sentBy } from '@/platform/agent-pages'
import { BINDING, PageAttendance, WORLD } from '@/platform/chromium/attendance'
import { ChromiumDebugger } from '@/platform/chromium/debugger'
import type { Attendance, Attendant, PageRequest } from '@/platform/chromium/page-access'
import type { Session } from '@/platform/chromium/protocol'
import type { PausedRequest } from '@/platform/chromium/protocol-events'
import type { Chromium } from './chromium'
import type { Tab } from './tab'

const TOLD = 'told '
/** The browser stops workers, too; whoever is not attached to them never lets them go on. */
const CHILDREN = [{ type: 'iframe' }, { type: 'worker' }, { exclude: true }]

function isWrite(request: PageRequest): boolean {
  const { method, isForm, isAside } = request
  if (isAside) return sentBy(request, []) !== 'no'
  return isForm || !['GET', 'HEAD', 'OPTIONS'].includes(method)
}

const DOCUMENTS = { patterns: [{ urlPattern: '*', resourceType: 'Document' }] }

const withoutHash = (url: string) => url.replace(/#.*/, '')

/** A tab as an agent and its guard see it. */
export class CloudPage implements GuardedPage {
  readonly userAgent = ''
  readonly debugger: ChromiumDebugger
  destroyed = false
  /** Asked of each document, redirects included. */
  mayOpen = async (_url: string): Promise<boolean> => true
  readonly #attendance: PageAttendance

  constructor(
    readonly tab: Tab,
    chromium: Chromium,
    /** Something was written to the site. */
    readonly onWrite: () => void,
    /** Its agent fills in forms: what only leads on there is no press of the user's. */
    readonly judgesForms = true,
  ) {
    const { page } = tab
    this.debugger = new ChromiumDebugger({
      open: () => chromium.attach(tab.id),
      reload: async () => {
        await page.send('Page.reload')
      },
      drive: ({ send }) => send(),
      photograph: (send) => send(),
      used: () => {},
    })
    this.#attendance = new PageAttendance(async () => page)
    tab.leave = () => this.#attendance.end()
    page.on('Fetch.requestPaused', (paused) => void this.#decide(page, paused))
    page.tell('Fetch.enable', DOCUMENTS)
    page.on('detached', () => {
      this.destroyed = true
    })
    this.#hear(page)
  }

  get url(): string {
    return this.tab.url
  }

  get title(): string {
    return this.tab.title
  }

  attend(attendant: Attendant): Attendance {
    const onRequest = async (request: PageRequest) => {
      const mayLeave = this.#isUsersWay(request) || (await attendant.onRequest(request))
      if (mayLeave && isWrite(request)) this.onWrite()
      return mayLeave
    }
    this.#attendance.begin({ ...attendant, onRequest }).catch(() => {})
    return this.#attendance
  }

  async #decide(page: Session, paused: PausedRequest): Promise<void> {
    const { requestId, resourceType, request } = paused
    if (resourceType !== 'Document' || (await this.mayOpen(request.url)))
      await this.#attendance.decide(page, paused)
    else page.tell('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
  }

  #isUsersWay({ isDocument, isForm, method, url }: PageRequest): boolean {
    const isAsked = isDocument && !isForm && method === 'GET'
    if (!isAsked || url !== withoutHash(this.tab.usersWay)) return false
    this.tab.usersWay = ''
    return true
  }

  /** Settles once the guard has asked for all that a page needs before its first document. */
  prepared = (): Promise<void> => nextTurn()

  #hear(session: Session): void {
    this.#attendance.listen(session)
    session.on('Runtime.bindingCalled', ({ name, payload }) => {
      const isTold = name === BINDING && payload.startsWith(TOLD)
      if (isTold) this.#attendance.onTold(payload.slice(TOLD.length))
    })
    session.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      const child = session.connection.session(sessionId)
      if (!child) return
      if (targetInfo.type === 'worker') {
        this.#attendance.dressWorker(child)
        return
      }
      this.#hear(child)
      this.#attendance.dress(child).catch(() => {})
      child.tell('Page.enable')
      child.tell('Runtime.runIfWaitingForDebugger')
    })
    session.tell('Runtime.enable')
    session.tell('Runtime.addBinding', { name: BINDING, executionContextName: WORLD })
    session.tell('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: true,
      flatten: true,
      filter: CHILDREN,
    })
  }
}

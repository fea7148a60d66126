import type { Server } from 'node:http'
import { createAdaptorServer, getRequestListener } from '@hono/node-server'
import { Hono, type Context, type HonoRequest } from 'hono'
import { createAccounts } from './accounts/accounts'
import { createLoginCodes } from './accounts/login-codes'
import { createClock, type ServerClock } from './clock'
import { createCoach } from './coach/coach'
import { createCallSwitches } from './http/call-switches'
import { Refusal, refusalResponse } from './http/envelope'
import { createEventStream } from './http/event-stream'
import { createHostedServer } from './http/hosted-server'
import { eventStreamRoute, versionCheck } from './http/logins'
import { ownRequestsOnly } from './http/own-names'
import { pagePolicy } from './http/page-policy'
import { addResources } from './http/resource'
import { createTerminalKey } from './http/terminal-pages'
import { relaySockets, relayTo } from './http/upstream'
import { webFolder } from './http/web-folder'
import { createReports } from './interview-reports/reports'
import { createJobCatalogue } from './jobs/catalogue'
import { createLater } from './later'
import { createLinkReader } from './link-routes/link-reader'
import { createMail } from './mail/mail'
import { mailPages, MAILS_PATH } from './mail/mail-pages'
import { createMaterials } from './materials/materials'
import type { RealModel } from './model/real-model'
import { createPartners } from './partners/partners'
import type { ServerParts } from './parts'
import { jobPageScript, publicJobs, publicJobSections } from './public-jobs/public-jobs'
import type { PublicSite } from './public-jobs/site-frame'
import { recordTasks } from './recordings/recorder'
import { createRecordings } from './recordings/recordings'
import { createVideos } from './recordings/videos'
import { resources } from './resources'
import { type ReadResumeFile, readResumeFile } from './resumes/read-resume-file'
import { addSamples } from './samples/workspace'
import { createState } from './state'
import { isDiskFull, openStore } from './store'
import type { LaunchAgent } from './task-agent/agent-program'
import { createAgentRuns } from './task-agent/agent-runs'
import { createTaskAgent } from './task-agent/task-agent'
import { type BrowserHost, createBrowserHost } from './task-browsers/browser-host'
import { taskOwners } from './task-browsers/browser-owners'
import type { LaunchChromium } from './task-browsers/chromium'
import { createOpening, withoutOwnComputer } from './task-browsers/own-computer'
import { serveTaskBrowsers } from './task-browsers/sockets'
import { createTaskBrowsers } from './task-browsers/task-browsers'
import { createReviews } from './task-reviews/reviews'
import { createShareLinks } from './task-reviews/share-links'
import { createSharedAnswers } from './tasks/shared-answers'
import { createTaskLife } from './tasks/task-life'
import { createTasks } from './tasks/tasks'
import { testRoutes } from './test-routes'
import { notifyOfTasks } from './wechat/notices'
import { OFFICIAL_ACCOUNT_PATH, officialAccount } from './wechat/official-account'
import { simulatedPhone } from './wechat/simulated-phone'
import { createWechat } from './wechat/wechat'

export interface LocalServerOptions {
  /** The built workbench; without it only the API answers. */
  web?: string
  /** The folder of what lasts; without one it is gone with the process. */
  data?: string | undefined
  /** Tests hand over one that stands still. */
  clock?: ServerClock
  /** Gets what a person at the terminal should see, SMS codes among it. */
  log?: (line: string) => void
  /** Base address of a real server: `/api` is relayed there and nothing is answered here. */
  upstream?: string
  /** Who publishes the site, and where. */
  published?: Partial<PublicSite>
  /** E-mails go out to the world; otherwise this computer keeps them. */
  sendsMail?: boolean
  /** Answers the agents; without one, scripts do. */
  realModel?: RealModel | undefined
  /** Address of a site on which the sample jobs can be applied for. */
  recruitingSite?: string | undefined
  /** Of this computer, what cloud browsers may open, as "127.0.0.1:8080"; anything when not said. */
  ownSites?: readonly string[] | undefined
  /** The Chromium in which cloud tasks work, and their agent; without them they only tell their story. */
  chromium?: string | undefined
  /** Starts it; tests have one for several servers. */
  launchChromium?: LaunchChromium
  /** Browsers of cloud tasks at once; by itself as many as the computer has room for. */
  mostBrowsers?: number | undefined
  /** Reads what is uploaded as a résumé; by itself it does so in between the server's answers. */
  readResume?: ReadResumeFile
  launchAgent?: LaunchAgent | undefined
  /** Opens the test controls below `/__test/`. Never for anything but tests. */
  testControls?: boolean
  /** With them open: it takes no more than a hosted server. */
  isStrict?: boolean
}

/** A person's visit to a page, told from a program's call to the same path. */
function isPageVisit(request: HonoRequest) {
  return request.method === 'GET' && (request.header('Accept') ?? '').includes('text/html')
}

function isCall(request: HonoRequest) {
  if (!['GET', 'HEAD'].includes(request.method)) return true
  const accepts = request.header('Accept') ?? ''
  return accepts.includes('json') || request.header('Authorization') !== undefined
}

const unknownCall = (): never => {
  throw new Refusal(404, '请求的资源不存在')
}

function answerFault(error: Error, c: Context, log: (line: string) => void) {
  if (error instanceof Refusal) return refusalResponse(error)
  if (isDiskFull(error)) {
    return refusalResponse(new Refusal(507, '磁盘空间不足，没有保存。请清理后重试'))
  }
  log(error.stack ?? error.message)
  const message = '本地服务出错了，原因见它的终端'
  return c.json({ code: 500, message, success: false }, 500)
}

function createParts(
  clock: ServerClock,
  { log = () => {}, data, upstream, sendsMail, ...options }: LocalServerOptions,
  address: () => string,
): ServerParts & { host: BrowserHost } {
  const { realModel, recruitingSite, readResume = readResumeFile, launchAgent } = options
  const state = createState(createJobCatalogue(clock, recruitingSite))
  const store = openStore({ folder: upstream ? undefined : data, log })
  const events = createEventStream(store.afterwards)
  const later = createLater(store, clock, log)
  const accounts = createAccounts(store, clock)
  const runs = createAgentRuns(launchAgent, log)
  const mayOpen = createOpening(address, options.ownSites)
  const running = { store, state, clock, later, events, accounts, runs }
  const base = { ...running, realModel, log, address, mayOpen }
  const tasks = createTasks(base)
  const host = createBrowserHost(options.chromium, options.launchChromium, () => [
    withoutOwnComputer(address(), options.ownSites),
  ])
  const owners = taskOwners({ ...base, tasks }, recruitingSite, options.mostBrowsers)
  const browsers = createTaskBrowsers(base, owners, host)
  const recordings = createRecordings(base)
  recordTasks({ browsers, tasks, recordings })
  const agent = createTaskAgent({ ...base, tasks, browsers }, { site: recruitingSite })
  const life = createTaskLife({ ...base, tasks, agent })
  const materials = createMaterials(base, readResume)
  const answers = createSharedAnswers({ ...base, tasks, agent, life, materials })
  notifyOfTasks({ ...base, tasks })
  const shareLinks = createShareLinks(base)
  const parts = {
    ...base,
    host,
    tasks,
    browsers,
    agent,
    recordings,
    videos: createVideos({ ...base, browsers, recordings }),
    life,
    answers,
    shareLinks,
    reviews: createReviews({ ...base, tasks, agent, life, answers }, shareLinks),
    codes: createLoginCodes(clock, log),
    wechat: createWechat(store, accounts, clock),
    partners: createPartners(base),
    materials,
    links: createLinkReader({ ...base, browsers }),
    mail: createMail(sendsMail),
    reports: createReports(base),
    coach: createCoach(base, host),
  }
  later.resume()
  if (store.isNew) store.together(() => addSamples(parts))
  return parts
}

function apiRoutes(parts: ServerParts) {
  const api = new Hono()
  api.use(versionCheck(parts))
  api.get('/sse', eventStreamRoute(parts))
  addResources(api, parts, resources)
  return api
}

export function createLocalServer(options: LocalServerOptions = {}) {
  const { web, upstream, log = () => {}, clock = createClock() } = options
  const published = { origin: '', operator: '', recordNumber: '', ...options.published }
  let address = 'http://127.0.0.1'
  const parts = createParts(clock, options, () => address)
  const switches = createCallSwitches()
  const hosted = createHostedServer(options.isStrict)
  const terminalKey = createTerminalKey(log)
  const pages = web ? webFolder(web) : new Hono()

  const app = new Hono()
  app.onError((error, c) => answerFault(error, c, log))
  app.use(ownRequestsOnly)
  app.use(pagePolicy)
  if (options.testControls) app.route('/__test', testRoutes({ ...parts, switches, hosted, clock }))
  app.use(switches.middleware)
  if (options.testControls) app.use(hosted.middleware)
  if (upstream) {
    app.all('/api/*', relayTo(upstream))
    // Its pages of jobs lie beside its calls, wherever those begin.
    const pagesThere = relayTo(new URL(upstream).origin)
    for (const section of publicJobSections) app.get(section, pagesThere)
  } else {
    const api = apiRoutes(parts)
    app.route('/', simulatedPhone(parts.wechat, terminalKey))
    app.route('/', officialAccount(parts, terminalKey))
    app.route('/', mailPages(parts.mail, terminalKey))
    app.route('/', jobPageScript)
    app.route('/api', api)
    app.all('/api/*', unknownCall)
    const visited = publicJobs({ jobs: parts.state.jobs, clock, published }).route('/', pages)
    app.use(async (c, next) => (isPageVisit(c.req) ? visited.fetch(c.req.raw, c.env) : next()))
    app.route('/', api)
    app.use(async (c, next) => (isCall(c.req) ? unknownCall() : next()))
    // Search engines and other readers take whatever there is.
    app.route('/', visited)
  }
  app.route('/', pages)

  const server = createAdaptorServer({ fetch: app.fetch }) as Server
  const sockets = upstream ? relaySockets(server, upstream) : serveTaskBrowsers(server, parts)

  return {
    app,
    /** For a host that brings its own HTTP server, such as the development server. */
    listener: getRequestListener(app.fetch),
    /** What the server knows and does, for tests to look at and to prepare. */
    ...parts,
    clock,
    /** Refuse, delay or drop the calls to come. */
    switches,
    /** Answers the address; port 0 takes a free one. */
    listen: (port = 0) =>
      new Promise<string>((resolve, reject) => {
        server.once('error', reject)
        server.listen(port, '127.0.0.1', () => {
          server.off('error', reject)
          const bound = server.address()
          const taken = typeof bound === 'object' && bound ? bound.port : port
          address = `http://127.0.0.1:${taken}`
          parts.store.servedAt(address)
          parts.agent.resume()
          resolve(address)
        })
      }),
    /** Where to read the e-mails that stay here; nothing when they really go out. */
    mailsAddress: () =>
      upstream || parts.mail.sendsForReal ? undefined : terminalKey.withKey(address + MAILS_PATH),
    /** Where the sample partner sees what their promotion link has brought. */
    partnerAddress() {
      const [partner] = upstream ? [] : parts.store.partners.all()
      return partner && parts.partners.linksOf(partner).statsLink
    },
    /** Where to use the official account; nothing in front of a real server. */
    wechatAddress: () =>
      upstream ? undefined : terminalKey.withKey(address + OFFICIAL_ACCOUNT_PATH),
    async close() {
      parts.events.close()
      sockets.close()
      clock.close()
      parts.agent.close()
      parts.materials.close()
      parts.runs.close()
      await Promise.all([parts.coach.close(), parts.browsers.close()])
      await Promise.all([parts.host.end(), parts.mail.close()])
      const closed = new Promise((resolve) => server.close(resolve))
      if ('closeAllConnections' in server) server.closeAllConnections()
      await closed
      parts.store.close()
    },
  }
}

export type LocalServer = ReturnType<typeof createLocalServer>

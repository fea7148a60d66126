import type { Accounts } from './accounts/accounts'
import type { LoginCodes } from './accounts/login-codes'
import type { Clock } from './clock'
import type { Coach } from './coach/coach'
import type { EventStream } from './http/event-stream'
import type { Reports } from './interview-reports/reports'
import type { Later } from './later'
import type { LinkReader } from './link-routes/link-reader'
import type { Mail } from './mail/mail'
import type { Materials } from './materials/materials'
import type { RealModel } from './model/real-model'
import type { Partners } from './partners/partners'
import type { Recordings } from './recordings/recordings'
import type { Videos } from './recordings/videos'
import type { ServerState } from './state'
import type { Store } from './store'
import type { AgentRuns } from './task-agent/agent-runs'
import type { TaskAgent } from './task-agent/task-agent'
import type { TaskBrowsers } from './task-browsers/task-browsers'
import type { Reviews } from './task-reviews/reviews'
import type { ShareLinks } from './task-reviews/share-links'
import type { SharedAnswers } from './tasks/shared-answers'
import type { TaskLife } from './tasks/task-life'
import type { Tasks } from './tasks/tasks'
import type { Wechat } from './wechat/wechat'

/** What a resource's routes stand on. */
export interface ServerParts {
  /** What lasts. */
  store: Store
  /** What is gone when the server stops. */
  state: ServerState
  clock: Clock
  later: Later
  events: EventStream
  accounts: Accounts
  codes: LoginCodes
  wechat: Wechat
  partners: Partners
  tasks: Tasks
  life: TaskLife
  answers: SharedAnswers
  browsers: TaskBrowsers
  agent: TaskAgent
  /** What agents work on; without a program for them, tasks only tell their story. */
  runs: AgentRuns
  coach: Coach
  recordings: Recordings
  videos: Videos
  reviews: Reviews
  shareLinks: ShareLinks
  materials: Materials
  /** What links lead to. */
  links: LinkReader
  mail: Mail
  reports: Reports
  /** Answers the agents in place of the scripts. */
  realModel: RealModel | undefined
  log: (line: string) => void
  /** The server's own address, once it listens. */
  address: () => string
  /** Whether agents' browsers may open what stands there: this computer's other services are closed to them. */
  mayOpen: (url: string) => Promise<boolean>
}

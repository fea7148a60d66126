import { randomBytes } from 'node:crypto'
import type { ClientErrorReport } from '@/web/model/client-error-report'
import type { ExperimentRolloutTable } from '@/web/model/experiment'
import type { JsonObject } from '@/web/model/field-types'
import type { HallJobDetail } from '@/web/model/hall-job'
import type { MaterialWithProfiles } from '@/web/model/material'
import type { RecommendationEvent } from '@/web/model/recommendation'
import type { SiteExperienceNote } from '@/web/model/site-note'
import type { TrackingEvent } from '@/web/model/tracking-event'
import type { UserSettings } from '@/web/model/user'
import type { Clock } from './clock'

export interface Account {
  uid: number
  phone: string | null
  email: string | null
  nickName: string | null
  settings: UserSettings
  inviterUid: number | null
  createdAt: number
  wechat: { openId: string; notifications: boolean } | null
}

export interface MaterialEntry {
  id: number
  uid: number
  material: Omit<MaterialWithProfiles, 'profiles'>
  profileIds: number[]
  file: Uint8Array<ArrayBuffer>
}

export interface Session {
  uid: number
  /** When the phone or the WeChat user behind it was verified. */
  startedAt: number
}

const FIRST_UID = 60001

/** Everything the server remembers; gone when it stops. */
export function createState(clock: Clock) {
  const accounts = new Map<number, Account>()
  const sessions = new Map<string, Session>()
  const materials = new Map<number, MaterialEntry>()
  const userFacts = new Map<number, JsonObject[]>()
  let lastUid = FIRST_UID
  let lastId = 1000

  return {
    accounts,
    /** By login token. */
    sessions,
    materials,
    jobs: new Map<number, HallJobDetail>(),
    /** What agents were told beside the profile, by account. */
    userFacts,
    siteNotes: new Map<number, SiteExperienceNote>(),
    /** What pages have reported, for tests to look at. */
    received: {
      usageEvents: [] as (TrackingEvent & { id: string })[],
      clientErrors: [] as ClientErrorReport[],
      recommendationEvents: [] as RecommendationEvent[],
      /** Page recordings and traces of the desktop client. */
      desktopRecords: [] as { taskId: string; kind: string; body: unknown }[],
      /** Agents' remarks on sites and on their instructions. */
      agentReports: [] as { uid: number; kind: string; body: JsonObject }[],
      regionLatency: [] as Record<string, number | null>[],
    },
    /** Desktop clients before this version are told to update. */
    oldestClient: '0.0.0',
    experiments: {} as ExperimentRolloutTable,
    /** Job links that were forwarded to the WeChat account, by message. */
    forwardedLinks: new Map<string, string>(),
    nextId: () => ++lastId,
    addAccount(known: Partial<Account> = {}): Account {
      const account: Account = {
        uid: known.uid ?? ++lastUid,
        phone: null,
        email: null,
        nickName: null,
        settings: {},
        inviterUid: null,
        createdAt: clock.now(),
        wechat: null,
        ...known,
      }
      accounts.set(account.uid, account)
      return account
    },
    findAccount: (fits: (account: Account) => boolean) => [...accounts.values()].find(fits),
    /** Answers the token. */
    startSession(uid: number): string {
      const token = newSecret()
      sessions.set(token, { uid, startedAt: clock.now() })
      return token
    },
    /** Everything of a deleted account. */
    forget(uid: number) {
      accounts.delete(uid)
      userFacts.delete(uid)
      for (const [id, material] of materials) if (material.uid === uid) materials.delete(id)
    },
    /** Answers the tokens that no longer count. */
    endSessions(uid: number): string[] {
      const ended = [...sessions].filter(([, session]) => session.uid === uid)
      for (const [token] of ended) sessions.delete(token)
      return ended.map(([token]) => token)
    },
  }
}

export type ServerState = ReturnType<typeof createState>

/** 43 characters that nobody guesses and that are safe in an address. */
export const newSecret = () => randomBytes(32).toString('base64url')

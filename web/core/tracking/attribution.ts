import { decodeInviteCode, inviteUtm } from '@/web/model/accounts/invite-code'
import { detectAiReferral, detectSearchEngine } from './referrers'
import { readStored, writeStored } from './storage'

type Tracker = Record<string, unknown>

/** How this visitor came here. */
export interface Attribution {
  channel?: string
  tracker: Tracker
  /** ISO time. */
  capturedAt?: string
}

const KEY = 'attribution_data'
const PUNCTUATION = /[\s?!.,;:'"()[\]？！。，、；：‘’“”（）【】《》…]+$/u

const isRecord = (value: unknown): value is Tracker =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Partner codes get copied with a sentence around them; all their forms are one channel. */
export function normalizePartnerChannel(value: unknown): string | undefined {
  if (typeof value !== 'string') return undefined
  const channel = value.trim().replace(PUNCTUATION, '')
  const code = /^pt_?([a-z0-9]{6})/.exec(channel)?.[1]
  if (code) return `pt_${code}`
  return channel === 'pt_' ? undefined : channel || undefined
}

export interface Visit {
  path: string
  query: string
  referrer: string
}

/** Members whose value the address does not carry are left out. */
function pick(search: URLSearchParams, members: Record<string, string>): Tracker {
  const found = Object.entries(members).map(([name, key]) => [name, search.get(key)] as const)
  return Object.fromEntries(found.filter(([, value]) => value))
}

function readCampaigns(search: URLSearchParams): Tracker {
  const baidu = {
    ...pick(search, { vid: 'bd_vid', ck: 'bd_ck', source: 'hmsr', agent: 'agent' }),
    ...pick(search, { agent: 'hmsr', platform: 'hmpl', creative: 'hmcu' }),
    ...pick(search, { keyword: 'hmkw', contentId: 'hmci' }),
  }
  const xiaohongshu = {
    ...pick(search, { shareId: 'xhs_share_id', userId: 'xhs_user_id' }),
    ...pick(search, { shareId: 'xhsshare' }),
  }
  const douyin = pick(search, { shareId: 'dy_share_id' })
  const bilibili = pick(search, { trackId: 'track_id' })
  const names = ['source', 'medium', 'campaign', 'term', 'content']
  const utm = pick(search, Object.fromEntries(names.map((name) => [name, `utm_${name}`])))
  return {
    ...('vid' in baidu && { baidu }),
    ...('shareId' in xiaohongshu && { xiaohongshu }),
    ...('shareId' in douyin && { douyin }),
    ...('trackId' in bilibili && { bilibili }),
    ...('source' in utm && { utm }),
    ...readGivenTracker(search.get('tracker')),
  }
}

function readGivenTracker(text: string | null): Tracker {
  try {
    const given: unknown = JSON.parse(text ?? 'null')
    return isRecord(given) ? given : {}
  } catch {
    return {}
  }
}

/** An invitation takes the place of the campaign the link was shared in, which is kept beside it. */
function applyInvitation(tracker: Tracker, path: string): boolean {
  const code = /^\/i\/([^/]+)\/?$/.exec(path)?.[1]
  const inviter = code && decodeInviteCode(code)
  if (!inviter) return false
  const { utm } = tracker
  if (isRecord(utm) && utm['source'] !== 'invite') tracker['originalUtm'] = utm
  tracker['utm'] = inviteUtm(inviter)
  return true
}

/** What the address itself says; null when it says nothing. */
function readAddress({ path, query, referrer }: Visit): Attribution | null {
  const search = new URLSearchParams(query)
  const tracker = readCampaigns(search)
  const isInvited = applyInvitation(tracker, path)
  const source = search.get('utm_source')
  const named = isInvited ? 'invite' : normalizePartnerChannel(search.get('channel'))
  let channel = named ?? normalizePartnerChannel(source)

  const ai = source ? detectAiReferral(referrer, source) : null
  if (ai) {
    tracker['ai'] = ai
    channel = named ?? `ai_${ai.platform}`
  }
  channel ??= normalizePartnerChannel(Object.keys(tracker)[0])
  return channel || Object.keys(tracker).length > 0 ? { channel, tracker } : null
}

/** Without a word in the address, the page that led here counts. */
function readReferrer(referrer: string): Attribution | null {
  const ai = detectAiReferral(referrer, null)
  if (ai) return { channel: `ai_${ai.platform}`, tracker: { ai } }
  const engine = detectSearchEngine(referrer)
  if (!engine) return null
  const search = { engine, referrer: referrer.slice(0, 300) }
  return { channel: `seo_${engine}`, tracker: { search } }
}

/** The last address that says something wins; a bare referrer counts only at the first visit. */
export function captureAttribution(visit: Visit): Attribution | null {
  const stored = getStoredAttribution()
  const found = readAddress(visit) ?? (stored ? null : readReferrer(visit.referrer))
  if (!found) return stored
  const captured = { ...found, capturedAt: new Date().toISOString() }
  writeStored(KEY, captured)
  return captured
}

export function getStoredAttribution(): Attribution | null {
  const stored = readStored(KEY)
  if (!isRecord(stored)) return null
  const { channel: named, tracker, capturedAt } = stored
  const channel = normalizePartnerChannel(named)
  const attribution = {
    ...stored,
    channel,
    tracker: isRecord(tracker) ? tracker : {},
    capturedAt: typeof capturedAt === 'string' ? capturedAt : undefined,
  }
  if (channel !== named) writeStored(KEY, attribution)
  return attribution
}

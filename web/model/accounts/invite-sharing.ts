import { z } from 'zod'
import { CountInt } from '@/web/model/field-types'
import { encodeInviteCode } from './invite-code'

export const InviteSummary = z.object({
  inviteUrl: z.string().describe('专属短邀请链接'),
  inviteCode: z.string().describe('可手动填写的邀请码'),
  invitedCount: CountInt.describe('通过链接注册的好友数'),
})
export type InviteSummary = z.infer<typeof InviteSummary>

const InvitedTracker = z.object({
  utm: z.object({ source: z.literal('invite'), content: z.string().regex(/^\d{1,12}$/) }),
})

export function inviterUidFromUtm(tracker: unknown): number | null {
  const invited = InvitedTracker.safeParse(tracker)
  return invited.success ? Number(invited.data.utm.content) : null
}

const StoredAttribution = z.object({ tracker: z.unknown() })

/** The invite code that applies to a visitor, unchecked when the path names it; '' without one. */
export function inviteCodeFromLocation(path: string, query: string, attribution: unknown): string {
  const named = /^\/i\/([^/]+)\/?$/.exec(path)?.[1]
  if (named) return named.toUpperCase()

  const search = new URLSearchParams(query)
  const utm = { source: search.get('utm_source'), content: search.get('utm_content') }
  const stored = StoredAttribution.safeParse(attribution).data?.tracker
  const uid = inviterUidFromUtm({ utm }) ?? inviterUidFromUtm(stored)
  // Anyone can write "utm_content=0" into an address, and no user has that id.
  return uid ? encodeInviteCode(uid) : ''
}

const readIntent = (search: URLSearchParams) => (search.get('intent') ?? '').trim().slice(0, 60)

/** What the visitor was about to do, as a login address or the page it returns to says. */
export function loginIntentFromQuery(query: string): string {
  const search = new URLSearchParams(query)
  const redirect = (search.get('redirect') ?? '').trim()
  const redirectQuery = /^\/[^?]*\?([^#]*)/.exec(redirect)?.[1] ?? ''
  return readIntent(search) || readIntent(new URLSearchParams(redirectQuery))
}

import { z } from 'zod'
import { encodeInviteCode } from './invite-code'

/** The attribution that marks a visitor as invited by this user. */
export function inviteUtm(uid: number) {
  return {
    source: 'invite',
    medium: 'referral',
    campaign: 'invite_friends',
    content: String(uid),
  }
}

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

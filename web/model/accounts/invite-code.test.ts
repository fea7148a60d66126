import { expect, test } from 'vitest'
import { decodeInviteCode, encodeInviteCode, inviteUtm } from './invite-code'
import { inviteCodeFromLocation, loginIntentFromQuery } from './invite-sharing'

test.each([
  [1, 'VD1-01'],
  [97, 'VD2P-00'],
  [58_021, 'VD18RP-15'],
  [999_999_999_999, 'VDCRE66I9R-49'],
])('user %i invites with %s', (uid, code) => {
  expect(encodeInviteCode(uid)).toBe(code)
  expect(decodeInviteCode(` ${code.toLowerCase()} `)).toBe(uid)
})

test.each([0, 1.5, 1_000_000_000_000])('%d is no user id', (uid) => {
  expect(() => encodeInviteCode(uid)).toThrow('Invalid inviter uid')
})

test.each(['VD18RP-16', 'VD018RP-15', 'VD0-00', 'VD18RP15', 'VDCRE66I9R0-49', ''])(
  '%j is no invite code',
  (code) => {
    expect(decodeInviteCode(code)).toBeNull()
  },
)

const invitedBefore = { tracker: { utm: inviteUtm(1) } }

test.each([
  ['/i/abc', '', invitedBefore, 'ABC'],
  ['/i/vd18rp-15/', '', null, 'VD18RP-15'],
  ['/auth', '?utm_source=invite&utm_content=58021', invitedBefore, 'VD18RP-15'],
  ['/auth', '?utm_source=Invite&utm_content=58021', invitedBefore, 'VD1-01'],
  ['/auth', '?utm_source=invite&utm_content=1234567890123', invitedBefore, 'VD1-01'],
  ['/auth', '?utm_source=invite&utm_content=0', null, ''],
  ['/auth', '', { tracker: { utm: 'invite' } }, ''],
  ['/auth', '', null, ''],
])('%s%s after %j invites with %j', (path, query, attribution, code) => {
  expect(inviteCodeFromLocation(path, query, attribution)).toBe(code)
})

const redirect = (to: string) => `?redirect=${encodeURIComponent(to)}`

test.each([
  ['?intent=%20投递%20', '投递'],
  [`?intent=${'x'.repeat(80)}`, 'x'.repeat(60)],
  [redirect('/dashboard/apply-job/12?from=seo&intent=X#top'), 'X'],
  [redirect('https://evil.example/?intent=X'), ''],
  [redirect('/dashboard/jobs'), ''],
])('%s says %j', (query, intent) => {
  expect(loginIntentFromQuery(query)).toBe(intent)
})

import { z } from 'zod'
import { AccountDeletion, NicknameEdit } from '@/web/model/account'
import { encodeInviteCode, InviteSummary } from '@/web/model/invite-code'
import { NotificationSettingsEdit, UserActivityPing } from '@/web/model/notification-settings'
import { UserInfo, UserSettings } from '@/web/model/user'
import { answer, done, readBody, Refusal } from './http/envelope'
import { signedIn, type OldResource, type ServerParts } from './parts'
import { describeProfiles } from './profiles/rules'
import type { Account } from './state'

const describeUser = (parts: ServerParts, account: Account): z.input<typeof UserInfo> => ({
  uid: account.uid,
  phone: account.phone,
  email: account.email,
  nickName: account.nickName,
  avatar: null,
  isOnline: true,
  referrerUid: account.inviterUid,
  settings: account.settings,
  profiles: describeProfiles(parts, account.uid),
  createdAt: account.createdAt,
  updatedAt: account.createdAt,
})

export const accountRoutes: OldResource = (api, parts) => {
  const { state, events } = parts

  api.get('/user/info', (c) => {
    const user = describeUser(parts, signedIn(c, parts))
    return answer(c, z.object({ user: UserInfo }), { user })
  })
  api.patch('/user/settings', async (c) => {
    const account = signedIn(c, parts)
    account.settings = { ...account.settings, ...(await readBody(c, NotificationSettingsEdit)) }
    return answer(c, UserSettings, account.settings)
  })
  api.patch('/user/nickname', async (c) => {
    const account = signedIn(c, parts)
    const { nickName } = await readBody(c, NicknameEdit)
    account.nickName = nickName
    return answer(c, NicknameEdit, { nickName })
  })
  api.post('/user/notification-presence', async (c) => {
    signedIn(c, parts)
    await readBody(c, UserActivityPing)
    return done(c)
  })
  api.get('/user/invite', (c) => {
    const { uid } = signedIn(c, parts)
    const inviteCode = encodeInviteCode(uid)
    const friends = [...state.accounts.values()].filter(({ inviterUid }) => inviterUid === uid)
    return answer(c, InviteSummary, {
      inviteCode,
      inviteUrl: `${new URL(c.req.url).origin}/i/${inviteCode.toLowerCase()}`,
      invitedCount: friends.length,
    })
  })
  api.delete('/user/account', async (c) => {
    const account = signedIn(c, parts)
    const { phone } = await readBody(c, AccountDeletion)
    if (account.phone && account.phone !== phone) throw new Refusal(400, '手机号与当前账户不一致')
    for (const token of state.endSessions(account.uid)) events.endFor(token)
    state.forget(account.uid)
    parts.store.forget(account.uid)
    parts.tasks.forget(account.uid)
    return done(c)
  })
}

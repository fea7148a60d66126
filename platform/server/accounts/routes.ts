import { Refusal } from '@/platform/server/http/envelope'
import { EVENTS } from '@/platform/server/http/logins'
import { resource } from '@/platform/server/http/resource'
import { startOnboarding } from '@/platform/server/onboarding/rules'
import { noteRegistration } from '@/platform/server/partners/promotion'
import { canReadPictures } from '@/platform/server/resumes/pictures'
import { createSiteLogins } from '@/platform/server/site-logins/site-logins'
import { decodeInviteCode, encodeInviteCode } from '@/web/model/accounts/invite-code'
import { userCalls } from '@/web/model/calls/accounts'
import { legacyAccountCalls } from '@/web/model/calls/legacy-accounts'
import { loginCalls } from '@/web/model/calls/login'
import { sessionCalls } from '@/web/model/calls/sessions'

export const userRoutes = resource(userCalls, ({ store, accounts, codes, events, mail, life }) => {
  const own = (uid: number) => store.accounts.own(uid, uid)

  function remove(uid: number) {
    // Their agents and browsers stop with them.
    for (const task of store.tasks.of(uid)) life.close(task)
    accounts.remove(uid)
    events.endFor(uid)
  }

  return {
    info({ uid }) {
      const { phone, email, nickName, settings, inviterUid, ownerUid, createdAt } = own(uid)
      const user = {
        uid,
        legacyAccountOwnerUid: ownerUid ?? undefined,
        phone,
        email,
        nickName,
        avatar: null,
        isOnline: true,
        referrerUid: inviterUid,
        settings: { keepSiteLogins: true, ...settings },
        simulatesMail: !mail.sendsForReal,
        readsPictures: canReadPictures(),
        heedsWords: true,
        createdAt,
        updatedAt: createdAt,
      }
      return { user }
    },
    saveSettings({ uid, body }) {
      const account = own(uid)
      store.accounts.change(account, { settings: { ...account.settings, ...body } })
      if (body.keepSiteLogins === false) createSiteLogins(store).clear(uid)
    },
    rename({ uid, body }) {
      store.accounts.change(own(uid), body)
      return body
    },
    reportPresence() {},
    invite({ uid, request }) {
      const inviteCode = encodeInviteCode(uid)
      return {
        inviteCode,
        inviteUrl: `${new URL(request.url).origin}/i/${inviteCode.toLowerCase()}`,
        invitedCount: store.accounts.all().filter(({ inviterUid }) => inviterUid === uid).length,
      }
    },
    deleteAccount({ uid, body: { phone } }) {
      const account = own(uid)
      if (account.phone !== (phone ?? null)) throw new Refusal(400, '手机号与当前账户不一致')
      // Without the account that leads to them nobody could ever delete the older ones.
      const { ownerUid, members } = accounts.family(account)
      for (const one of ownerUid === uid ? members : [account]) remove(one.uid)
    },
    sendBindingCode: ({ body: { phone } }) => void codes.send(phone, 'binding'),
    bindPhone({ uid, body: { phone, code } }) {
      const owner = accounts.findBy((account) => account.phone === phone)
      codes.use(phone, 'binding', code)
      if (owner && owner.uid !== uid) throw new Refusal(409, '该手机号已绑定其他账号')
      store.accounts.change(own(uid), { phone })
    },
  }
})

export const legacyAccountRoutes = resource(legacyAccountCalls, ({ store, accounts }) => {
  const familyOf = (uid: number) => accounts.family(store.accounts.own(uid, uid))

  return {
    list({ uid }) {
      const { ownerUid, members } = familyOf(uid)
      const describe = (one: number) => ({
        uid: one,
        profiles: store.profiles.of(one).length,
        tasks: store.tasks.of(one).length,
      })
      return { ownerUid, accounts: members.map((member) => describe(member.uid)) }
    },
    open({ uid, body }) {
      const wanted = familyOf(uid).members.find((member) => member.uid === body.uid)
      if (!wanted) throw new Refusal(404, '历史账号不存在或已注销')
      return { token: accounts.signIn(wanted.uid) }
    },
  }
})

export const sessionRoutes = resource(sessionCalls, ({ accounts, events }) => ({
  end({ session }) {
    accounts.endSession(session)
    events.endFor(session.uid, session.id)
  },
  eventTicket: ({ session }) => ({ ticket: accounts.ticketFor(EVENTS, session) }),
}))

export const loginRoutes = resource(loginCalls, (parts) => {
  const { store, clock, accounts, codes, wechat } = parts

  /** An invitation counts only for the friend's very first login. */
  function readInviter(code: string | undefined): number | null {
    if (!code) return null
    const uid = decodeInviteCode(code)
    if (uid === null || !store.accounts.find(uid)) {
      throw new Refusal(400, '邀请码不存在，请检查或清空后继续')
    }
    return uid
  }

  return {
    sendCode({ body: { sub, registrationContext } }) {
      if (registrationContext?.kind === 'wechat') wechat.byProof(registrationContext.proof)
      codes.send(sub, 'login')
    },
    signIn({ body: { sub, subType, code, inviteCode, channel } }) {
      const known = accounts.findBy((account) => account[subType] === sub)
      const inviterUid = known ? null : readInviter(inviteCode)
      codes.use(sub, 'login', code)
      const onboarding = startOnboarding(new Date(clock.now()).toISOString())
      const { uid } =
        known ?? accounts.add({ [subType]: sub, inviterUid, settings: { onboarding } })
      if (!known) noteRegistration(parts, channel)
      return { token: accounts.signIn(uid), isNewUser: !known }
    },
  }
})

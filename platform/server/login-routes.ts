import { z } from 'zod'
import { decodeInviteCode } from '@/web/model/invite-code'
import {
  LoginRequest,
  LoginResult,
  PhoneForm,
  PhoneLoginForm,
  SendCodeRequest,
} from '@/web/model/login'
import { answer, done, readBody, Refusal } from './http/envelope'
import { startOnboarding } from './onboarding-rules'
import { signedIn, type OldResource, type ServerParts } from './parts'
import type { Account } from './state'

/** An invitation counts only for the friend's very first login. */
function readInviter(state: ServerParts['state'], code: string | undefined): number | null {
  if (!code) return null
  const uid = decodeInviteCode(code)
  if (uid === null || !state.accounts.has(uid)) {
    throw new Refusal(400, '邀请码不存在，请检查或清空后继续')
  }
  return uid
}

const ownedBy = (sub: string, subType: 'phone' | 'email') => (account: Account) =>
  account[subType] === sub

export const loginRoutes: OldResource = (api, { state, clock, codes, wechat }) => {
  api.post('/auth/sendCode', async (c) => {
    const { sub, registrationContext } = await readBody(c, SendCodeRequest)
    if (registrationContext?.kind === 'wechat') wechat.byProof(registrationContext.proof)
    codes.send(sub, 'login')
    return done(c)
  })

  api.post('/auth/session', async (c) => {
    const { sub, subType, code, inviteCode } = await readBody(c, LoginRequest)
    const known = state.findAccount(ownedBy(sub, subType))
    const inviterUid = known ? null : readInviter(state, inviteCode)
    codes.use(sub, 'login', code)
    const now = new Date(clock.now()).toISOString()
    const account =
      known ??
      state.addAccount({
        [subType]: sub,
        inviterUid,
        settings: { onboarding: startOnboarding(now) },
      })
    const token = state.startSession(account.uid)
    return answer(c, LoginResult, { token, isNewUser: !known })
  })

  api.post('/auth/phone-binding/code', async (c) => {
    signedIn(c, { state })
    const { phone } = await readBody(c, PhoneForm)
    codes.send(phone, 'binding')
    return done(c)
  })

  api.post('/auth/phone-binding', async (c) => {
    const account = signedIn(c, { state })
    const { phone, code } = await readBody(c, PhoneLoginForm)
    const owner = state.findAccount(ownedBy(phone, 'phone'))
    codes.use(phone, 'binding', code)
    if (owner && owner !== account) throw new Refusal(409, '该手机号已绑定其他账号')
    account.phone = phone
    return answer(c, z.null(), null)
  })
}

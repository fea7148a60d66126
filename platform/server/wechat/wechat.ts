import { timingSafeEqual } from 'node:crypto'
import { newSecret, type Accounts } from '@/platform/server/accounts/accounts'
import type { Account, Session } from '@/platform/server/accounts/kinds'
import type { Clock } from '@/platform/server/clock'
import { Refusal } from '@/platform/server/http/envelope'
import type { Store } from '@/platform/server/store'
import type { WechatLoginStatus, WechatStatusReply } from '@/web/model/accounts/wechat'

const MINUTE = 60_000
const UNTIL_SCANNED = 5 * MINUTE
const AFTER_SCAN = 10 * MINUTE

export interface WechatChallenge {
  id: string
  pollSecret: string
  /** Goes with the confirmation link or the authorisation page. */
  nonce: string
  proof: string
  status: WechatLoginStatus
  createdAt: number
  expiresAt: number
  /** Where the page that opened it lives. */
  pageOrigin: string
  /** The account that waits to be bound, for a binding code. */
  bindingUid: number | null
  openId: string | null
  /** The page that shows the code goes on by itself, without a word from the phone. */
  holderContinues: boolean
}

function isSameSecret(one: string, other: string) {
  const [a, b] = [Buffer.from(one), Buffer.from(other)]
  return a.length === b.length && timingSafeEqual(a, b)
}

const lapsed = () => new Refusal(410, '微信验证已失效，请重新扫码')

/** Plays WeChat's side and the server's: who scanned which code, and what that proves. */
export function createWechat(store: Store, accounts: Accounts, clock: Clock) {
  const challenges = new Map<string, WechatChallenge>()
  const oauthCodes = new Map<string, string>()

  const accountOf = (openId: string | null) =>
    openId ? accounts.findBy((account) => account.wechat?.openId === openId) : undefined

  function refreshed(challenge: WechatChallenge): WechatChallenge {
    const ended = challenge.status === 'CONSUMED' || challenge.status === 'EXPIRED'
    if (!ended && challenge.expiresAt <= clock.now()) challenge.status = 'EXPIRED'
    return challenge
  }

  function byId(id: string): WechatChallenge {
    const challenge = challenges.get(id)
    if (!challenge) throw lapsed()
    return refreshed(challenge)
  }

  function require(challenge: WechatChallenge, status: WechatLoginStatus) {
    if (challenge.status !== status) throw lapsed()
    return challenge
  }

  /** WeChat names the user behind a challenge. */
  function identify(challenge: WechatChallenge, openId: string, holderContinues = false) {
    require(challenge, 'WAITING')
    challenge.status = 'SCANNED'
    challenge.openId = openId
    challenge.holderContinues = holderContinues
    challenge.expiresAt = clock.now() + AFTER_SCAN
  }

  function bind(challenge: WechatChallenge, account: Account) {
    const { openId } = challenge
    const holder = accountOf(openId)
    if (!openId || (holder && holder.uid !== account.uid))
      throw new Refusal(409, '该微信已绑定其他账号')
    if (account.wechat && account.wechat.openId !== openId) {
      throw new Refusal(409, '该账号已绑定其他微信，请先在设置中解绑')
    }
    store.accounts.change(account, { wechat: { openId, notifications: true } })
  }

  return {
    accountOf,
    byId,
    identify,

    open(pageOrigin: string, bindingUid: number | null = null): WechatChallenge {
      const challenge: WechatChallenge = {
        id: newSecret(),
        pollSecret: newSecret(),
        nonce: newSecret(),
        proof: newSecret(),
        status: 'WAITING',
        createdAt: clock.now(),
        expiresAt: clock.now() + UNTIL_SCANNED,
        pageOrigin,
        bindingUid,
        openId: null,
        holderContinues: false,
      }
      challenges.set(challenge.id, challenge)
      return challenge
    },

    /** Only the page that opened a challenge knows its secret. */
    heldBy({ id, pollSecret }: { id: string; pollSecret: string }): WechatChallenge {
      const challenge = byId(id)
      if (!isSameSecret(challenge.pollSecret, pollSecret)) throw lapsed()
      return challenge
    },

    byProof(proof: string): WechatChallenge {
      const found = [...challenges.values()].find((one) => isSameSecret(one.proof, proof))
      if (!found) throw lapsed()
      return require(refreshed(found), 'SCANNED')
    },

    statusFor(challenge: WechatChallenge): WechatStatusReply {
      const { status, proof, openId, holderContinues } = challenge
      const expiresAt = new Date(challenge.expiresAt).toISOString()
      if (status !== 'SCANNED' || !holderContinues) return { status, expiresAt }
      return { status, expiresAt, proof, requiresPhone: !accountOf(openId) }
    },

    /** The WeChat user agrees: to sign in, or to be bound to the account that asked. */
    confirm(challenge: WechatChallenge) {
      require(challenge, 'SCANNED')
      const asking =
        challenge.bindingUid === null ? null : store.accounts.find(challenge.bindingUid)
      if (asking) bind(challenge, asking)
      else if (!accountOf(challenge.openId)) throw new Refusal(409, '请先验证手机号')
      challenge.status = 'CONFIRMED'
    },

    /** Binds to an account whose phone was verified for this very scan. */
    bindVerified(challenge: WechatChallenge, account: Account, session: Session) {
      require(challenge, 'SCANNED')
      if (session.startedAt < challenge.createdAt) {
        throw new Refusal(409, '请重新获取并验证手机验证码')
      }
      bind(challenge, account)
      challenge.status = 'CONFIRMED'
    },

    cancel(challenge: WechatChallenge) {
      challenge.status = 'EXPIRED'
    },

    /** Hands out the session of a confirmed login, once. */
    consume(challenge: WechatChallenge): string {
      require(challenge, 'CONFIRMED')
      const account = accountOf(challenge.openId)
      if (!account || challenge.bindingUid !== null) throw lapsed()
      challenge.status = 'CONSUMED'
      return accounts.signIn(account.uid)
    },

    /** What WeChat's authorisation page gives the user to bring back. */
    authorise(openId: string): string {
      const code = newSecret()
      oauthCodes.set(code, openId)
      return code
    },

    redeem(code: string): string {
      const openId = oauthCodes.get(code)
      if (!openId) throw new Refusal(400, '微信授权已失效，请重新扫码')
      oauthCodes.delete(code)
      return openId
    },

    /** WeChat users who have an account here, for the simulated phone. */
    knownUsers: () => store.accounts.all().filter((account) => account.wechat),
    newUser: () => `wx-${newSecret().slice(0, 16)}`,
  }
}

export type Wechat = ReturnType<typeof createWechat>

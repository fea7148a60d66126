import { randomInt } from 'node:crypto'
import type { Clock } from '@/platform/server/clock'
import { Refusal } from '@/platform/server/http/envelope'

const SECOND = 1000
const MINUTE = 60 * SECOND
const HOUR = 60 * MINUTE
const LIFETIME = 10 * MINUTE
const PAUSE = 60 * SECOND
const CODES_AN_HOUR = 10
const TRIES = 5

export type CodePurpose = 'login' | 'binding' | 'partner'

interface SentCode {
  code: string
  purpose: CodePurpose
  sentAt: number
  wrongTries: number
}

/** Plays the SMS service: a code is printed instead of sent, and is the only one that counts. */
export function createLoginCodes(clock: Clock, log: (line: string) => void) {
  const current = new Map<string, SentCode>()
  const sendTimes = new Map<string, number[]>()

  function waitBefore(receiver: string, times: number[]): number {
    const unused = current.get(receiver)
    const pause = unused ? unused.sentAt + PAUSE - clock.passed() : 0
    const [oldest] = times
    const quota = oldest !== undefined && times.length >= CODES_AN_HOUR ? oldest + HOUR : 0
    return Math.max(pause, quota - clock.passed())
  }

  return {
    /** Answers how many seconds have to pass before the next one. */
    send(receiver: string, purpose: CodePurpose): number {
      const times = (sendTimes.get(receiver) ?? []).filter((time) => time > clock.passed() - HOUR)
      const wait = waitBefore(receiver, times)
      if (wait > 0) {
        const retryAfter = Math.ceil(wait / SECOND)
        throw new Refusal(429, `获取验证码太频繁，请 ${retryAfter} 秒后再试`, {
          more: { retryAfter },
        })
      }
      const code = String(randomInt(10_000)).padStart(4, '0')
      current.set(receiver, { code, purpose, sentAt: clock.passed(), wrongTries: 0 })
      sendTimes.set(receiver, [...times, clock.passed()])
      log(`【岚舟求职】验证码 ${code}，10 分钟内有效（发给 ${receiver}）`)
      return PAUSE / SECOND
    },

    /** Refuses a wrong code; a right one is used up. */
    use(receiver: string, purpose: CodePurpose, typed: string) {
      const sent = current.get(receiver)
      if (sent?.purpose !== purpose || sent.sentAt + LIFETIME <= clock.passed()) {
        throw new Refusal(400, '验证码已失效，请重新获取')
      }
      if (sent.wrongTries >= TRIES) throw new Refusal(400, '验证码错误次数过多，请重新获取')
      if (sent.code !== typed) {
        sent.wrongTries++
        throw new Refusal(400, '验证码不正确，请重新输入')
      }
      current.delete(receiver)
    },

    latest: (receiver: string) => current.get(receiver)?.code,
  }
}

export type LoginCodes = ReturnType<typeof createLoginCodes>

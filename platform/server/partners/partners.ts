import { createHash, randomBytes, randomInt } from 'node:crypto'
import { newSecret } from '@/platform/server/accounts/accounts'
import { Refusal } from '@/platform/server/http/envelope'
import type { ServerParts } from '@/platform/server/parts'
import { EVERYBODY } from '@/platform/server/store/records'
import type { Partner } from './kinds'
import { channelOf } from './promotion'

const SECOND = 1000
const SESSION_LASTS = 7 * 24 * 3600 * SECOND
const LETTERS = 'abcdefghijklmnopqrstuvwxyz0123456789'

const hashOf = (secret: string) => createHash('sha256').update(secret).digest('base64url')
const newCode = () => Array.from({ length: 6 }, () => LETTERS[randomInt(LETTERS.length)]).join('')

type Parts = Pick<ServerParts, 'store' | 'clock' | 'address'>
type NewPartner = Pick<Partner, 'name' | 'loginPhone'> &
  Partial<Pick<Partner, 'canInvite' | 'parentId' | 'unitPriceCents' | 'monthlyBonusCents'>>

/** Who brings new users by a link of their own, and how they get at their figures. */
export function createPartners({ store, clock, address }: Parts) {
  const { partners, partnerSessions } = store

  return {
    add(known: NewPartner): Partner {
      const key = randomBytes(32).toString('hex')
      const sealed = { sealedKey: store.seal.close(key), keyHash: hashOf(key) }
      return partners.put({ uid: EVERYBODY, code: newCode(), ...sealed, ...known })
    },
    linksOf: (partner: Partner) => ({
      link: `${address()}/?channel=${channelOf(partner)}`,
      statsLink: `${address()}/partner#${store.seal.open(partner.sealedKey) ?? ''}`,
    }),
    membersOf: ({ id }: Partner) => partners.all().filter(({ parentId }) => parentId === id),

    /** The partner whose link and bound phone these are. */
    byKey(key: string, phone: string): Partner {
      const hash = hashOf(key)
      const partner = partners.all().find(({ keyHash }) => keyHash === hash)
      if (!partner) throw new Refusal(403, '查看链接无效或已失效，请联系合作负责人')
      if (!partner.enabled) throw new Refusal(403, '数据页已停用，请联系合作负责人')
      if (partner.loginPhone !== phone) throw new Refusal(403, '手机号与绑定的号码不一致')
      return partner
    },
    signIn({ id: partnerId, uid }: Partner) {
      const token = newSecret()
      const expiresAt = clock.now() + SESSION_LASTS
      partnerSessions.put({ id: hashOf(token), uid, partnerId, expiresAt })
      return { token, expiresIn: SESSION_LASTS / SECOND }
    },
    bySession(token: string): Partner {
      const session = partnerSessions.find(hashOf(token))
      const partner = session && partners.find(session.partnerId)
      if (!partner?.enabled || session!.expiresAt <= clock.now()) {
        throw new Refusal(401, '登录已过期，请重新验证手机号')
      }
      return partner
    },
    setEnabled(partner: Partner, enabled: boolean): Partner {
      // Whoever is let in again proves their phone anew.
      for (const session of partnerSessions.under(partner.id)) partnerSessions.drop(session)
      return partners.change(partner, { enabled })
    },
  }
}

export type Partners = ReturnType<typeof createPartners>

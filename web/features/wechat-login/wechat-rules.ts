import { settings } from '@/web/core/settings'
import type {
  WechatConfig,
  WechatLoginChallenge,
  WechatLoginStatus,
} from '@/web/model/accounts/wechat'

/** A code that nobody scans is replaced twice; after that somebody has to ask for the next one. */
export const canAutoRefreshQr = (hidden: boolean, refreshesInRow: number): boolean =>
  !hidden && refreshesInRow < 2

export const shouldRefreshOnReturn = (expired: boolean, busy: boolean): boolean => expired && !busy

/** Nothing can come of this challenge any more. */
export const isOver = (status: WechatLoginStatus): boolean =>
  status === 'EXPIRED' || status === 'CONSUMED'

const simulatorOrigin = () => settings.wechatSimulatorOrigin || location.origin

/** The simulated phone's page for this challenge, as long as it surely lies on this machine. */
export function simulatorLink({ id, qrUrl }: WechatLoginChallenge): string | null {
  const { hostname, origin } = new URL(qrUrl)
  const isHere = hostname === '127.0.0.1' && qrUrl === `${origin}/__local/qr/${id}`
  return isHere ? `${origin}/__local/scan/${encodeURIComponent(id)}` : null
}

export interface ConfirmLink {
  id: string
  nonce: string
}

const NONCE = /^[\w-]{43}$/

export const isConfirmLink = ({ id, nonce }: Partial<ConfirmLink>): boolean =>
  NONCE.test(id ?? '') && NONCE.test(nonce ?? '')

/** WeChat's page that names the user; it brings them back to the confirm page with a code. */
export function authorisationUrl(
  { appId, webOrigin, simulation }: WechatConfig,
  { id, nonce }: ConfirmLink,
): string {
  const host = simulation ? simulatorOrigin() : settings.wechatOrigin
  const query = new URLSearchParams({
    appid: appId,
    redirect_uri: `${webOrigin}/wechat/confirm?id=${id}&nonce=${nonce}`,
    response_type: 'code',
    scope: 'snsapi_base',
    state: nonce,
  })
  return `${host}/connect/oauth2/authorize?${query}#wechat_redirect`
}

import { isRecord } from '@/web/model/profile-form'
import { mayMend, timesTried, type Work } from './application-work'
import { call } from './chat-request'

/** Names of one certificate differ in these. */
const FORMAL =
  /[（(].*?[）)]|全国|国家|中国|等级|水平|考试|测试|专业技术|职称|(从业|执业|职业)?资格|证书?|合格|师$|[^\p{L}\p{N}]/gu
const stemOf = (name: string) => name.normalize('NFKC').replaceAll(FORMAL, '').toLowerCase()

/** Many forms have a box for each certificate that they know: those that the profile names are ticked. */
export function tickCertificates(work: Work) {
  const { turn, page, profile, approved } = work
  const heading = page.text.search(/^- .{0,12}证书/m)
  if (heading < 0 || !mayMend(work)) return undefined
  const { certificates } = profile as { certificates?: unknown }
  const held = (Array.isArray(certificates) ? certificates : [])
    .filter(isRecord)
    .map(({ certificate_name: name }) => (typeof name === 'string' ? stemOf(name) : ''))
    .filter(Boolean)
  const below = page.text.slice(heading)
  const due = page.controls.filter(
    (one) =>
      one.role === 'checkbox' &&
      !one.checked &&
      below.includes(`\n[${one.ref}] `) &&
      held.includes(stemOf(one.name)) &&
      (!approved?.isLost || approved.names(one.name)) &&
      timesTried(turn.steps, one) === 0,
  )
  return (
    due.length > 0 &&
    call('act', { actions: due.map(({ ref }) => ({ type: 'fill', ref, value: '是' })) })
  )
}

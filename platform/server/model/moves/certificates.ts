import { call } from '@/platform/server/model/chat-request'
import { certificateStem, heldCertificates } from '@/platform/server/profiles/held-certificates'
import { mayMend, timesTried, type Work } from './work'

/** Many forms have a box for each certificate that they know: those that the profile names are ticked. */
export function tickCertificates(work: Work) {
  const { turn, page, profile, approved } = work
  const heading = page.text.search(/^- .{0,12}证书/m)
  if (heading < 0 || !mayMend(work)) return undefined
  const held = heldCertificates(profile)
  const below = page.text.slice(heading)
  const due = page.controls.filter(
    (one) =>
      one.role === 'checkbox' &&
      !one.checked &&
      below.includes(`\n[${one.ref}] `) &&
      held.includes(certificateStem(one.name)) &&
      (!approved?.isLost || approved.names(one.name)) &&
      timesTried(turn.steps, one) === 0,
  )
  return (
    due.length > 0 &&
    call('act', { actions: due.map(({ ref }) => ({ type: 'fill', ref, value: '是' })) })
  )
}

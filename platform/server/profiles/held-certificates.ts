import { valueAt } from './facts'
import { captionOf } from './form-captions'

/** Names of one certificate differ in these. */
const FORMAL =
  /[（(].*?[）)]|全国|国家|中国|等级|水平|考试|测试|专业技术|职称|(从业|执业|职业)?资格|证书?|合格|师$|[^\p{L}\p{N}]/gu

/** What tells a certificate from others, however it is written. */
export const certificateStem = (name: string): string =>
  /驾(照|驶)/.test(name) ? '驾驶' : name.normalize('NFKC').replaceAll(FORMAL, '').toLowerCase()

/** Résumés often list them among other skills. */
export function heldCertificates(profile: object): string[] {
  const { certificates } = profile as { certificates?: unknown[] }
  const listed = (certificates ?? []).map((_, at) =>
    valueAt(profile, 'certificates.certificate_name', at),
  )
  const told = ['skills.other_skills', 'skills.languages'].map((place) => valueAt(profile, place))
  return [...listed, ...told.flatMap((text) => text.split(/[、，,；;\n]/))]
    .map(certificateStem)
    .filter(Boolean)
}

/** 是否有驾照 */
export const licenceIn = (profile: object, name: string): string =>
  /^(是否|有无|有没有)?(持有|有)?(驾照|驾驶证)$/.test(captionOf(name)) &&
  heldCertificates(profile).includes('驾驶')
    ? '是'
    : ''

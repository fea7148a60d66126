import type { Material } from '@/web/model/profiles/material'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { hasProfileContent, normalizeProfileForm } from './normalize'
import { fromLegacyResume, isLegacyResumeShape } from './older-resume'
import { isRecord } from './values'

export const legacyResumeToProfileForm = (data: unknown): ProfileRecord =>
  normalizeProfileForm(fromLegacyResume(data)).form

/** What a résumé says about its owner. Throws a text for the user when that is not enough. */
export function resumeMaterialToProfileForm({
  type,
  parseStatus,
  parsedData,
}: Pick<Material, 'type' | 'parseStatus' | 'parsedData'>): ProfileRecord {
  if (type !== 'resume' || parseStatus !== 'PARSED' || !isRecord(parsedData)) {
    throw new Error('简历尚未解析完成，暂时无法更新档案')
  }
  const data = isLegacyResumeShape(parsedData) ? legacyResumeToProfileForm(parsedData) : parsedData
  const { form, problems } = normalizeProfileForm(data)
  if (problems.length > 0) throw new Error(`解析内容不完整：${problems.join('；')}`)
  if (!hasProfileContent(form)) throw new Error('简历未解析出有效内容，请重新上传')
  return form
}

import type { ProfileRecord } from '@/web/model/profile-record'
import type { QuickProfile } from '@/web/model/quick-profile'
import { quickProfileToProfile } from '@/web/model/quick-profile-to-profile'
import { normalizeProfileForm } from './normalize'
import { hasContent } from './values'

/** Name and phone as typed; everything else only where the profile says nothing yet. */
export function withQuickProfile(known: ProfileRecord | null, typed: QuickProfile): ProfileRecord {
  const { form } = normalizeProfileForm(known)
  const quick = quickProfileToProfile(typed)
  const schools = hasContent(form.education_background)
    ? form.education_background
    : quick.education_background
  return {
    ...form,
    basic_info: { ...form.basic_info, ...quick.basic_info },
    education_background: schools,
    supplementary: hasContent(form.supplementary) ? form.supplementary : quick.supplementary,
  }
}

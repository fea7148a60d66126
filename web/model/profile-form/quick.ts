import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import type { QuickProfile } from '@/web/model/profiles/quick-profile'
import { quickProfileToProfile } from '@/web/model/profiles/quick-profile-to-profile'
import { normalizeProfileForm } from './normalize'
import { hasContent } from './values'

/** The form, to which the user adds something elsewhere than in it: what it can't keep stays as it came. */
export function formToAddTo(known: ProfileRecord | null): ProfileRecord {
  const { form, problems } = normalizeProfileForm(known)
  return problems.length > 0 ? { ...form, ...known } : form
}

const saidIn = <Fields extends object>(fields: Fields): Partial<Fields> =>
  Object.fromEntries(
    Object.entries(fields).filter(([, value]) => hasContent(value)),
  ) as Partial<Fields>

/** Name and phone as typed; everything else only where the profile says nothing yet. */
export function withQuickProfile(known: ProfileRecord | null, typed: QuickProfile): ProfileRecord {
  const form = formToAddTo(known)
  const quick = quickProfileToProfile(typed)
  const own = { ...form.basic_info, ...saidIn(quick.basic_info) }
  const schools = form.education_background.map((entry) =>
    entry.school === typed.school
      ? { ...entry, education_level: entry.education_level || typed.education }
      : entry,
  )
  const said = saidIn({ ...form, education_background: schools })
  return { ...form, ...quick, ...said, basic_info: own }
}

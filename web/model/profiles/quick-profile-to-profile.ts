import type { z } from 'zod'
import { ProfileRecord } from './profile-record'
import { QuickProfile } from './quick-profile'

/** Throws the failures of the form when it does not pass. */
export function quickProfileToProfile(form: z.input<typeof QuickProfile>): ProfileRecord {
  const { name, phone, school, major, education, experience, ...rest } = QuickProfile.parse(form)
  // What is asked for has a place in the profile, too.
  rest satisfies Record<string, never>
  return ProfileRecord.parse({
    profile_schema_version: 2,
    basic_info: { name, phone_number: phone },
    education_background: [
      { school, major, degree: '', education_level: education, start_time: '', end_time: '' },
    ],
    ...(experience && { supplementary: { content: experience } }),
  })
}

import type { CallOptions } from '@/web/core/api/calls'
import { profileContentApi } from '@/web/features/profiles'
import { formToAddTo, withQuickProfile } from '@/web/model/profile-form'
import type { QuickProfile } from '@/web/model/profiles/quick-profile'

/** Who applies, as employers reach them. */
export type Contact = Pick<QuickProfile, 'name' | 'phone'>

export async function readContact(id: number, options?: CallOptions): Promise<Contact> {
  const record = await profileContentApi.content({ id }, options)
  const { name, phone_number } = record?.basic_info ?? {}
  return { name: name ?? '', phone: phone_number ?? '' }
}

// A résumé may have filled the record meanwhile: what is typed comes on top of it.

export async function saveQuickProfile(id: number, typed: QuickProfile): Promise<void> {
  const known = await profileContentApi.content({ id })
  await profileContentApi.save({ id, body: withQuickProfile(known, typed) })
}

/** Name and phone alone; everything else stays. */
export async function saveContact(id: number, { name, phone }: Contact) {
  const form = formToAddTo(await profileContentApi.content({ id }))
  const body = { ...form, basic_info: { ...form.basic_info, name, phone_number: phone } }
  await profileContentApi.save({ id, body })
}

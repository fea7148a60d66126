import { profileApi, profileContentApi, useProfileStore } from '@/web/features/profile'
import { normalizeProfileForm, withQuickProfile } from '@/web/model/profile-form'
import type { QuickProfile } from '@/web/model/quick-profile'

/** A newcomer has no profile yet: what is entered on the way to an application needs a place. */
export async function ensureProfile(): Promise<void> {
  const store = useProfileStore()
  await store.fetchProfiles()
  if (!store.loaded || store.profiles.length > 0) return
  await profileApi.create({ body: { name: '我的档案' } })
  await store.fetchProfiles()
}

// A résumé may have filled the record meanwhile: what is typed comes on top of it.

export async function saveQuickProfile(id: number, typed: QuickProfile): Promise<void> {
  const known = await profileContentApi.content({ id })
  await profileContentApi.save({ id, body: withQuickProfile(known, typed) })
}

/** Name and phone alone; everything else stays. */
export async function saveContact(
  id: number,
  { name, phone }: Pick<QuickProfile, 'name' | 'phone'>,
) {
  const { form } = normalizeProfileForm(await profileContentApi.content({ id }))
  const body = { ...form, basic_info: { ...form.basic_info, name, phone_number: phone } }
  await profileContentApi.save({ id, body })
}

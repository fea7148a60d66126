import type { CallOptions } from '@/web/core/api/calls'
import { profileApi, useProfileStore } from '@/web/features/profiles'
import type { QuickProfile } from '@/web/model/profiles/quick-profile'
import type { Contact } from './save-quick-profile'

/** A newcomer has no profile yet: what is entered on the way to an application needs a place. */
export async function ensureProfile(): Promise<void> {
  const store = useProfileStore()
  await store.fetchProfiles()
  if (!store.loaded || store.profiles.length > 0) return
  await profileApi.create({ body: { name: '我的档案' } })
  await store.fetchProfiles()
}

// Whole profiles are much code to read and check, and few pages do.
const load = () => import('./save-quick-profile')

export const saveQuickProfile = async (id: number, typed: QuickProfile): Promise<void> =>
  (await load()).saveQuickProfile(id, typed)

export const readContact = async (id: number, options?: CallOptions): Promise<Contact> =>
  (await load()).readContact(id, options)

/** Name and phone alone; everything else stays. */
export const saveContact = async (id: number, contact: Contact): Promise<void> =>
  (await load()).saveContact(id, contact)

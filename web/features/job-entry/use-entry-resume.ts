import { onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { failureText } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import { materialApi } from '@/web/features/materials'
import { profileApi, useProfileStore } from '@/web/features/profiles'
import { readContact } from '@/web/features/quick-profile'
import { bareNumber } from '@/web/model/accounts/phone'
import type { MaterialWithProfiles } from '@/web/model/profiles/material'
import type { EntryVisit } from './entry-visit'
import type { EntryTarget } from './use-entry-target'

type Resume = MaterialWithProfiles & { id: number }

const isStored = (material: MaterialWithProfiles): material is Resume =>
  material.id !== undefined && material.path !== ''

const orTell = <Result>(work: Promise<Result>, words: string): Promise<Result> =>
  work.catch((cause: unknown) => {
    throw new Error(failureText(cause, words), { cause })
  })

/** The résumé that goes along, and who the profile says the applicant is. */
export function useEntryResume(visit: EntryVisit, { profileId }: EntryTarget) {
  const user = useUserStore()
  const profiles = useProfileStore()
  const resume = shallowRef<Resume | null>(null)
  const checking = ref(false)
  const readError = ref('')
  /** Several files, and none is chosen for applications. */
  const isUndecided = ref(false)
  /** As the user confirms them. */
  const contact = reactive({ name: '', phone: '', isEdited: false })
  /** As the profile has them. */
  const known = reactive({ name: '', phone: '' })

  const reads = createFence(() => user.account)
  onScopeDispose(() => void reads.enter())

  function fillContact({ name, phone }: typeof known): void {
    Object.assign(known, { name, phone })
    if (contact.isEdited) return
    contact.name = name
    contact.phone = bareNumber(phone) || (user.userInfo?.phone ?? '')
  }

  /** What the user chose on the public site goes before what the profile would send. */
  async function settleChoice(id: number, stored: Resume[]): Promise<number | null> {
    const active = profiles.profiles.find((profile) => profile.id === id)?.activeResumeId ?? null
    const handedOver = visit.findContinuation()
    const chosen = handedOver?.profileId === id ? handedOver.materialId : null
    if (!chosen || chosen === active) return active
    if (!stored.some((material) => material.id === chosen)) {
      throw new Error('刚才选择的简历暂时无法读取，请重试或重新上传')
    }
    const choice = profileApi.chooseResume({ id, body: { materialId: chosen } })
    await orTell(choice, '投递简历暂时无法确认，请重试')
    await profiles.fetchProfiles()
    return chosen
  }

  /** `quiet`: only to see how far the reading of the file has come. */
  async function read({ quiet = false } = {}): Promise<void> {
    const current = reads.enter()
    const id = profileId.value
    if (!quiet) {
      checking.value = true
      readError.value = ''
    }
    try {
      const query = { profileId: id ?? undefined, type: 'resume' }
      const list = async (): Promise<MaterialWithProfiles[]> =>
        id ? materialApi.list({ query }, { silent: quiet }) : []
      const [found, person] = await Promise.all([
        orTell(list(), '简历读取失败，请重试'),
        id && visit.confirms
          ? orTell(readContact(id, { silent: quiet }), '基础信息读取失败，请重试')
          : null,
      ])
      if (!current()) return
      if (person) fillContact(person)
      const stored = found.filter(isStored)
      const active = id && (await settleChoice(id, stored))
      if (!current()) return
      const only = stored.length === 1 ? stored[0] : undefined
      resume.value = stored.find((material) => material.id === active) ?? only ?? null
      isUndecided.value = !resume.value && stored.length > 1
    } catch (error) {
      if (current() && !quiet) readError.value = failureText(error, '请求失败，请稍后重试')
    } finally {
      if (current()) checking.value = false
    }
  }

  function forget(): void {
    resume.value = null
    isUndecided.value = false
    contact.isEdited = false
  }

  return { resume, checking, readError, isUndecided, contact, known, read, forget }
}
export type EntryResume = ReturnType<typeof useEntryResume>

import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import { z } from 'zod'
import type { CallOptions } from '@/web/core/api/calls'
import { findWorkbenchBridge } from '@/web/core/desktop-client'
import { createFence } from '@/web/core/fence'
import { lastingStorage } from '@/web/core/guarded-storage'
import { useUserStore } from '@/web/core/session/user-store'
import type { ProfileWithData } from '@/web/model/profiles/application-profile'
import { profileApi } from './profile-api'

const Persisted = z.object({ currentProfileId: z.number().nullable().catch(null) })

/**
 * The user's profiles and the current one, which recommendations and new applications work with.
 * In the desktop client it is always the one that the client has selected.
 */
export const useProfileStore = defineStore(
  'profile',
  () => {
    const user = useUserStore()
    const profiles = shallowRef<ProfileWithData[]>([])
    const currentProfileId = ref<number | null>(null)
    const switching = ref(false)
    const loaded = ref(false)
    const loadError = ref(false)

    const currentProfile = computed(() => find(currentProfileId.value) ?? null)
    const defaultProfile = computed(() => profiles.value.find(({ isDefault }) => isDefault) ?? null)
    const find = (wanted: number | null) => profiles.value.find(({ id }) => id === wanted)
    const idIfListed = (wanted: number | null | undefined) => find(wanted ?? null)?.id ?? null

    const loads = createFence(() => user.account)
    let isListening = false

    function followClient(): void {
      if (isListening) return
      isListening = true
      findWorkbenchBridge()?.onProfileSelected?.(({ id, ownerUid }) => {
        if (ownerUid === user.userInfo?.uid && find(id)) currentProfileId.value = id
      })
    }

    let reading: Promise<void> | null = null

    /** A reading that a later one has overtaken ends with it. */
    async function end(read: Promise<void>): Promise<void> {
      if (reading === read) reading = null
      else await reading
    }

    /** Reads the list anew. Never rejects: the pages go on with what they know. */
    function fetchProfiles(options?: Pick<CallOptions, 'silent'>): Promise<void> {
      const read: Promise<void> = load(options).then(() => end(read))
      return (reading = read)
    }

    /** For whoever needs the list, not its newest state. */
    const whenLoaded = async (): Promise<void> => {
      if (!loaded.value) await (reading ?? fetchProfiles())
    }

    async function load(options?: Pick<CallOptions, 'silent'>): Promise<void> {
      const current = loads.enter()
      try {
        const list = await profileApi.list(undefined, { failure: '加载档案列表失败', ...options })
        if (!current()) return
        profiles.value = list
        const client = findWorkbenchBridge()
        if (client?.getProfileSelection) {
          followClient()
          const selected = await client.getProfileSelection()
          if (!current()) return
          currentProfileId.value = idIfListed(selected?.id)
        } else {
          currentProfileId.value =
            idIfListed(currentProfileId.value) ?? defaultProfile.value?.id ?? list[0]?.id ?? null
        }
        loaded.value = true
        loadError.value = false
      } catch (error) {
        if (current()) loadError.value = true
        console.error('获取档案列表失败', error)
      }
    }

    /** Makes it the account's default profile, too. False when that failed. */
    async function switchProfile(id: number): Promise<boolean> {
      if (!find(id)) return false
      if (id === currentProfileId.value) return true
      const isStillHere = createFence(() => user.account).join()
      switching.value = true
      try {
        await profileApi.makeDefault({ id })
        await fetchProfiles()
        await findWorkbenchBridge()?.notifyProfileSelection?.(id)
        if (!isStillHere()) return false
        currentProfileId.value = id
        return true
      } catch {
        return false
      } finally {
        switching.value = false
      }
    }

    return {
      profiles,
      currentProfileId,
      currentProfile,
      defaultProfile,
      switching,
      loaded,
      loadError,
      fetchProfiles,
      whenLoaded,
      switchProfile,
    }
  },
  {
    persist: {
      pick: ['currentProfileId'],
      storage: lastingStorage,
      serializer: {
        serialize: JSON.stringify,
        deserialize: (text) => Persisted.parse(JSON.parse(text)),
      },
    },
  },
)

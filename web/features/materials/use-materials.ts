import { onScopeDispose, ref, shallowRef } from 'vue'
import { tellInPlace } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import type { MaterialWithProfiles } from '@/web/model/profiles/material'
import { materialApi } from './material-api'

interface MaterialsWanted {
  profileId?: number | undefined
  /** Several are separated by commas. */
  type?: string
}

/** A list of the user's files; null asks for none. `load` throws when it failed: the list stays. */
export function useMaterials(wanted: () => MaterialsWanted | null) {
  const user = useUserStore()
  const materials = shallowRef<MaterialWithProfiles[]>([])
  const loaded = ref(false)
  const loading = ref(false)
  const failed = ref(false)

  const owner = createFence(
    () => user.account,
    () => wanted()?.profileId,
  )
  onScopeDispose(() => void owner.enter())
  // An answer counts until a later request has answered: polls of a slow server would else overtake
  // each other for ever.
  let asked = 0
  let answered = 0

  async function load(options?: { silent: boolean }): Promise<void> {
    const isOwner = owner.join()
    const turn = ++asked
    const query = wanted()
    const settle = (): boolean => {
      if (!isOwner() || turn < answered) return false
      answered = turn
      loading.value = turn < asked
      return true
    }
    loading.value = true
    try {
      const found = query ? await materialApi.list({ query }, options) : []
      if (!settle()) return
      materials.value = found
      loaded.value = true
      failed.value = false
    } catch (error) {
      if (!settle()) return
      failed.value = tellInPlace(error, true)
      throw error
    }
  }

  return { materials, loaded, loading, failed, load }
}

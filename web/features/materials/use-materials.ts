import { onScopeDispose, ref, shallowRef } from 'vue'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import type { MaterialWithProfiles } from '@/web/model/material'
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
  const loads = createFence(
    () => user.token,
    () => wanted()?.profileId,
  )
  onScopeDispose(() => void loads.enter())

  async function load(options?: { silent: boolean }): Promise<void> {
    const current = loads.enter()
    const query = wanted()
    if (!query) {
      materials.value = []
      loading.value = false
      return
    }
    loading.value = true
    try {
      const found = await materialApi.list({ query }, options)
      if (!current()) return
      materials.value = found
      loaded.value = true
      failed.value = false
    } catch (error) {
      if (!current()) return
      failed.value = true
      throw error
    } finally {
      if (current()) loading.value = false
    }
  }

  return { materials, loaded, loading, failed, load }
}

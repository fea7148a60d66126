import { computed, ref, shallowRef } from 'vue'
import { bridgeErrorMessage } from '@/web/features/tasks'
import { clientSettingWords } from '@/web/model/client/client-settings'
import type {
  ClientSetting,
  ClientSettings,
  WorkbenchBridge,
} from '@/web/model/client/desktop-bridges'
import { toast } from '@/web/ui/toast'

type Client = Partial<Pick<WorkbenchBridge, 'entryState' | 'configure'>>

/** The desktop client's own settings, as far as this client has them. */
export function useClientSettings(client: Client) {
  const settings = shallowRef<ClientSettings>()
  const saving = ref<ClientSetting | null>(null)
  const words = clientSettingWords(navigator.platform)

  async function load(): Promise<void> {
    settings.value = (await client.entryState?.())?.preferences
  }
  void load().catch((error: unknown) => toast.error(bridgeErrorMessage(error)))

  async function set(key: ClientSetting, isOn: boolean): Promise<void> {
    saving.value = key
    try {
      await client.configure?.({ [key]: isOn })
      await load()
      if (isOn && !settings.value?.[key]) toast.error(words[key].refused)
    } catch (error) {
      toast.error(bridgeErrorMessage(error))
    } finally {
      saving.value = null
    }
  }

  const rows = computed(() =>
    (Object.keys(words) as ClientSetting[]).flatMap((key) => {
      const isOn = settings.value?.[key]
      return isOn === undefined ? [] : [{ key, isOn, ...words[key] }]
    }),
  )
  return { rows, saving, set }
}

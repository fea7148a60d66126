import { computed, ref, shallowRef } from 'vue'
import { apiOf } from '@/web/core/api/calls'
import { SseService } from '@/web/core/events/event-stream'
import { failureText, tellInPlace } from '@/web/core/failure'
import { useUserStore } from '@/web/core/session/user-store'
import { type LegacyAccountList, legacyAccountCalls } from '@/web/model/calls/legacy-accounts'

const legacyAccounts = apiOf(legacyAccountCalls)
/** The section itself tells what went wrong. */
const onPage = { silent: true }

/** Everything on the page belongs to the account before: it begins anew. */
function switchAccountSession(token: string): void {
  SseService.dispose()
  useUserStore().setToken(token)
  location.assign('/dashboard/settings')
}

/** Older accounts of the same person, from before they were one. */
export function useLegacyAccounts() {
  const list = shallowRef<LegacyAccountList | null>(null)
  const error = ref('')
  const switching = ref(false)

  const older = computed(() =>
    (list.value?.accounts ?? []).filter(({ uid }) => uid !== list.value?.ownerUid),
  )

  async function load(): Promise<void> {
    error.value = ''
    try {
      list.value = await legacyAccounts.list({}, onPage)
    } catch (failure) {
      error.value = tellInPlace(failure, '暂时无法读取历史账号')
    }
  }

  async function open(uid: number): Promise<void> {
    if (switching.value) return
    switching.value = true
    error.value = ''
    try {
      const { token } = await legacyAccounts.open({ body: { uid } }, onPage)
      switchAccountSession(token)
    } catch (failure) {
      error.value = failureText(failure, '暂时无法打开旧账号，请重试')
      switching.value = false
    }
  }

  void load()
  return { list, older, error, switching, load, open }
}

export type LegacyAccounts = ReturnType<typeof useLegacyAccounts>

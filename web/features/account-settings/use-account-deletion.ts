import { computed, nextTick, ref } from 'vue'
import { isUnanswered } from '@/web/core/api/api-error'
import { findWorkbenchBridge } from '@/web/core/desktop-client'
import { SseService } from '@/web/core/events/event-stream'
import { showFailure } from '@/web/core/failure'
import { deletedPath } from '@/web/core/session/account-deletion'
import { deleteAccount } from '@/web/core/session/user-api'
import { useUserStore } from '@/web/core/session/user-store'
import { toast } from '@/web/ui/toast'

const WORDS = '确认删除'

function emptyStorages(): void {
  for (const area of [() => localStorage, () => sessionStorage]) {
    try {
      area().clear()
    } catch {
      // Blocked, so nothing was kept there either.
    }
  }
}

/** Nothing of the account stays in this browser, in this page or in the desktop client around it. */
async function forgetAccount(uid: number | undefined): Promise<void> {
  if (uid !== undefined)
    void findWorkbenchBridge()
      ?.forgetAccount?.(uid)
      .catch(() => {})
  SseService.dispose()
  const user = useUserStore()
  if (user.isLoggedIn) user.clearSession()
  // The stores write down that they are empty before the storage is.
  await nextTick()
  emptyStorages()
  // What the page writes down as it goes is the account's, too.
  window.addEventListener('pagehide', emptyStorages)
  location.assign(deletedPath)
}

/** Deletes the signed-in account once its phone number, or without one the words, are typed. */
export function useAccountDeletion() {
  const user = useUserStore()
  const phone = computed(() => user.userInfo?.phone ?? '')
  const typed = ref('')
  const deleting = ref(false)
  const isConfirmed = computed(() => typed.value.trim() === (phone.value || WORDS))

  /** The answer was lost: with the account its login ends, too, whichever request finds out. */
  let stopAwaiting: (() => void) | undefined
  function awaitEnd(uid: number | undefined): void {
    stopAwaiting ??= user.$onAction(({ name, after }) => {
      if (name !== 'clearSession') return
      stopAwaiting?.()
      after(() => void forgetAccount(uid))
    }, true)
  }

  async function remove(uid: number | undefined): Promise<void> {
    const body = phone.value ? { phone: phone.value } : ({ confirmation: '确认注销' } as const)
    try {
      await deleteAccount(body)
    } catch (error) {
      if (!isUnanswered(error)) throw error
      awaitEnd(uid)
      // Asked again, the server answers as it did; the first failure has been told.
      await deleteAccount(body, { silent: true }).catch(() => Promise.reject(error))
    }
    stopAwaiting?.()
    await forgetAccount(uid)
  }

  async function submit(): Promise<void> {
    if (deleting.value) return
    if (!isConfirmed.value) {
      toast.error(phone.value ? '请输入当前账户的本人手机号' : `请输入“${WORDS}”`)
      return
    }
    deleting.value = true
    try {
      await remove(user.userInfo?.uid)
    } catch (error) {
      if (!user.isLoggedIn) return
      showFailure(error, '账户没有删除，请稍后重试')
      deleting.value = false
    }
  }

  return { phone, typed, deleting, isConfirmed, submit }
}

import { computed, nextTick, onScopeDispose, reactive, ref, shallowRef, watch } from 'vue'
import { useRoute } from 'vue-router'
import { beijingDay } from '@/web/model/beijing-day'
import type { PartnerOverview } from '@/web/model/partners/partner-view'
import { focusPageTitle } from '@/web/ui/page/focus-page-title'
import { partnerApi, PartnerApiError, partnerFailure } from './partner-api'
import { isViewingKey, periods } from './partner-rules'

const INVALID_LINK = '查看链接无效或已失效，请联系合作负责人获取新的链接。'
const SESSION_ENDED = '登录已过期或授权已变更，请重新验证手机号'

/** One session for each viewing link; where the storage is blocked, it lasts as long as the page. */
const placeOf = (key: string) => `partner-session:${key}`
function readSession(key: string): string {
  try {
    return localStorage.getItem(placeOf(key)) ?? ''
  } catch {
    return ''
  }
}
function keepSession(key: string, token: string): void {
  try {
    if (token) localStorage.setItem(placeOf(key), token)
    else localStorage.removeItem(placeOf(key))
  } catch {
    // See above.
  }
}

/** The pressed control may be locked or drawn anew meanwhile: the keyboard stays with it. */
async function keepingFocus(work: () => Promise<void> | void): Promise<void> {
  const { activeElement: before } = document
  await work()
  await nextTick()
  if (!before || before === document.body || document.activeElement !== document.body) return
  const successor = before.isConnected ? before : document.getElementById(before.id)
  if (successor instanceof HTMLElement) successor.focus()
  else focusPageTitle()
}

/** What the link in the address opens: a login, then the partner's figures. */
export function usePartnerView() {
  const route = useRoute()
  const key = computed(() => route.hash.slice(1))
  const session = ref('')
  const loginMessage = ref('')
  const range = reactive(periods['本月']!(beijingDay(Date.now())))
  const overview = shallowRef<PartnerOverview>()
  const isLoading = ref(false)
  const error = ref('')
  let running = new AbortController()

  function clear(): void {
    running.abort()
    running = new AbortController()
    overview.value = undefined
    isLoading.value = false
    error.value = ''
  }

  async function readStats(): Promise<void> {
    clear()
    if (!isViewingKey(key.value)) error.value = INVALID_LINK
    if (error.value || !session.value) return
    const { signal } = running
    isLoading.value = true
    try {
      const answer = await partnerApi(session.value).stats({ query: { ...range } }, signal)
      if (signal.aborted) return
      overview.value = answer
    } catch (failure) {
      if (signal.aborted) return
      if (failure instanceof PartnerApiError && failure.status === 401) {
        endSession(SESSION_ENDED)
        return
      }
      error.value = partnerFailure(failure, '网络连接异常，请检查网络后重试。')
    }
    isLoading.value = false
  }
  const load = () => keepingFocus(readStats)

  function signIn(token: string): void {
    session.value = token
    keepSession(key.value, token)
    loginMessage.value = ''
    void load()
  }

  function endSession(message: string): void {
    clear()
    keepSession(key.value, '')
    session.value = ''
    loginMessage.value = message
  }
  const signOut = (message = SESSION_ENDED) => keepingFocus(() => endSession(message))

  function choosePeriod(name: string): void {
    Object.assign(range, periods[name]!(beijingDay(Date.now())))
    void load()
  }

  watch(
    key,
    (opened) => {
      session.value = readSession(opened)
      loginMessage.value = ''
      void load()
    },
    { immediate: true },
  )
  onScopeDispose(() => running.abort())

  return {
    key,
    needsLogin: computed(() => isViewingKey(key.value) && !session.value),
    session,
    loginMessage,
    range,
    overview,
    isLoading,
    error,
    load,
    choosePeriod,
    signIn,
    signOut,
  }
}

import { defineStore } from 'pinia'
import type { PersistenceOptions } from 'pinia-plugin-persistedstate'
import { computed, ref, shallowRef } from 'vue'
import { z } from 'zod'
import { ApiError } from '@/web/core/api/api-error'
import { clearSeoProductContinuation } from '@/web/core/entry/seo-product-continuation'
import { SseService } from '@/web/core/events/event-stream'
import { createFence } from '@/web/core/fence'
import { lastingStorage } from '@/web/core/guarded-storage'
import { wiring } from '@/web/core/wiring'
import { UserInfo } from '@/web/model/accounts/user'
import { storedToken, storeToken } from './login-token'
import { clearOnboardingTarget } from './onboarding-target'
import { endSession } from './session-api'
import { getUserInfo, type SignedInUser } from './user-api'

const Persisted = z.object({ userInfo: UserInfo.nullable().catch(null) })

const persist: PersistenceOptions = {
  // The token has a place of its own, which other tabs and the API client read.
  pick: ['userInfo'],
  storage: lastingStorage,
  serializer: {
    serialize: JSON.stringify,
    deserialize: (text) => Persisted.parse(JSON.parse(text)),
  },
}

interface UserInfoOptions {
  aside?: boolean
  /** An expired login ends without a word. */
  sessionProbe?: boolean
  /** After a change: an answer already on its way would not know of it. */
  afresh?: boolean
  /** After a failure that has been told. */
  silent?: boolean
}

/** Who is signed in. */
export const useUserStore = defineStore(
  'user',
  () => {
    const token = ref(storedToken())
    /**
     * Stands for who is signed in: what a page shows and holds belongs to it. It outlives its token,
     * which is the first one, when the same account logs in anew.
     */
    const account = ref(token.value)
    // Replaced as a whole, never changed inside.
    const userInfo = shallowRef<UserInfo | null>(null)
    const isLoggedIn = computed(() => Boolean(token.value))

    const fence = createFence()
    let flight: Promise<SignedInUser | undefined> | null = null
    let renewal: { token: string; isSameAccount: Promise<boolean> } | null = null

    function forgetUser(): void {
      fence.enter()
      flight = null
      userInfo.value = null
    }

    function forgetGoals(): void {
      clearOnboardingTarget()
      clearSeoProductContinuation()
    }

    function holdToken(next: string | null): void {
      storeToken(next)
      token.value = next
      SseService.followLogin()
    }

    /** Starts a login. */
    function setToken(next: string): void {
      if (next !== token.value) {
        if (token.value) forgetGoals()
        forgetUser()
      }
      account.value = next
      holdToken(next)
    }

    /**
     * Takes over what another tab has stored, if it has logged in. The pages stay as they are when it
     * is the same account: the answer. Null when there is nothing to take over.
     */
    function followStoredLogin(): Promise<boolean> | null {
      const next = storedToken()
      if (!next || next === token.value) return null
      if (renewal?.token !== next) renewal = { token: next, isSameAccount: takeOver(next) }
      return renewal.isSameAccount
    }

    async function takeOver(next: string): Promise<boolean> {
      const uid = userInfo.value?.uid
      // Asked with the new login: every request is signed with the stored one.
      const found =
        uid === undefined ? null : await getUserInfo({ sessionProbe: true }).catch(() => null)
      if (storedToken() !== next) return (await followStoredLogin()) ?? false
      if (!found || found.user.uid !== uid) {
        setToken(next)
        return false
      }
      fence.enter()
      flight = null
      userInfo.value = found.user
      holdToken(next)
      return true
    }

    /** Ends the login. */
    function clearSession(): void {
      forgetGoals()
      forgetUser()
      account.value = null
      holdToken(null)
    }

    function logout(query: Record<string, string> = {}): void {
      if (token.value) void endSession(token.value)
      clearSession()
      wiring.openLoginPage(query)
    }

    /** Resolves with the record once it is in the store, else with nothing; never rejects. */
    async function fetchUserInfo({ afresh, ...options }: UserInfoOptions = {}) {
      if (!token.value) return undefined
      if (afresh) flight = null
      flight ??= load(token.value, options)
      return flight
    }

    async function load(
      asker: string,
      options: UserInfoOptions,
    ): Promise<SignedInUser | undefined> {
      const current = fence.enter()
      const startedAt = performance.now()
      try {
        const result = await getUserInfo(options)
        wiring.recordAuthTiming(asker, 'ok', startedAt)
        if (!current()) return undefined
        userInfo.value = result.user
        return result
      } catch (error) {
        const isExpired = error instanceof ApiError && error.status === 401
        wiring.recordAuthTiming(asker, isExpired ? 'unauthorized' : 'error', startedAt)
        console.error('获取用户信息失败', error)
        return undefined
      } finally {
        if (current()) flight = null
      }
    }

    return {
      token,
      account,
      userInfo,
      isLoggedIn,
      fetchUserInfo,
      setToken,
      followStoredLogin,
      clearSession,
      logout,
    }
  },
  { persist },
)

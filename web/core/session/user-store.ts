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
import { UserInfo } from '@/web/model/user'
import { storedToken, storeToken } from './login-token'
import { clearOnboardingTarget } from './onboarding-target'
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
  /** An expired login ends without a word. */
  sessionProbe?: boolean
  /** After a change: an answer already on its way would not know of it. */
  afresh?: boolean
}

/** Who is signed in. */
export const useUserStore = defineStore(
  'user',
  () => {
    const token = ref(storedToken())
    // Replaced as a whole, never changed inside.
    const userInfo = shallowRef<UserInfo | null>(null)
    const isLoggedIn = computed(() => Boolean(token.value))

    const fence = createFence()
    let flight: Promise<SignedInUser | undefined> | null = null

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
      holdToken(next)
    }

    /** Ends the login. */
    function clearSession(): void {
      forgetGoals()
      forgetUser()
      holdToken(null)
    }

    function logout(query: Record<string, string> = {}): void {
      clearSession()
      wiring.openLoginPage(query)
    }

    /** Resolves with the record once it is in the store, else with nothing; never rejects. */
    async function fetchUserInfo({ sessionProbe, afresh }: UserInfoOptions = {}) {
      if (!token.value) return undefined
      if (afresh) flight = null
      flight ??= load(token.value, sessionProbe)
      return flight
    }

    async function load(asker: string, probe?: boolean): Promise<SignedInUser | undefined> {
      const current = fence.enter()
      const startedAt = performance.now()
      try {
        const result = await getUserInfo(probe)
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

    return { token, userInfo, isLoggedIn, fetchUserInfo, setToken, clearSession, logout }
  },
  { persist },
)

import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import type { z } from 'zod'
import { ApiError } from '@/web/core/api/api-error'
import { createFence } from '@/web/core/fence'
import type { OnboardingAction, OnboardingProfileRequest } from '@/web/model/profiles/onboarding'
import type { OnboardingProgress, OnboardingState } from '@/web/model/profiles/onboarding-progress'
import {
  createOnboardingProfile,
  getOnboardingStatus,
  saveOnboardingAction,
} from './onboarding-api'
import { useUserStore } from './user-store'

/** How far the signed-in user has come through onboarding. */
export const useOnboardingStore = defineStore('onboarding', () => {
  const user = useUserStore()
  const status = shallowRef<OnboardingState | null>(null)
  const loading = ref(false)
  const failed = ref(false)
  /** Set before the server confirms, so that the user is let through at once. */
  const skippedAt = ref<string | null>(null)

  const login = createFence(() => user.account)
  const writes = createFence(() => user.account)
  let flight: Promise<void> | null = null
  let again = false

  const progress = computed((): OnboardingProgress | null => {
    const known = status.value?.progress ?? user.userInfo?.settings?.onboarding ?? null
    if (!known || known.targetSkippedAt || !skippedAt.value) return known
    return { ...known, targetSkippedAt: skippedAt.value }
  })
  const active = computed(
    () => progress.value !== null && !progress.value.dismissed && !progress.value.completedAt,
  )
  const locked = computed(() => progress.value !== null && !isSettled(progress.value))
  const completedSteps = computed(() => {
    const { profileCreatedAt, demoViewedAt, completedAt } = progress.value ?? {}
    return [profileCreatedAt, demoViewedAt, completedAt].filter(Boolean).length
  })

  function apply(next: OnboardingState): void {
    status.value = next
    failed.value = false
    const { userInfo } = user
    if (!userInfo || !next.progress) return
    user.userInfo = { ...userInfo, settings: { ...userInfo.settings, onboarding: next.progress } }
  }

  function refresh(force = false): Promise<void> {
    if (!user.token) return Promise.resolve()
    if (flight) {
      again ||= force
      return flight
    }
    const mine = load().finally(() => {
      if (flight !== mine) return
      flight = null
      loading.value = false
      if (!again) return
      again = false
      refreshQuietly()
    })
    flight = mine
    return mine
  }

  const refreshQuietly = () => void refresh(true).catch(() => {})

  async function load(): Promise<void> {
    const sameLogin = login.join()
    const unwritten = writes.join()
    loading.value = true
    failed.value = false
    try {
      const next = await read(getOnboardingStatus(), '读取引导进度失败')
      if (unwritten()) apply(next)
      // A change was sent meanwhile, so this answer may be older than it.
      else if (sameLogin()) again = true
    } catch (error) {
      if (sameLogin()) failed.value = true
      throw error
    }
  }

  /** Sends a change; only the newest change's answer counts. Null when the login has changed. */
  async function write(
    send: () => Promise<OnboardingState>,
    refusal: string,
  ): Promise<OnboardingState | null> {
    const sameLogin = login.join()
    const newest = writes.enter()
    const next = await read(send(), refusal)
    if (!sameLogin()) return null
    if (newest()) apply(next)
    else refreshQuietly()
    return next
  }

  async function update(body: OnboardingAction): Promise<void> {
    await write(() => saveOnboardingAction(body), '保存引导进度失败')
  }

  async function skipForTarget(): Promise<void> {
    const known = progress.value
    if (!known || known.demoViewedAt || known.deferredAt || known.targetSkippedAt) return
    skippedAt.value = new Date().toISOString()
    await update({ action: 'skip_for_target' }).catch(() => {})
  }

  /** Resolves with the new profile's id. */
  async function createProfile(
    body: z.input<typeof OnboardingProfileRequest>,
  ): Promise<number | null> {
    const next = await write(() => createOnboardingProfile(body), '建立档案失败')
    return next?.progress?.profileId ?? null
  }

  function forget(): void {
    status.value = null
    skippedAt.value = null
    flight = null
    again = false
    loading.value = false
    failed.value = false
  }
  // At once, so that nothing of one login is ever seen under the next.
  watch(() => user.account, forget, { flush: 'sync' })

  return {
    status,
    progress,
    active,
    locked,
    completedSteps,
    loading,
    failed,
    refresh,
    update,
    skipForTarget,
    createProfile,
  }
})

const isSettled = (progress: OnboardingProgress): boolean =>
  Boolean(
    progress.demoViewedAt ||
    progress.deferredAt ||
    progress.targetSkippedAt ||
    progress.applicationFocusedAt,
  )

async function read(reply: Promise<OnboardingState>, refusal: string): Promise<OnboardingState> {
  try {
    return await reply
  } catch (error) {
    // Only a refusal without a reason needs our words.
    if (!(error instanceof ApiError) || error.message) throw error
    throw new Error(refusal, { cause: error })
  }
}

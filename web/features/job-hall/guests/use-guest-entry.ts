import { useRouter } from 'vue-router'
import { createHallLoginActionUrl, type HallAction } from '@/web/core/entry/hall-login-action'
import type { HallAddress } from '@/web/features/job-hall/hall-address'
import type { HallJob } from '@/web/model/hall-job'

interface GuestParts {
  address: HallAddress
  /** What goes on after a login. */
  filterByPreferences: () => Promise<void>
  saveFilters: () => Promise<void>
  track: (job: HallJob) => Promise<void>
}

/** Guests look at everything, and are asked to sign in when they act. */
export function useGuestEntry({ address }: GuestParts) {
  const router = useRouter()

  async function requestLogin(action: HallAction, jobId?: number): Promise<void> {
    const redirect = createHallLoginActionUrl(address.seen.value.fullPath, action, jobId)
    await router.push({ path: '/auth', query: { redirect } })
  }

  async function requestLoginToApply({ id }: HallJob): Promise<void> {
    await router.push({ path: '/auth', query: { redirect: `/dashboard/apply-job/${id}` } })
  }

  return { requestLogin, requestLoginToApply, resume: async () => {} }
}

export type GuestEntry = ReturnType<typeof useGuestEntry>

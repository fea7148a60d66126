import type { Router } from 'vue-router'
import { isChunkLoadError } from '@/web/core/chunk-errors'
import { toast } from '@/web/ui/toast'

const KEY = 'vandu:chunk-reload-at'
const PAUSE = 10_000

interface Surroundings {
  /** Fails while nobody answers: a reload would end at the browser's own error page. */
  reach: (address: string) => Promise<unknown>
  tellUnreachable: () => void
}

/** Reloads the page once when its code is gone; a second failure soon after is left to others. */
export function createChunkReload(page: Location, { reach, tellUnreachable }: Surroundings) {
  let reloading = false

  function reloadOnChunkError(error: unknown, target?: string): boolean {
    if (reloading) return true
    if (!isChunkLoadError(error) || !noteReload()) return false
    reloading = true
    void reloadWhenReachable(target ? new URL(target, page.href) : new URL(page.href))
    return true
  }

  async function reloadWhenReachable(target: URL): Promise<void> {
    try {
      await reach(target.href)
      openAfresh(target)
    } catch {
      // The page stays as it is, and the next click tries again.
      reloading = false
      forgetReload()
      tellUnreachable()
    }
  }

  function openAfresh(target: URL): void {
    const current = new URL(page.href)
    const isSamePage = target.pathname + target.search === current.pathname + current.search
    // Assigning an address that differs in its hash only would load nothing.
    if (!isSamePage) return page.assign(target.href)
    if (target.hash !== current.hash) page.hash = target.hash
    return page.reload()
  }

  return { reloadOnChunkError, isChunkReloading: () => reloading }
}

/** False when the last reload was a moment ago, or cannot be remembered: it could go on forever. */
function noteReload(): boolean {
  try {
    const last = Number(sessionStorage.getItem(KEY) ?? 0)
    if (Date.now() - last < PAUSE) return false
    sessionStorage.setItem(KEY, String(Date.now()))
    return true
  } catch {
    return false
  }
}

function forgetReload(): void {
  sessionStorage.removeItem(KEY)
}

export const { reloadOnChunkError, isChunkReloading } = createChunkReload(location, {
  reach: (address) => fetch(address, { cache: 'no-store', signal: AbortSignal.timeout(5000) }),
  tellUnreachable: () =>
    toast.error('网络已断开，暂时打不开这个页面', {
      id: 'page-failure',
      description: '网络恢复后再点一次即可，当前页面不受影响。',
    }),
})

export function installRouterChunkRecovery(router: Router, fallback: () => void): void {
  router.onError((error, to) => {
    if (!reloadOnChunkError(error, router.resolve(to.fullPath).href)) fallback()
  })
}

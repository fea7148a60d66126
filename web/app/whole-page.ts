import type { Router } from 'vue-router'
import { toast } from '@/web/ui/toast'

/** What a page that came whole offers to the application that is to take its place. */
export interface WholePage {
  /** Resolves when nothing on it is half done. */
  atRest: () => Promise<void>
  /** The application could not get its own page: this one stays, and its next press tries again. */
  stay: (retry: () => void) => void
}

declare global {
  interface Window {
    wholePage?: WholePage
  }
}

/** The page stays until the same one can take its place, and where its reader is. */
export async function takePlace(page: WholePage, router: Router, mount: () => void): Promise<void> {
  try {
    await router.isReady()
  } catch {
    page.stay(() => {
      void takePlace(page, router, mount)
      void router.replace(router.options.history.location)
    })
    return
  }
  toast.dismiss('page-failure')
  await page.atRest()
  mount()
}

import { nextTick } from 'vue'
import type { Router } from 'vue-router'
import { toast } from '@/web/ui/toast'

/** What a page that came whole offers to the application that takes it over. */
export interface WholePage {
  /** Does what was typed, opened and pressed before, once the application has the page. */
  handOver: (hydrate: () => Promise<void>) => Promise<void>
  /** The application could not get the page's code: its next press tries again. */
  stay: (retry: () => void) => void
}

declare global {
  interface Window {
    wholePage?: WholePage
  }
}

/** The elements stay: the application takes them over as soon as it can draw the same page. */
export async function takeOver(page: WholePage, router: Router, mount: () => void): Promise<void> {
  try {
    await router.isReady()
  } catch {
    page.stay(() => {
      void takeOver(page, router, mount)
      void router.replace(router.options.history.location)
    })
    return
  }
  toast.dismiss('page-failure')
  // Who is led elsewhere, such as a member from the home page, gets that page from the start.
  if (router.currentRoute.value.redirectedFrom) document.querySelector('#app')!.replaceChildren()
  await page.handOver(() => {
    mount()
    return nextTick()
  })
}

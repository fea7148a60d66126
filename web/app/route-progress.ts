import { onScopeDispose, readonly, shallowRef } from 'vue'
import type { RouteLocationNormalized, Router } from 'vue-router'

/** True while a page is being opened. A navigation that was overtaken does not end the newer one. */
export function useRouteProgress(router: Router) {
  const target = shallowRef<RouteLocationNormalized | null>(null)
  const isOpening = shallowRef(false)
  const end = (to: RouteLocationNormalized) => {
    if (to === target.value) isOpening.value = false
  }
  const removals = [
    router.beforeEach((to) => {
      target.value = to
      isOpening.value = true
    }),
    router.afterEach(end),
    router.onError((_error, to) => end(to)),
  ]
  onScopeDispose(() => removals.forEach((remove) => remove()))
  return readonly(isOpening)
}

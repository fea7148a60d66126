import { onScopeDispose, readonly, shallowRef } from 'vue'

export interface PollerParts {
  /** Milliseconds between the end of one look and the next. */
  every: number | (() => number)
  /** Look at once when started. */
  immediate?: boolean
}

/** Looks again and again until `look` answers true, `stop` is called or the owner goes away. */
export function usePoller(
  look: () => boolean | void | Promise<boolean | void>,
  { every, immediate = false }: PollerParts,
) {
  const active = shallowRef(false)
  let timer: ReturnType<typeof setTimeout> | undefined
  let run = 0

  function stop(): void {
    run++
    clearTimeout(timer)
    active.value = false
  }

  function start(): void {
    stop()
    active.value = true
    const mine = run
    const plan = (wait: number) => {
      timer = setTimeout(() => void turn(), wait)
    }
    const turn = async () => {
      // A look that fails is not the end: the next one may succeed.
      const done = await Promise.resolve()
        .then(look)
        .catch(() => false)
      if (mine !== run) return
      if (done) stop()
      else plan(typeof every === 'function' ? every() : every)
    }
    if (immediate) void turn()
    else plan(typeof every === 'function' ? every() : every)
  }

  onScopeDispose(stop, true)
  return { active: readonly(active), start, stop }
}

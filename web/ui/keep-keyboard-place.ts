import { isDrawn } from './open-overlay'
import { focusPageTitle } from './page/focus-page-title'

/** A page that moves the keyboard by itself, or a dialog that gives it back, comes first. */
const PATIENCE = 150
const REMEMBERED = 8

const canHold = (element: HTMLElement): boolean =>
  element.isConnected &&
  element !== document.body &&
  !element.matches(':disabled, [inert] *') &&
  isDrawn(element)

const isDialog = (element: Element) => element.matches('[role=dialog], [role=alertdialog]')

/** From the element outwards, since its parents are unknown once it is gone. */
function* placesOf(element: HTMLElement | null): Generator<HTMLElement> {
  for (let place = element; place && place !== document.body; place = place.parentElement) {
    yield place
  }
}

/**
 * Keeps the keyboard where its user works when the pressed button is disabled or gone: it waits at
 * the nearest place around it that is left, never on another button, which the next Enter would
 * press, and returns once the button can be used again. Where nothing is left, the title takes it.
 */
export function keepKeyboardPlace(): () => void {
  /** What had the keyboard, newest first, each with what lies around it. */
  let trail: HTMLElement[][] = []
  let waitingAt: HTMLElement | null = null
  let timer: ReturnType<typeof setTimeout> | undefined
  const stop = new AbortController()

  /** A dialog takes the keyboard itself when what had it in there is gone. */
  function isTakenUp(place: Element): boolean {
    const [own, ...around] = trail[0] ?? []
    return own?.isConnected === false && around.some((one) => one === place) && isDialog(place)
  }

  function note({ target }: FocusEvent): void {
    if (!(target instanceof HTMLElement) || target === waitingAt || isTakenUp(target)) return
    waitingAt = null
    trail = [[...placesOf(target)], ...trail.filter(([own]) => own !== target)]
    trail.length = Math.min(trail.length, REMEMBERED)
  }

  function waitAt(place: HTMLElement): void {
    waitingAt = place
    const isLent = place.tabIndex < 0 && !place.hasAttribute('tabindex')
    if (isLent) place.tabIndex = -1
    place.dataset['keepsPlace'] = ''
    const leave = () => {
      delete place.dataset['keepsPlace']
      if (isLent) place.removeAttribute('tabindex')
    }
    place.addEventListener('blur', leave, { once: true })
    place.focus({ preventScroll: true })
  }

  function look(): void {
    timer = undefined
    // The keyboard may be in another view of the desktop client's window.
    if (!document.hasFocus()) return
    const { activeElement } = document
    const isLost =
      activeElement === document.body || activeElement === null || isTakenUp(activeElement)
    if (!isLost && activeElement !== waitingAt) return
    const pressed = trail[0]?.[0]
    if (pressed && canHold(pressed)) pressed.focus({ preventScroll: true })
    else if (isLost) {
      const place = trail.flat().find(canHold)
      if (place) waitAt(place)
      else if (trail.length > 0) focusPageTitle()
    }
  }
  const lookSoon = () => void (timer ??= setTimeout(look, PATIENCE))

  /** A click beside everything gives the keyboard up. */
  function noteClick(): void {
    setTimeout(() => {
      if (document.activeElement === document.body) trail = []
    })
  }

  const { signal } = stop
  document.addEventListener('focusin', note, { signal })
  window.addEventListener('focus', lookSoon, { signal })
  document.addEventListener('pointerdown', noteClick, { signal, capture: true })
  const changes = new MutationObserver(lookSoon)
  const attributeFilter = ['disabled', 'hidden', 'inert']
  changes.observe(document.body, { subtree: true, childList: true, attributeFilter })
  return () => {
    stop.abort()
    changes.disconnect()
    clearTimeout(timer)
  }
}

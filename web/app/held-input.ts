import { followHands } from './page-hands'

/** What needs the application. Other links lead to documents, which the browser opens at once. */
const NEEDING = 'button, a[data-public-cta], a[href^="/dashboard"], a[href^="/auth"]'

const opensElsewhere = ({ ctrlKey, metaKey, shiftKey }: MouseEvent) =>
  ctrlKey || metaKey || shiftKey

/** Which control of the new page is the old one's: the same words, and as many alike before it. */
function findSuccessor<One extends Element>(old: One, before: Element, after: Element) {
  const wordsOf = (one: Element) =>
    [one.getAttribute('href'), one.getAttribute('aria-label'), one.textContent].join(' ')
  const alike = (page: Element) =>
    [...page.querySelectorAll(old.tagName)].filter((one) => wordsOf(one) === wordsOf(old))
  return alike(after)[alike(before).indexOf(old)] as One | undefined
}

/** What a button only opens or closes stands in the page already. */
function toggle(control: HTMLElement): boolean {
  const controlled = document.getElementById(control.getAttribute('aria-controls') ?? '')
  if (!controlled) return false
  const isOpen = control.getAttribute('aria-expanded') === 'true'
  control.setAttribute('aria-expanded', String(!isOpen))
  controlled.style.display = isOpen ? 'none' : ''
  return true
}

/** Browsers let a page copy only right at the press; what follows on the next page is told of it. */
async function copyAtOnce({ dataset }: HTMLElement): Promise<void> {
  const text = document.getElementById(dataset['copies'] ?? '')?.textContent
  if (!text) return
  await navigator.clipboard.writeText(text)
  dataset['copied'] = ''
}

/** Stands alone: whatever else could say it did not come. */
function tellFailure(): void {
  const notice = document.createElement('p')
  notice.role = 'alert'
  notice.className =
    'fixed inset-x-4 bottom-6 z-100 mx-auto w-fit rounded-lg bg-ink px-4 py-2.5 text-white'
  document.body.append(notice)
  notice.textContent = '网络连接异常，请稍后再点一次'
  setTimeout(() => notice.remove(), 5000)
}

type Field = HTMLInputElement | HTMLSelectElement
const FIELDS = 'input, select, textarea'

/**
 * A page that came whole can be read and used before its application stands behind it. What is pressed
 * meanwhile is kept and done on the application's own page, which takes over what was typed and opened.
 */
export function holdInput(start: () => void) {
  const pressed = new Set<HTMLElement>()
  const scrolled = new Map<HTMLElement, number>()
  let focused: HTMLElement | undefined
  const listening = new AbortController()
  const hands = followHands(() => pressed.size > 0, listening.signal)

  function hold(event: Event, control: HTMLElement) {
    event.preventDefault()
    event.stopPropagation()
    control.setAttribute('aria-busy', 'true')
    control.dataset['held'] = ''
    document.documentElement.style.cursor = 'progress'
    pressed.add(control)
    hands.check()
    start()
  }
  const listen = <Name extends keyof DocumentEventMap>(
    name: Name,
    take: (event: DocumentEventMap[Name]) => void,
  ) => document.addEventListener(name, take, { capture: true, signal: listening.signal })

  listen('pointerdown', () => {
    // Beside a field it loses the focus.
    focused = undefined
    start()
  })
  listen('keydown', start)
  listen('focusin', ({ target }) => (focused = target as HTMLElement))
  listen('scroll', ({ target }) => {
    if (target instanceof HTMLElement) scrolled.set(target, target.scrollLeft)
  })
  listen('submit', (event) => hold(event, event.target as HTMLElement))
  listen('click', (event) => {
    const control = (event.target as Element).closest<HTMLElement>(NEEDING)
    // A button that sends a form is heard of by the form.
    if (!control || control.matches('form [type=submit]') || opensElsewhere(event)) return
    if (toggle(control)) return
    copyAtOnce(control).catch(() => {})
    hold(event, control)
  })

  function takeOver(before: Element, after: Element) {
    for (const old of before.querySelectorAll<Field>(FIELDS)) {
      const field = findSuccessor(old, before, after)
      if (!field || field.value === old.value) continue
      field.value = old.value
      for (const name of ['input', 'change'])
        field.dispatchEvent(new Event(name, { bubbles: true }))
    }
    for (const old of before.querySelectorAll('details[open]')) {
      findSuccessor(old, before, after)?.setAttribute('open', '')
    }
    for (const old of before.querySelectorAll<HTMLElement>('[aria-expanded=true]')) {
      findSuccessor(old, before, after)?.click()
    }
    for (const [old, left] of scrolled) {
      const area = findSuccessor(old, before, after)
      if (area) area.scrollLeft = left
    }
    for (const old of before.querySelectorAll('video')) {
      const film = findSuccessor(old, before, after)
      if (film) film.currentTime = old.currentTime
    }
    if (focused) findSuccessor(focused, before, after)?.focus({ preventScroll: true })
  }

  /** Lets go: the controls are as they were. */
  function release(): HTMLElement[] {
    const held = [...pressed]
    pressed.clear()
    document.documentElement.style.cursor = ''
    for (const control of held) {
      control.removeAttribute('aria-busy')
      delete control.dataset['held']
    }
    return held
  }

  return {
    atRest: hands.atRest,
    /** The application's page stands in the place of the one that came. */
    handOver(before: Element, after: Element) {
      listening.abort()
      const held = release()
      takeOver(before, after)
      for (const old of held) {
        const control = findSuccessor(old, before, after)
        if (control && old.dataset['copied'] === '') control.dataset['copied'] = ''
        if (control instanceof HTMLFormElement) control.requestSubmit()
        else control?.click()
      }
    },
    /** Without the application a link still leads somewhere; a button waits for the next press. */
    giveUp() {
      const held = release()
      const link = held.find((control) => control instanceof HTMLAnchorElement)
      if (link) location.assign(link.href)
      else if (held.length > 0) tellFailure()
    },
  }
}

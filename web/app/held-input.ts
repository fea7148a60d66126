/** What needs the application. Other links lead to documents, which the browser opens at once. */
const NEEDING = 'button, a[data-public-cta], a[href^="/dashboard"], a[href^="/auth"]'

const opensElsewhere = ({ ctrlKey, metaKey, shiftKey }: MouseEvent) =>
  ctrlKey || metaKey || shiftKey

/** What a button only opens or closes stands in the page already. */
function toggle(control: HTMLElement): boolean {
  const controlled = document.getElementById(control.getAttribute('aria-controls') ?? '')
  if (!controlled) return false
  const isOpen = control.getAttribute('aria-expanded') === 'true'
  control.setAttribute('aria-expanded', String(!isOpen))
  controlled.style.display = isOpen ? 'none' : ''
  return true
}

/** Browsers let a page copy only right at the press; what is done later is told of it. */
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

/** Otherwise than the field came. */
function isTyped(field: HTMLInputElement | HTMLSelectElement): boolean {
  if (field instanceof HTMLInputElement) return field.value !== field.defaultValue
  const delivered = [...field.options].findIndex(({ defaultSelected }) => defaultSelected)
  return field.selectedIndex !== Math.max(delivered, 0)
}

/**
 * The application gives each field the value that it knows. What was typed stays, and is told to it.
 * Fields themselves aren't written to: that would end a word which an input method is composing.
 */
async function keepTyped(hydrate: () => Promise<void>): Promise<void> {
  const fields = [
    ...document.querySelectorAll<HTMLInputElement | HTMLSelectElement>('input, select'),
  ].filter(isTyped)
  const typed = fields.map(({ value }) => value)
  fields.forEach((field, at) =>
    Object.defineProperty(field, 'value', { value: typed[at], writable: true, configurable: true }),
  )
  await hydrate()
  fields.forEach((field, at) => {
    const known = field.value
    Reflect.deleteProperty(field, 'value')
    if (field.value === known) return
    if (field.value !== typed[at]) field.value = typed[at]!
    for (const name of ['input', 'change']) field.dispatchEvent(new Event(name, { bubbles: true }))
  })
}

/**
 * A page that came whole can be read and used before its application stands behind it. What needs the
 * application is kept, and done when that has taken the page over.
 */
export function holdInput(start: () => void) {
  const pressed = new Set<HTMLElement>()
  const listening = new AbortController()

  function hold(event: Event, control: HTMLElement) {
    event.preventDefault()
    event.stopPropagation()
    control.setAttribute('aria-busy', 'true')
    control.dataset['held'] = ''
    document.documentElement.style.cursor = 'progress'
    pressed.add(control)
    start()
  }
  const listen = <Name extends keyof DocumentEventMap>(
    name: Name,
    take: (event: DocumentEventMap[Name]) => void,
  ) => document.addEventListener(name, take, { capture: true, signal: listening.signal })

  listen('pointerdown', start)
  listen('keydown', start)
  listen('submit', (event) => hold(event, event.target as HTMLElement))
  listen('click', (event) => {
    const control = (event.target as Element).closest<HTMLElement>(NEEDING)
    // A button that sends a form is heard of by the form.
    if (!control || control.matches('form [type=submit]') || opensElsewhere(event)) return
    if (toggle(control)) return
    copyAtOnce(control).catch(() => {})
    hold(event, control)
  })

  /** Lets go: the controls are as they were. */
  function release(): HTMLElement[] {
    const held = [...pressed].filter(({ isConnected }) => isConnected)
    pressed.clear()
    document.documentElement.style.cursor = ''
    for (const control of held) {
      control.removeAttribute('aria-busy')
      delete control.dataset['held']
    }
    return held
  }

  return {
    async handOver(hydrate: () => Promise<void>) {
      listening.abort()
      const held = release()
      const opened = [...document.querySelectorAll<HTMLElement>('[aria-expanded=true]')]
      opened.forEach(toggle)
      await keepTyped(hydrate)
      for (const control of [...opened, ...held]) {
        if (control instanceof HTMLFormElement) control.requestSubmit()
        else control.click()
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

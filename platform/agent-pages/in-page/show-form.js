/**
 * In the world of whoever reads the page for its agent: answers what stands there when the guard asks, and
 * what the page says to its user's press.
 */
export default function showForm(channel) {
  const FIELDS = 'input:not([type=hidden], [type=search]), select, textarea, [contenteditable=true]'
  const BUTTONS = 'input:is([type=submit], [type=button], [type=image], [type=reset])'

  function isFilledIn(field) {
    if (field.matches(BUTTONS)) return false
    if (field.matches('[type=checkbox], [type=radio]')) return field.checked
    return (field.value ?? field.innerText).trim() !== ''
  }

  /** Reading a long page takes a while, and its user waits for what they have pressed. */
  function holdsAnswers(root) {
    for (const one of root.querySelectorAll('*')) {
      if (one.matches(FIELDS) && isFilledIn(one)) return true
      const inner = one.shadowRoot ?? (one.matches('iframe, frame') && one.contentDocument)
      if (inner && holdsAnswers(inner)) return true
    }
    return false
  }

  /** Elements of a page that is read before anybody notices, whatever it holds. */
  const SOON_READ = 1000
  const LONGEST_MESSAGE = 60
  const ANSWERS_WITHIN = 20_000
  const SPEAKS = /\p{L}{2}/u
  const IS_AT_WORK = /中[.…。]*$|^(正在|请稍|loading)/i
  const PRESSED = 'a, button, label, li, [role]:not([role=alert], [role=status], [role=dialog])'
  let listens = 0
  let heard = new Set()

  const tell = (kind, detail) => dispatchEvent(new CustomEvent(`${channel} ${kind}`, { detail }))

  /** The outermost part that lies over the page, where it has no more to it than a short text. */
  function messageAround(element) {
    /** @type {HTMLElement | null} */
    let layer = null
    for (let at = element; at && at !== document.body; at = at.parentElement) {
      if (at.textContent.length > LONGEST_MESSAGE) break
      if (getComputedStyle(at).position === 'fixed') layer = at
    }
    if (!layer?.checkVisibility() || layer.querySelector(`${FIELDS}, ${PRESSED}`)) return ''
    return layer.innerText.replace(/\s+/g, ' ').trim()
  }

  /** Many sites answer there for two seconds, which no agent comes in time for. */
  const messages = new MutationObserver((changes) => {
    const changed = changes.flatMap(({ target, addedNodes }) => [target, ...addedNodes])
    const elements = changed.map((one) => (one instanceof Element ? one : one.parentElement))
    for (const element of new Set(elements)) {
      const text = element?.isConnected ? messageAround(element) : ''
      if (!SPEAKS.test(text) || IS_AT_WORK.test(text) || heard.has(text)) continue
      heard.add(text)
      tell('heard', text)
    }
  })

  function listen() {
    clearTimeout(listens)
    heard = new Set()
    const shown = { attributes: true, attributeFilter: ['class', 'style'] }
    messages.observe(document, { subtree: true, childList: true, characterData: true, ...shown })
    listens = setTimeout(() => messages.disconnect(), ANSWERS_WITHIN)
  }

  return (look) => {
    if (self !== top) return
    let isForm = false
    /** @param {any} event */
    const onPress = ({ detail }) => {
      // The next step may have nothing but a list.
      isForm ||= holdsAnswers(document)
      // A last look may have no fields, and its site answers there, too.
      if (!isForm && document.getElementsByTagName('*').length > SOON_READ) return
      tell('seen', JSON.stringify({ ...look(), pressed: detail, isForm }))
      listen()
    }
    addEventListener(`${channel} look`, onPress)
  }
}

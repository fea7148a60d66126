/**
 * Isolated world of every frame. A window without opener is created with its request already under way; one
 * with an opener is reported first and can be refused. So every link and form gets an opener for one turn.
 * Windows that `mayStay` begin empty, to be dressed before they get their address.
 */
export default function watchWindows({ mayStay }) {
  const tell = globalThis.shellTell
  const rels = new WeakMap()
  const restore = (element) => {
    if (!rels.has(element)) return
    const rel = rels.get(element)
    rels.delete(element)
    if (rel === null) element.removeAttribute('rel')
    else element.setAttribute('rel', rel)
  }
  const lend = (element) => {
    if (!rels.has(element)) rels.set(element, element.getAttribute('rel'))
    element.setAttribute('rel', 'opener')
    setTimeout(() => restore(element))
  }
  const linkOf = (event) =>
    event.composedPath().find((node) => /^(a|area)$/.test(node.localName) && node.href)
  const submits = (form, submitter) => {
    lend(form)
    if ((submitter?.formMethod || form.method) === 'post') tell('post')
  }
  const onClick = (event) => {
    const link = linkOf(event)
    if (!link) return
    lend(link)
    // Of a file, where its site says none.
    if (link.download) tell(`named ${JSON.stringify({ url: link.href, name: link.download })}`)
  }
  addEventListener('click', onClick, true)
  addEventListener('submit', (event) => submits(event.target, event.submitter), true)
  addEventListener('shell-submit', (event) => submits(event.target), true)
  if (!mayStay) return
  openAhead()
  bringBack()

  /**
   * What leads to a new window gets an empty one ahead, by a name of its own, and then takes the browser's
   * way there: with the form's data, the right referrer and, where it is due, the opener.
   */
  function openAhead() {
    /**
     * The click or submission that its page has yet to decide over.
     * @type {Event | null}
     */
    let current = null
    const decide = (event) => {
      if (current !== event || event.eventPhase === Event.NONE) return
      current = null
      if (!event.defaultPrevented) follow(event)
    }
    for (const type of ['click', 'submit']) {
      addEventListener(type, (event) => (current = event), true)
      addEventListener(type, decide)
    }
    // The page keeps it from going further.
    addEventListener('shell-kept', () => current && decide(current))
    addEventListener('shell-submit', follow, true)
    addEventListener('shell-open', (/** @type {any} */ { detail }) => tell(`opens ${detail}`))
  }

  function follow(event) {
    if (event.type !== 'click') {
      const { target: form, submitter } = event
      const isSubmitters = submitter?.hasAttribute('formtarget')
      // A field of that name would hide the form's own `action`.
      const action = submitter?.getAttribute('formaction') ?? form.getAttribute('action') ?? ''
      const by = isSubmitters ? { by: submitter, attribute: 'formtarget' } : { by: form }
      openFor(event, { element: form, url: URL.parse(action, document.baseURI)?.href, ...by })
      return
    }
    const link = linkOf(event)
    // With these keys browsers open a tab of their own accord.
    const isLed = event.ctrlKey || event.metaKey || event.shiftKey
    if (link && !isLed) openFor(event, { element: link, url: link.href, by: link })
  }

  function openFor(event, { element, url, by, attribute = 'target' }) {
    const target = by.getAttribute(attribute) ?? ''
    if (!/^https?:/.test(url) || /^(_(self|parent|top))?$/i.test(target)) return
    restore(element)
    const isNamed = !/^_blank$/i.test(target)
    const keepsOpener = isNamed ? /^(?!.*\bno(opener|referrer)\b)/i : /(^|\s)opener(\s|$)/i
    const name = isNamed ? target : `window-${Math.random()}`
    tell(`opens ${url}`)
    const opened = open('', name)
    const isWindow = opened?.parent === opened
    if (isWindow && !keepsOpener.test(element.getAttribute('rel') ?? '')) disown(opened)
    if (isNamed) tell(`again ${name}`)
    if (isNamed || !opened) return
    by.setAttribute(attribute, name)
    setTimeout(() => {
      by.setAttribute(attribute, target)
      // By a listener that came after this one.
      if (event.defaultPrevented) opened.close()
      opened.name = ''
    })
  }

  function disown(opened) {
    try {
      opened.opener = null
    } catch {
      // It shows another site already.
    }
  }

  /**
   * Nobody hears of a page that brings its open window to the front by `focus`. So pressing what has
   * opened it once more does.
   */
  function bringBack() {
    let pressed = null
    let hasOpened = null
    const buttonOf = (event) => {
      const path = event.composedPath()
      return path.find((node) => node.matches?.('a, button, input, [role=button]')) ?? path[0]
    }
    const notePress = (event) => {
      if (!event.isTrusted) return
      pressed = buttonOf(event)
      if (pressed === hasOpened) tell('again ')
    }
    addEventListener('click', notePress, true)
    addEventListener('shell-opened', () => (hasOpened = pressed))
    addEventListener('shell-again', (/** @type {any} */ { detail }) => tell(`again ${detail}`))
  }
}

import pageControls from '@/platform/page-controls/controls.js'
import pageSending from '@/platform/page-controls/sending.js'
import { SECRET_IS_USERS, SENDING_IS_USERS } from '@/platform/page-controls/users-part.js'
import coverSecrets from './cover-secrets.js'
import ownEntry from './own-entry.js'
import ownStep from './own-step.js'
import pageRefusal from './page-refusal.js'

/**
 * Stands in every frame of a task's page, where the page's scripts can neither see nor change it. While
 * the page is an agent's it keeps the agent's input from what only the user does.
 */
export default function pageGuard(channel, judgesForms) {
  const controls = pageControls()
  const sending = pageSending()
  const CAPTCHA = '网站验证请由用户完成'
  const PASTES = '剪贴板里的内容属于用户，不能粘贴'
  const POINTERS = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click', 'auxclick']
  const TOUCHES = ['touchstart', 'touchend', 'contextmenu']
  const KEYS = ['keydown', 'keypress', 'keyup']
  const MOST_VALUES = 300
  const FOLLOWS_MS = 2000
  const SHOWS_MS = 200
  /** Nobody means a second press so soon after the first. */
  const TWICE_MS = 2000
  /** The last click of a run that was stopped may still arrive. */
  const LATE_MS = 150
  /** One word about it in this time is enough. */
  const TYPING_MS = 1000

  const tell = (kind, text) => globalThis.shellTell?.(`told ${kind} ${text}`)

  /** "agent", then "nobody" once the run is over and the user has done nothing yet, then "user". */
  let owner = 'user'
  /** Until when the agent's inputs came. */
  let actedAt = -Infinity
  /** Whose the page was as its user pressed something; empty once an agent has done more than look. */
  let pressedIn = ''
  let typedAt = 0
  /** The client runs a script in the page's own world, in its user's place. */
  let isLent = false
  /**
   * What the user has agreed to elsewhere: an "application", which is "pressed" until another press follows,
   * or a "code".
   */
  let passage = ''
  let refusal = null
  /** The agent is filling in a control, with whatever that opens; its first press shows whether it is one. */
  let fills = ''
  let deed = { kind: 'opening', caption: '' }
  let deedAt = -Infinity
  /** What was filled in here and in the pages before. */
  let answers = []
  /**
   * What could be used before the last press.
   * @type {Set<Element> | null}
   */
  let before = null
  /**
   * The last button that may have ended something; what follows may come while the next field is filled in.
   * @type {Element | null}
   */
  let ending = null
  /**
   * What the last press was, whoever has pressed, and what was to be seen before, unless it only led on.
   * @type {{ kind: string, seen: Set<Element> | null }}
   */
  let lastPress = { kind: 'opening', seen: null }
  /** Whether the page had asked who its user is as they pressed what may have ended something. */
  let askedBefore = true
  /** When each form has left last: its page stays until the site has answered. */
  const leftAt = new WeakMap()
  /** Fields that were secret once stay so, however the page changes them. */
  const secrets = new WeakSet()

  const isKept = () => owner !== 'user' && !isLent && passage !== 'pressed'
  /** What its user has set off goes on while an agent looks; what goes out with a code is judged by the client. */
  const isHeld = () => isKept() && !pressedIn && passage !== 'code'
  const isOwn = ({ timeStamp }) =>
    owner === 'user' || (owner === 'agent' && timeStamp - actedAt > LATE_MS)

  const block = (event, reason) => {
    event.preventDefault()
    event.stopImmediatePropagation()
    refusal ??= reason
  }
  const targetOf = (event) =>
    event.composedPath().find((node) => node.nodeType === Node.ELEMENT_NODE) ?? null

  // ---- secrets

  function isSecret(field) {
    if (!field?.matches?.('input, textarea, [contenteditable]')) return false
    if (!secrets.has(field) && !controls.isSecret(field)) return false
    secrets.add(field)
    return true
  }

  /** Whoever looks later, or from another world, finds it marked. */
  const shownPasswords = new MutationObserver((changes) => {
    for (const { target, oldValue } of changes) {
      const field = /** @type {Element} */ (target)
      if (/^password$/i.test(oldValue ?? '')) field.setAttribute(controls.SHOWN_PASSWORD, 'true')
    }
  })

  const textIn = (field) => field.value ?? field.innerText ?? ''

  function noteSecret(field) {
    if (!isSecret(field)) return
    const boxes = controls.boxesWith(field)
    const text = boxes.length ? boxes.map(textIn).join('') : textIn(field)
    if (text) tell('secret', text)
  }

  /** @param {Document | ShadowRoot} root */
  function* everyElement(root = document) {
    for (const element of root.querySelectorAll('*')) {
      yield element
      if (element.shadowRoot) yield* everyElement(element.shadowRoot)
    }
  }
  const fields = () =>
    [...everyElement()].filter((one) =>
      one.matches('input:not([type=hidden]), textarea, select, [contenteditable=true]'),
    )

  // ---- what the agent's input meets

  /** Whoever somebody is, they say themselves. */
  const letsIn = ({ form }) => [...(form?.elements ?? [])].some(isSecret)
  const asksForPassword = (form) => Boolean(form?.querySelector('input[type=password]'))

  function reasonAgainst(target) {
    if (sending.isCaptcha(target)) return CAPTCHA
    if (sending.takesBack(target)) return SENDING_IS_USERS
    const isUsers = (button) => !judgesForms || letsIn(button)
    if (sending.isTyped(target) || !sending.submits(target, isUsers)) return null
    const button = [...sending.upFrom(target)].find((one) => one.matches('button, input, label'))
    if (button && sending.leadsOn(button)) return null
    // What the press sends is judged where it leaves the browser.
    return sending.leadsToForm(target, answers) ? null : SENDING_IS_USERS
  }

  /** Before the client judges what such a form sends. */
  function reasonAgainstForm({ target, submitter }) {
    if (asksForPassword(target)) return SENDING_IS_USERS
    if (!submitter || sending.leadsOn(submitter)) return null
    // A key in a field presses a button that nobody has meant.
    return deed.kind === 'filling' ? SENDING_IS_USERS : reasonAgainst(submitter)
  }

  /** What follows is judged by this. */
  function tellDeed(kind, caption = '') {
    deed = { kind, caption }
    deedAt = performance.now()
    tell('deed', JSON.stringify(deed))
  }

  const onward = ['leading on', 'going on']
  const mayEnd = (kind) => kind === 'ending' || kind === 'approving'

  const shown = () => new Set([...everyElement()].filter((one) => one.checkVisibility()))

  /** What a press has brought without anything to fill in asks about that very press: 再看看, 继续. */
  function meaningOf(target) {
    const meaning = sending.meaningOf(target, answers)
    const { kind, seen } = lastPress
    if (!seen || seen.has(target)) return meaning
    if (fields().some((one) => !seen.has(one) && one.checkVisibility())) return meaning
    if (mayEnd(kind)) return { ...meaning, kind }
    return onward.includes(meaning.kind) ? { ...meaning, kind: 'ending' } : meaning
  }

  function noteKind(kind) {
    lastPress = { kind, seen: onward.includes(kind) ? null : shown() }
  }

  function notePress(target) {
    before = usable()
    refusals.notePress(target)
    const { kind, caption, isDecision } = meaningOf(target)
    if (fills === 'begun' && isDecision) fills = ''
    else if (fills) fills = 'going on'
    if (!fills) ending = mayEnd(kind) ? target : null
    noteKind(fills ? 'filling' : kind)
    tellDeed(lastPress.kind, caption)
  }

  /** Whether one of the page's forms has nothing left to fill in. */
  function isFilledIn() {
    const open = fields().filter((one) => one.checkVisibility() && 'form' in one)
    return [...new Set(open.map(({ form }) => form))].some((form) => {
      const own = open.filter((one) => one.form === form)
      return own.length > 1 && own.every((one) => !/^(请选择.*)?$/.test(textIn(one).trim()))
    })
  }

  /** Who its user is, or what they have just been sent. */
  const asksForSecret = () => fields().some((one) => isSecret(one) && one.checkVisibility())
  const noteEntry = ownEntry(asksForSecret, tellMoved)
  const refusals = pageRefusal(fields)
  const noteStep = ownStep(() => owner !== 'agent' && hasMovedOn(), tellMoved)

  /** As if another document had come. */
  function tellMoved(caption) {
    tell('submits', caption)
    tell('shown', '')
  }

  function noteOwnPress(target) {
    const { kind, caption } = meaningOf(target)
    noteKind(kind)
    noteEntry(caption)
    tell('named', caption)
    if (kind === 'leading on' && sending.leadsOn(target)) {
      before = usable()
      noteStep(caption)
    }
    const isEnd = ['pressing', 'ending', 'approving'].includes(kind)
    if (isEnd) {
      askedBefore = asksForSecret()
      refusals.notePress(target)
    }
    tell('clicked', isEnd ? 'end' : '')
    if (kind !== 'filling') showForm(caption)
  }

  /** Its user may have filled in more than the agent has seen, and with this press it may all be gone. */
  function showForm(caption) {
    try {
      top?.dispatchEvent(new CustomEvent(`${channel} look`, { detail: caption }))
    } catch {
      // In a frame of another site, where the agent doesn't read either.
    }
  }

  const usable = () =>
    new Set(
      [...everyElement()].filter(
        (one) =>
          one.matches('input, select, textarea, button, a, [role=button]') && one.checkVisibility(),
      ),
    )

  /** An error that the page shows since is not yet another place. */
  function hasMovedOn() {
    const old = before
    if (!old) return false
    const now = usable()
    const gone = [...old].filter((one) => !now.has(one))
    const come = [...now].filter((one) => !old.has(one))
    return gone.length + come.length > 2
  }

  function onPointer(event) {
    const target = targetOf(event)
    if (isLent && event.type === 'click') {
      tell('used', '')
      noteOwnPress(target)
    }
    if (!event.isTrusted) return
    if (owner === 'nobody' && /down|start/.test(event.type)) takeOver(event)
    const isUsers = isOwn(event)
    if (event.type === 'pointerdown') {
      if (isUsers) noteHand()
      if (passage !== 'code') passage = passage === 'application' ? 'pressed' : ''
      tell('pressed', '')
    }
    if (isUsers && event.type === 'click' && target) noteOwnPress(target)
    if (owner !== 'agent' || isUsers || !target) return
    if (event.type === 'pointerdown') notePress(target)
    if (event.type === 'click' && passage === 'pressed' && heldFiles.has(target)) {
      tellFile(event, target)
      return
    }
    const reason = reasonAgainst(target)
    const isAgreed = reason === SENDING_IS_USERS && ['pressed', 'code'].includes(passage)
    if (reason && !isAgreed) block(event, reason)
  }

  /** Chosen by the agent, and not yet told to the page. */
  const heldFiles = new WeakSet()

  /** The last press of some pages is the choice of a file. */
  function onChosen(event) {
    const field = targetOf(event)
    const isFile = field?.type === 'file' && isAgents(event)
    if (isFile) lastPress.seen = null
    if (!isFile || !isKept() || !sending.endsByFile(field)) return
    tellDeed('ending', controls.captionOf(field))
    block(event, SENDING_IS_USERS)
    if (judgesForms) heldFiles.add(field)
    // Its user chooses it themselves: the same one again would be no news.
    else if (event.type === 'change') field.value = ''
  }

  /** Once its user has approved of the application, a press there tells the page. */
  function tellFile(event, field) {
    block(event, null)
    heldFiles.delete(field)
    for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }))
  }

  function onKey(event) {
    if (!event.isTrusted) return
    if (owner === 'nobody' && event.type === 'keydown') takeOver(event)
    const target = targetOf(event)
    const isEnter = event.type === 'keydown' && event.key === 'Enter'
    const isPress = event.key === 'Enter' || event.key === ' '
    const isUsers = isOwn(event)
    if (isUsers && isPress && event.type === 'keydown') noteHand()
    if (isUsers && isEnter && isSecret(target)) noteEntry('登录')
    if (owner !== 'agent' || isUsers || passage === 'code') return
    const isButton = target?.matches(
      'button, a, [role=button], input[type=submit], input[type=image]',
    )
    if (event.key.length === 1 && isSecret(target)) block(event, SECRET_IS_USERS)
    else if (isPress && isButton && reasonAgainst(target)) block(event, reasonAgainst(target))
    else if (isPress && isButton && event.type === 'keydown') notePress(target)
  }

  function onTyping(event) {
    if (fills) fills = 'going on'
    lastPress.seen = null
    if (!event.isTrusted) return
    const isUsers = isOwn(event)
    if (owner === 'agent' && !isUsers) tellDeed(passage === 'code' ? 'proving' : 'filling')
    if (isUsers && event.timeStamp - typedAt > TYPING_MS) {
      typedAt = event.timeStamp
      tell('typed', '')
    }
  }

  /** What the page sends now follows from that. */
  function noteHand() {
    pressedIn = owner
    tell('hand', '')
  }

  /** What the user does from now on is their own. */
  function takeOver({ timeStamp }) {
    // A busy page hears of it much later.
    if (timeStamp - actedAt < LATE_MS) return
    owner = 'user'
    tell('taken', globalThis.opener ? 'with opener' : '')
  }

  /**
   * A page that is written anew loses all listeners; to add one that is there changes nothing.
   * @type {[string, (event: any) => unknown, boolean | AddEventListenerOptions][]}
   */
  const listeners = []
  /** @param {boolean | AddEventListenerOptions} options */
  function listen(type, listener, options = true) {
    listeners.push([type, listener, options])
    addEventListener(type, listener, options)
  }
  const newRoots = new MutationObserver(() => {
    for (const one of listeners) addEventListener(...one)
  })

  function observe() {
    newRoots.observe(document, { childList: true })
    const types = { attributeFilter: ['type'], attributeOldValue: true }
    shownPasswords.observe(document, { subtree: true, ...types })
  }
  observe()
  // A window that has just been opened keeps all this, but not its document, for its first page.
  for (const type of ['load', 'pointerdown']) listen(type, observe)

  const early = { capture: true, passive: false }
  for (const type of [...POINTERS, ...TOUCHES]) listen(type, onPointer, early)
  // What the user has copied is theirs.
  const isAgents = (event) => owner === 'agent' && event.isTrusted && !isOwn(event)
  listen('paste', (event) => isAgents(event) && block(event, PASTES), true)
  for (const type of KEYS) listen(type, onKey, true)
  listen('beforeinput', onTyping, true)
  listen('invalid', refusals.noteInvalid)
  for (const type of ['input', 'change']) {
    listen(type, () => owner === 'agent' && tell('filled', isFilledIn() ? 'in' : ''))
  }
  for (const type of ['input', 'change']) listen(type, onChosen, true)
  listen(`${channel} seen`, ({ detail }) => tell('form', detail))
  listen(`${channel} heard`, ({ detail }) => tell('heard', detail))
  // Some sites have one in place of a button, and scripts move it without a pointer.
  listen('input', ({ target }) => owner === 'agent' && target.type === 'range' && notePress(target))
  for (const type of ['change', 'focusout', 'paste']) {
    listen(type, (event) => noteSecret(targetOf(event)), true)
  }
  listen('focusin', (event) => isSecret(targetOf(event)), true)
  listen('pagehide', () => fields().forEach(noteSecret), true)

  /** Inputs are the agent's from now on. */
  function begins() {
    actedAt = Infinity
    pressedIn = ''
  }

  // ---- what the page sends

  /** Pages' own forms send nothing; one that leads on may do so with scripts. */
  listen(
    'submit',
    (event) => {
      fields().forEach(noteSecret)
      if (isLent) tell('used', '')
      const isUsers = owner === 'user' || pressedIn || isLent
      if (isUsers && event.timeStamp - leftAt.get(event.target) < TWICE_MS) {
        block(event, null)
        return
      }
      // Many forms are sent by the page's scripts, or not at all before they are right; an agent's is held back.
      if (isUsers)
        setTimeout(() => event.defaultPrevented || leftAt.set(event.target, event.timeStamp))
      if (isUsers && event.submitter) tell('submits', sending.meaningOf(event.submitter).caption)
      else if (isUsers) showForm()
      // Such a form only closes its window.
      const isWindow = (event.submitter?.formMethod || event.target.method) === 'dialog'
      if (!isHeld() || isWindow) return
      // Pressing a star is allowed, but sends nothing either.
      const isStar = event.submitter && sending.isStar(event.submitter)
      const isOnward = event.submitter && sending.leadsOn(event.submitter)
      const reason = judgesForms ? reasonAgainstForm(event) : !isOnward && SENDING_IS_USERS
      if (reason || isStar) block(event, isStar ? null : reason)
    },
    true,
  )
  listen(
    'shell-submit',
    (event) => {
      if (isLent) tell('used', '')
      if (isHeld() && !judgesForms) block(event, SENDING_IS_USERS)
    },
    true,
  )

  /** Neither lasting connections nor cookies are requests that the client could hold: the page's own world asks. */
  function judge(event, isCookie) {
    event.stopImmediatePropagation()
    const text = event.detail + decoded(event.detail)
    const told = values().filter((value) => text.includes(value))
    const isPress = ['proving', 'pressing', 'ending', 'approving'].includes(deed.kind)
    // Whoever approves of all that stands there says so in a word.
    const isApproval =
      !isCookie && deed.kind === 'approving' && performance.now() - deedAt < FOLLOWS_MS
    if (event.detail !== '' && told.length < 2 && !isApproval) return
    if (passage === 'pressed') tell('sent', event.detail === '' ? 'unclear' : 'yes')
    else if (isKept() && pressedIn !== 'user' && isPress) block(event, SENDING_IS_USERS)
    else if (!isKept() && !isCookie) tell('messaged', '')
  }
  listen(channel, (event) => judge(event, false), true)
  listen(`${channel} cookie`, (event) => judge(event, true), true)

  const decoded = (text) => {
    try {
      return decodeURIComponent(text)
    } catch {
      return ''
    }
  }

  const values = () =>
    [
      ...new Set(
        fields()
          .filter(({ type }) => !['checkbox', 'radio', 'file', 'submit', 'button'].includes(type))
          .map((field) => textIn(field).trim())
          .filter((text) => text.length > 1),
      ),
    ].slice(0, MOST_VALUES)

  // Until the client has answered, its own watch over requests is enough.
  tell('new', self === top ? 'page' : 'frame')
  listen('DOMContentLoaded', () => {
    // Its user has read by then what it had to say first.
    tellShown()
    if (isHeld()) fields().forEach(noteSecret)
  })

  /** A document that only says in a window what was wrong, and leads back, shows nothing itself. */
  function tellShown() {
    const isEmpty = !document.body?.innerText.trim() && usable().size === 0
    if (isEmpty) setTimeout(tellShown, SHOWS_MS)
    else tell('shown', fields().some(isSecret) ? 'secret' : '')
  }

  return {
    ...coverSecrets(everyElement, isSecret),
    /** By an agent that "acts", "looks", or finds the page as it "follows its user". */
    hold(isAnew = true, known = [], role = 'looks') {
      owner = 'agent'
      if (role === 'acts') begins()
      if (role === 'follows its user') pressedIn ||= 'agent'
      answers = known
      if (isAnew) refusal = null
      fields().forEach(noteSecret)
      return values()
    },
    /** What the agent does next; it forgets what was held back before. */
    begin(isFilling) {
      if (isFilling) begins()
      fills = isFilling ? 'begun' : ''
      refusal = null
      before = null
    },
    /** Answers why something was held back, if it was. */
    refusal() {
      const last = refusal
      refusal = null
      return last
    },
    hasMovedOn,
    hasRefused: refusals.hasRefused,
    asksForSecret,
    /** Some sites want a code before they take what has just been sent. */
    hasComeToAsk: () => !askedBefore && asksForSecret(),
    /** Nobody can be asked to press it, such as the button of a window that it has closed. */
    isEndingGone: () => ending !== null && !(ending.isConnected && ending.checkVisibility()),
    /** The run is over; the user need only touch the page to have it. */
    leave(isLate = false) {
      owner = 'nobody'
      actedAt = isLate ? performance.now() : -Infinity
    },
    /** None of the agent's inputs is on its way any more. */
    rest: () => void (actedAt = performance.now()),
    pass(kind) {
      passage = kind
      // What comes too late to pass is judged by that press, not by what was filled in before.
      if (kind === 'application') fills = ''
    },
    free: () => void (owner = 'user'),
    lend: (isOn) => void (isLent = isOn),
    values,
    /** Why no text goes where the keyboard is now. */
    whyNotType() {
      let field = document.activeElement
      while (field?.shadowRoot?.activeElement) field = field.shadowRoot.activeElement
      return document.hasFocus() && isSecret(field) ? SECRET_IS_USERS : null
    },
    links: () =>
      [...everyElement()]
        .filter((one) => one.matches('a[href], area[href], iframe[src]'))
        .map((one) => one.href || one.src),
  }
}

/**
 * What an agent may do to the elements of a page. It runs in an isolated world, where the page's own
 * scripts can neither see it nor change what it stands on.
 */
export default function agentHands() {
  const SUBMITS = '提交操作请由用户确认并手动完成'
  const MOVED = '页面布局仍在变化，请重新观察后操作'
  /** A page may first check its form, then send it. */
  const AFTERMATH_MS = 1000
  const TEXT_TYPES = ['text', 'search', 'email', 'tel', 'url', 'number']
  const FIELDS = 'input:not([type=hidden]), select, textarea'
  const LONGEST_ACTION_MS = 20_000
  const BUTTONS = 'button, [role=button], input'
  const CHOICES =
    'input[type=checkbox], input[type=radio], [role=checkbox], [role=radio], [role=switch], [role=option]'
  const submitWords = /提交|确认投递|发送申请|submit|sendapplication|applynow/
  const passwordWords = /密码|口令|passw|pwd/i
  const codeWords =
    /验证码|校验码|动态码|短信码|一次性|one-time|otp|yzm|captcha|verification.?code|(verify|check|sms).?code/i
  const passwordCaption = /(密码|口令|password)[\s:：*]*$/i
  const codeCaption = /(验证码|校验码|动态码|短信码|captcha|verification code)[\s:：*]*$/i

  /** The click under way: what it is meant for, and whether that has received it. */
  let click = null
  let refusal = null
  let guardedUntil = 0

  const block = (event, reason) => {
    event.preventDefault()
    event.stopImmediatePropagation()
    refusal ??= reason
  }
  /** As things are drawn: what a page hands to a component lies where the component puts it. */
  const parentOf = (node) =>
    node.assignedSlot ?? node.parentElement ?? node.getRootNode().host ?? null

  function* upFrom(element) {
    for (let at = element; at; at = parentOf(at)) yield at
  }

  // ---- what submits

  /** Sites put blanks between the two characters of a button, and pages may hide others there. */
  const reads = (texts) =>
    submitWords.test(
      texts
        .filter(Boolean)
        .join(' ')
        .normalize('NFKC')
        .replace(/[\s\p{Cf}]/gu, '')
        .toLowerCase(),
    )

  /** Names that are no text of the element: of its icon, of its tooltip, of another element. */
  function* hiddenNames(element) {
    for (const id of (element.getAttribute('aria-labelledby') ?? '').split(/\s+/)) {
      yield id && element.getRootNode().getElementById?.(id)?.textContent
    }
    for (const one of [
      element,
      ...element.querySelectorAll('[alt], [title], [aria-label], title'),
    ]) {
      yield* ['alt', 'title', 'aria-label'].map((name) => one.getAttribute(name))
      if (one.localName === 'title') yield one.textContent
    }
    for (const part of ['::before', '::after']) yield getComputedStyle(element, part).content
  }

  function isSubmitButton(element) {
    const { localName, type } = element
    if (localName === 'button') return type === 'submit' && Boolean(element.form)
    if (localName === 'input') return type === 'submit' || type === 'image'
    return localName === 'label' && Boolean(element.control) && isSubmitButton(element.control)
  }

  function saysSubmit(element) {
    if (reads([element.innerText, element.getAttribute('aria-label'), element.value])) return true
    return !element.matches(CHOICES) && reads([...hiddenNames(element)])
  }

  function submits(element) {
    const ancestors = [...upFrom(element)]
    const button = ancestors.find((one) => one.matches(BUTTONS))
    return ancestors.some(isSubmitButton) || (Boolean(button) && saysSubmit(button))
  }

  // ---- the click

  /** Sites draw boxes and circles of their own over the real ones, within the label that ticks them. */
  const labelsOf = (element) =>
    element.matches('input[type=checkbox], input[type=radio]') ? [...element.labels] : []

  function boxOf(element) {
    const box = element.getBoundingClientRect()
    const drawn = element.nextElementSibling
    const isDrawn = labelsOf(element).some((label) => label.contains(drawn))
    return (box.width === 0 || box.height === 0) && isDrawn ? drawn.getBoundingClientRect() : box
  }

  /** Whether a click there is one on the element; a link within its label leads elsewhere. */
  function takesClickOn(element, path) {
    if (path.includes(element)) return true
    const label = path.findIndex((one) => labelsOf(element).includes(one))
    return label >= 0 && !path.slice(0, label).some((one) => one.matches?.('a, button, input'))
  }

  /** The page may have moved since the click was aimed, so its events are looked at as they come. */
  function watchClick(event) {
    if (!click || !event.isTrusted) return
    const path = event.composedPath()
    const target = path.find((node) => node.nodeType === Node.ELEMENT_NODE)
    if (target && submits(target)) block(event, SUBMITS)
    else if (click.arrived) return
    else if (takesClickOn(click.element, path)) click.arrived = event.type === 'click'
    // A list that closes when the button goes down lets the rest of the click fall through.
    else if (event.type === 'click') block(event, null)
    else if (event.type.endsWith('down')) block(event, MOVED)
  }
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click']) {
    addEventListener(type, watchClick, true)
  }
  addEventListener(
    'submit',
    (event) => {
      if (performance.now() < guardedUntil) block(event, SUBMITS)
    },
    true,
  )

  function topmostFor(element, x, y) {
    const root = element.getRootNode()
    let hit = root.elementFromPoint(x, y)
    // A text that a component was given counts as the component, not as the part that shows it.
    if (hit && hit === root.host) [hit] = root.elementsFromPoint(x, y)
    while (hit?.shadowRoot) {
      const inner = hit.shadowRoot.elementFromPoint(x, y)
      if (!inner || inner === hit || inner.getRootNode() !== hit.shadowRoot) break
      hit = inner
    }
    return hit
  }

  /** `name` is the browser's own reading, which also knows what components keep to themselves. */
  function aim(element, name) {
    if (!element.isConnected || element.matches(':disabled')) throw new Error('元素不可点击')
    const isNamed = !element.matches(`${CHOICES}, ${FIELDS}`) && reads([name])
    if (isNamed || submits(element) || saysSubmit(element)) throw new Error(SUBMITS)
    element.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' })
    const box = boxOf(element)
    if (box.width === 0 || box.height === 0) throw new Error('元素不可见')
    if (element.ownerDocument !== document) throw new Error('跨 iframe 点击请由用户接管')
    const { innerWidth: width, innerHeight: height } = window
    const x = Math.min(Math.max(box.x + box.width / 2, 0), width - 1)
    const y = Math.min(Math.max(box.y + box.height / 2, 0), height - 1)
    const hit = topmostFor(element, x, y)
    if (!takesClickOn(element, [...upFrom(hit)])) throw new Error('元素被遮挡')
    if (submits(hit)) throw new Error(SUBMITS)
    return { x, y, width, height }
  }

  // ---- text fields

  /** What a person reads before a field that no label is tied to. */
  function captionBefore(field) {
    let around = field.parentElement
    for (let up = 0; around && up < 3; up++, around = around.parentElement) {
      // The text may be that of an earlier field.
      if (around.querySelector(FIELDS) !== field) return ''
      const range = document.createRange()
      range.setStart(around, 0)
      range.setEndBefore(field)
      const text = String(range).trim()
      if (text) return text
    }
    return ''
  }

  function isAbout(field, words, caption) {
    const names = ['name', 'id', 'placeholder', 'autocomplete'].map((name) =>
      field.getAttribute(name),
    )
    if (words.test(names.filter(Boolean).join(' '))) return true
    const labels = [...(field.labels ?? [])].map((label) => label.innerText)
    const own = [...labels, field.getAttribute('aria-label'), field.title].filter(Boolean)
    if (own.length === 0 && !field.placeholder) own.push(captionBefore(field))
    return own.some((text) => caption.test(text))
  }

  /** Also one that the page shows in the clear, or hides by its style alone. */
  const isPassword = (field) =>
    field.type === 'password' ||
    getComputedStyle(field).webkitTextSecurity !== 'none' ||
    isAbout(field, passwordWords, passwordCaption)

  function* passwordsIn(root) {
    for (const element of root.querySelectorAll('*')) {
      if (element.localName === 'input' && isPassword(element)) yield element
      if (element.shadowRoot) yield* passwordsIn(element.shadowRoot)
    }
  }

  function checkField(field) {
    if (!field.isConnected || field.matches(':disabled') || field.readOnly) {
      throw new Error('字段不可编辑')
    }
    const isInput = field.localName === 'input'
    if (!isInput && field.localName !== 'textarea') throw new Error('请使用文本输入框')
    const isHidden = getComputedStyle(field).webkitTextSecurity !== 'none'
    if (isHidden || (isInput && !TEXT_TYPES.includes(field.type))) {
      throw new Error('密码、验证码和特殊输入请由用户填写')
    }
    if (isPassword(field) || isAbout(field, codeWords, codeCaption)) {
      throw new Error('登录或验证码请由用户填写')
    }
  }

  /** Where the text begins that is in view now; what always is in view, like a fixed header, is no sign of it. */
  function whereToRead() {
    let found = []
    let isPast = false
    for (const element of document.querySelectorAll(
      `${FIELDS}, button, a, [role], h1, h2, h3, p`,
    )) {
      const { bottom, top, height } = element.getBoundingClientRect()
      if (height === 0) continue
      if (isPast && bottom > 0 && top < innerHeight) found = [element]
      isPast = bottom <= 0
    }
    return found
  }

  return {
    whereToRead,
    /** Until `end`, and a moment longer, no form of the page is sent. */
    begin() {
      refusal = null
      guardedUntil = performance.now() + LONGEST_ACTION_MS
    },
    /** Answers why something was held back, if it was. */
    end() {
      click = null
      guardedUntil = performance.now() + AFTERMATH_MS
      return refusal
    },
    /** The page is the user's again, who may send what they like. */
    release() {
      click = null
      guardedUntil = 0
    },
    aim,
    expectClick(element) {
      click = { element, arrived: false }
    },
    passwords: () => [...passwordsIn(document)],
    enterField(field) {
      checkField(field)
      field.scrollIntoView({ block: 'center', behavior: 'instant' })
      field.focus()
      field.select()
      if (field.getRootNode().activeElement !== field) throw new Error('字段无法聚焦')
    },
    choose(select, value) {
      if (select.localName !== 'select' || select.matches(':disabled')) {
        throw new Error('不是原生下拉框')
      }
      const isOffered = [...select.options].some(
        (option) => option.value === value && !option.matches(':disabled'),
      )
      if (!isOffered) throw new Error('选项不存在')
      select.value = value
      select.dispatchEvent(new Event('input', { bubbles: true }))
      select.dispatchEvent(new Event('change', { bubbles: true }))
      if (select.value !== value) throw new Error('下拉选项读回失败')
    },
  }
}

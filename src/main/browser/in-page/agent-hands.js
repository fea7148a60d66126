import pageControls from '@/platform/page-controls/controls.js'
import pageSending from '@/platform/page-controls/sending.js'
import { SECRET_IS_USERS, SENDING_IS_USERS } from '@/platform/page-controls/users-part.js'

/**
 * What an agent may do to the elements of a page. It runs in an isolated world, where the page's own
 * scripts can neither see it nor change what it stands on.
 */
export default function agentHands() {
  const { isSecret } = pageControls()
  const { CHOICES, reads, saysSubmit, submits, upFrom } = pageSending()
  const MOVED = '页面布局仍在变化，请重新观察后操作'
  const TEXT_TYPES = ['text', 'search', 'email', 'tel', 'url', 'number']
  const FIELDS = 'input:not([type=hidden]), select, textarea'

  /**
   * The click under way: what it is meant for, and whether that has received it.
   * @type {{ element: Element, arrived: boolean } | null}
   */
  let click = null
  /** @type {string | null} */
  let astray = null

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

  const block = (event) => {
    event.preventDefault()
    event.stopImmediatePropagation()
  }

  /** The page may have moved since the click was aimed, so its events are looked at as they come. */
  function watchClick(event) {
    if (!click || !event.isTrusted || click.arrived) return
    const path = event.composedPath()
    const target = path.find((node) => node.nodeType === Node.ELEMENT_NODE)
    if (takesClickOn(click.element, path)) {
      click.arrived = event.type === 'click'
      return
    }
    const isSending = Boolean(target) && submits(target)
    // A list that closes when the button goes down lets the rest of the click fall through.
    if (!isSending && event.type.endsWith('up')) return
    block(event)
    if (isSending) astray = SENDING_IS_USERS
    else if (event.type.endsWith('down')) astray = MOVED
  }
  for (const type of ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click']) {
    addEventListener(type, watchClick, true)
  }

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
    if (isNamed || submits(element) || saysSubmit(element)) throw new Error(SENDING_IS_USERS)
    element.scrollIntoView({ block: 'center', inline: 'center', behavior: 'instant' })
    const box = boxOf(element)
    if (box.width === 0 || box.height === 0) throw new Error('元素不可见')
    if (element.ownerDocument !== document) throw new Error('跨 iframe 点击请由用户接管')
    const { innerWidth: width, innerHeight: height } = window
    const x = Math.min(Math.max(box.x + box.width / 2, 0), width - 1)
    const y = Math.min(Math.max(box.y + box.height / 2, 0), height - 1)
    const hit = topmostFor(element, x, y)
    if (!takesClickOn(element, [...upFrom(hit)])) throw new Error('元素被遮挡')
    if (submits(hit)) throw new Error(SENDING_IS_USERS)
    return { x, y, width, height }
  }

  // ---- text fields

  function* secretsIn(root) {
    for (const element of root.querySelectorAll('*')) {
      if (isSecret(element)) yield element
      if (element.shadowRoot) yield* secretsIn(element.shadowRoot)
    }
  }

  function checkField(field) {
    if (!field.isConnected || field.matches(':disabled') || field.readOnly) {
      throw new Error('字段不可编辑')
    }
    const isInput = field.localName === 'input'
    if (!isInput && field.localName !== 'textarea') throw new Error('请使用文本输入框')
    const isHidden = getComputedStyle(field).getPropertyValue('-webkit-text-security') !== 'none'
    if (isHidden || (isInput && !TEXT_TYPES.includes(field.type))) {
      throw new Error('密码、验证码和特殊输入请由用户填写')
    }
    if (isSecret(field)) {
      throw new Error(SECRET_IS_USERS)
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
    aim,
    expectClick(element) {
      click = { element, arrived: false }
      astray = null
    },
    /** Answers why the click did not reach what it was meant for. */
    endClick() {
      click = null
      return astray
    },
    secrets: () => [...secretsIn(document)],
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

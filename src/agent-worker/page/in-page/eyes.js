/**
 * Reads a page as a person sees it, and finds where a person would click. It runs in an isolated
 * world, beside the page's own scripts, and only looks: what is done to the page comes as input.
 */
export default function pageEyes(controls) {
  const { parentOf, textOf, textBefore, hasCaption, captionOf, isSecret, boxesWith } = controls
  const FIELDS = 'input:not([type=hidden]), select, textarea'
  const NATIVE = `${FIELDS}, button, a[href], summary`
  const NOTHING = 'script, style, noscript, template, head, option, datalist'
  const ROLES =
    /^(textbox|searchbox|combobox|button|link|checkbox|radio|switch|spinbutton|slider|tab|menuitem|menuitemradio|menuitemcheckbox|option)$/
  const INPUTS = {
    checkbox: 'checkbox',
    radio: 'radio',
    file: 'file',
    range: 'slider',
    number: 'spinbutton',
    search: 'searchbox',
    submit: 'button',
    button: 'button',
    reset: 'button',
    image: 'button',
  }
  const MARKED =
    /(^|[-_ ])(is-)?(active|checked|selected|sel|current|cur|chosen|picked|on)($|[-_ ])/i
  const FIELD_ROLES = /slider|spinbutton|textbox|searchbox|combobox|switch/
  const SMALLEST = 3
  const LONGEST_AREA = 800
  const LONGEST_CHOICE = 24
  /** What stands in a field only as long as nothing has been chosen. */
  const PROMPT =
    /^[-—\s]*(?!.*(上传|文件|附件|图片))(请|选择|输入|点击|(最多|至多|未|待|去)可?(选|填|设置|完善)|(please )?(select|choose|enter)\b)/i
  /** Says how to give a file, not which one. */
  const UPLOAD =
    /^[+＋\s]*((点击|选择|浏览|添加|本地)*上传|浏览|(点击|选择|浏览|添加|本地)+(?=.))(文件|附件|图片|照片)?$/
  /** Transitions that move nothing. */
  const PAINT = /color|shadow|background|border|outline|filter|fill|stroke/

  const numbers = new WeakMap()
  const elements = new Map()
  let last = 0

  function numberOf(element) {
    const known = numbers.get(element)
    if (known) return known
    last += 1
    numbers.set(element, last)
    elements.set(last, new WeakRef(element))
    return last
  }

  /** By what the page said when it was last read: the names of its parts, in their order. */
  let read = []
  const MOSTLY_SAME = 0.6

  /** Some pages draw everything anew at each change: the same part of the same page takes over. */
  function successorOf(ref) {
    const at = read.findIndex((node) => node.ref === ref)
    if (at < 0) return undefined
    const items = look()
    const now = list(items)
    const names = new Set(now.map(({ name }) => name))
    const known = read.filter(({ name }) => names.has(name))
    if (known.length < read.length * MOSTLY_SAME) return undefined
    const { name } = read[at]
    const placesIn = (nodes) => nodes.flatMap((node, place) => (node.name === name ? place : []))
    const [old, same] = [placesIn(read), placesIn(now)]
    if (old.length === same.length) return items[same[old.indexOf(at)]].element
    // What shows its value as its name is known by its place alone.
    return now.length === read.length ? items[at].element : undefined
  }

  /** The element of a reference, wherever it is now. */
  function elementOf(ref) {
    const element = elements.get(Number(ref))?.deref()
    if (element?.isConnected) return element
    const successor = successorOf(String(ref))
    if (successor) elements.set(Number(ref), new WeakRef(successor))
    return successor
  }

  function find(ref) {
    const element = elementOf(ref)
    if (element) return element
    throw new Error(`没有 ${ref} 这个元素，网页内容可能已经变化，请重新 observe`)
  }

  const tidy = (text) =>
    String(text ?? '')
      .replace(/\s+/g, ' ')
      .trim()
  const isElement = (node) => node?.nodeType === Node.ELEMENT_NODE
  const isChoice = (element) => element.matches('input[type=checkbox], input[type=radio]')
  const isFile = (element) => element.matches('input[type=file]')

  // ---- the page as it is drawn: through components, and through frames of the same site

  function documentIn(frame) {
    try {
      return frame.contentDocument
    } catch {
      return null
    }
  }

  /** What listens to clicks, and roots that components keep to themselves: the browser tells. */
  const listening = new WeakSet()
  const closedRoots = new WeakMap()
  const rootOf = (element) => element.shadowRoot ?? closedRoots.get(element)

  /** A part of the page that answers to clicks; whole forms and pages listen for other reasons. */
  const isTouchable = (element) =>
    listening.has(element) &&
    element.localName !== 'label' &&
    !element.querySelector('input:not([type=file]), select, textarea') &&
    element.textContent.length < LONGEST_AREA

  function childrenOf(node) {
    if (node.matches('iframe, frame')) {
      const body = documentIn(node)?.body
      return body ? [body] : []
    }
    if (rootOf(node)) return rootOf(node).childNodes
    const given = node.localName === 'slot' ? node.assignedNodes() : []
    return given.length > 0 ? given : node.childNodes
  }

  const frameOf = (element) => element.ownerDocument.defaultView?.frameElement ?? null
  const outOf = (element) => parentOf(element) ?? frameOf(element)

  function* upFrom(element) {
    for (let at = element; at; at = outOf(at)) yield at
  }

  function fieldsIn(element) {
    const found = [...element.querySelectorAll(FIELDS)]
    return element.matches(FIELDS) ? [element, ...found] : found
  }

  /** Sites hide the real control and draw another: this is what stands for it on the page. */
  function drawnFor(element) {
    const hasSize = (one) => {
      const { width, height } = one.getBoundingClientRect()
      return width >= SMALLEST && height >= SMALLEST
    }
    if (hasSize(element)) return element
    if (!element.matches(FIELDS)) return element
    const label = [...(element.labels ?? [])].find((one) => one.contains(element) && hasSize(one))
    if (label) return label
    for (const at of upFrom(parentOf(element))) {
      if (fieldsIn(at).length > 1) break
      if (hasSize(at)) return at
    }
    return [...(element.labels ?? [])].find(hasSize) ?? element
  }

  /** Where a text with all its forms is written; in a frame that is the whole page. */
  const isEditor = (element) =>
    element.isContentEditable &&
    (element.localName === 'body' || !parentOf(element)?.isContentEditable)

  // ---- what things are

  function roleOf(element, isWithin) {
    const { localName } = element
    if (localName === 'input') {
      if (element.getAttribute('role') === 'switch') return 'switch'
      if (element.getAttribute('role') === 'combobox') return 'combobox'
      return INPUTS[element.type] ?? 'textbox'
    }
    if (localName === 'textarea') return 'textbox'
    if (localName === 'select') return 'combobox'
    const role = element.getAttribute('role')
    if (isEditor(element)) return 'textbox'
    if (isWithin) return ''
    if (ROLES.test(role)) return element.querySelector(NATIVE) ? '' : role
    if (localName === 'button' || localName === 'summary') return 'button'
    return element.matches('a[href]') ? 'link' : ''
  }

  /** The frame drawn around a field, which often shows what was chosen beside the field itself. */
  function boxOf(field) {
    const own = field.getBoundingClientRect()
    for (const at of upFrom(parentOf(field))) {
      const { height } = at.getBoundingClientRect()
      const isRow = fieldsIn(at).length > 1 || height > Math.max(60, own.height * 3)
      if (isRow || hasCaption(at)) return null
      const { borderTopWidth, boxShadow, backgroundColor } = getComputedStyle(at)
      const isDrawn = boxShadow !== 'none' || parseFloat(borderTopWidth) > 0
      if (isDrawn || !/^rgba\(.*, 0\)$|transparent/.test(backgroundColor)) return at
    }
    return null
  }

  /** What can be read in a node; within a frame, without what opens beside it. */
  function shownIn(node, frame) {
    if (node.nodeType === Node.TEXT_NODE) return tidy(node.data)
    if (!isElement(node)) return ''
    if (!node.checkVisibility({ opacityProperty: true, visibilityProperty: true })) return ''
    const own = node.getBoundingClientRect()
    if (frame && own.width > 0 && !isMiddleIn(own, frame)) return ''
    return tidy([...childrenOf(node)].map((one) => shownIn(one, frame)).join(' '))
  }

  const isMiddleIn = (own, whole) => {
    const [x, y] = [own.x + own.width / 2 - whole.x, own.y + own.height / 2 - whole.y]
    return x >= 0 && y >= 0 && x <= whole.width && y <= whole.height
  }

  function valueOf(element) {
    if (isSecret(element)) return element.value || element.textContent ? '[密码]' : ''
    if (element.localName === 'select') {
      return [...element.selectedOptions].map(({ text }) => tidy(text)).join('、')
    }
    if (isFile(element)) return [...element.files].map(({ name }) => name).join('、')
    if (isChoice(element)) return ''
    if (!element.matches(FIELDS)) {
      if (element.isContentEditable) return tidy(element.innerText)
      return element.getAttribute('aria-valuetext') ?? element.getAttribute('aria-valuenow') ?? ''
    }
    if (element.value) return element.value
    const box = boxOf(element)
    const isList =
      element.readOnly ||
      element.matches('[role=combobox], [type=search]') ||
      box?.querySelector('[class*=tag], [class*=chip], [class*=selected]')
    const shown = box && isList ? shownIn(box) : ''
    return PROMPT.test(shown) ? '' : shown
  }

  /** How something looked before it was chosen; some pages tell it by nothing but colours. */
  const plainLooks = new WeakMap()
  const LOOK = ['backgroundColor', 'borderTopColor', 'color', 'fontWeight', 'boxShadow']

  function lookOf(element) {
    const around = [...upFrom(element)].slice(0, 3)
    const styles = around.flatMap((one) => LOOK.map((name) => getComputedStyle(one)[name]))
    const inside = [...element.querySelectorAll('*')].map((one) => one.getAttribute('class'))
    return [...styles, ...inside].join()
  }

  /** Of things without any mark for it, the class often tells which one is chosen. */
  function isMarked(element) {
    const plain = plainLooks.get(element)
    if (plain !== undefined && plain !== lookOf(element)) return true
    const text = textOf(element)
    for (const at of upFrom(element)) {
      if (textOf(at) !== text) return false
      if (MARKED.test(at.getAttribute('class') ?? '')) return true
    }
    return false
  }

  function statesOf(element, role) {
    const says = (name) => element.getAttribute(`aria-${name}`) === 'true'
    const isOn = isChoice(element) ? element.checked : says('checked') || says('pressed')
    return [
      (element.matches(':disabled') || says('disabled')) && 'disabled',
      (element.required || says('required')) && 'required',
      isOn && 'checked',
      (says('selected') || (role === 'clickable' && isMarked(element))) && 'selected',
      says('expanded') && 'expanded',
    ].filter(Boolean)
  }

  /** Something to tell an icon by: it may be a switch with its caption beside it. */
  const iconName = (element) => tidy(`${textBefore(element).slice(0, 30)} ${iconHint(element)}`)

  function iconHint(element) {
    const titled = element.querySelector('[aria-label], [title], title')
    const name =
      element.getAttribute('aria-label') ||
      element.getAttribute('title') ||
      element.getAttribute('alt') ||
      titled?.getAttribute('aria-label') ||
      titled?.getAttribute('title') ||
      titled?.textContent
    if (name) return tidy(name)
    const classes = [element, ...element.querySelectorAll('*'), parentOf(element)].map((one) =>
      tidy(one?.getAttribute('class')),
    )
    return `图标 ${classes.find(Boolean)?.split(' ').at(-1) ?? ''}`.trim()
  }

  // ---- looking

  /** Everything to be read or used, in reading order. */
  function look(root = document.body) {
    const items = []

    function text(node, { element, hand, control, label }) {
      const said = tidy(node.data)
      if (!said) return
      const isFree = hand && !control && !label
      items.push({ element, text: said, role: isFree ? 'clickable' : '' })
    }

    function field(element, role) {
      items.push({ element, text: '', role })
    }

    /** Forms hide the real file field or box, and show something else in its place. */
    function hiddenFields(element) {
      if (fieldsIn(element).length !== 1 || textOf(element)) return
      const [only] = fieldsIn(element)
      const isDrawn = isFile(only) || (isChoice(only) && only.labels.length > 0)
      if (isDrawn && drawnFor(only).checkVisibility()) field(only, roleOf(only, false))
    }

    function visit(node, around) {
      if (node.nodeType === Node.TEXT_NODE) {
        text(node, around)
        return
      }
      if (!isElement(node) || node.matches(NOTHING)) return
      const style = getComputedStyle(node)
      if (style.display === 'none') {
        hiddenFields(node)
        return
      }
      const role = roleOf(node, Boolean(around.control))
      const isField = node.matches(FIELDS)
      if (!isField && style.opacity === '0' && !node.querySelector('input')) return
      const isHidden = style.visibility !== 'visible'
      const isArea = isTouchable(node)
      const area = isArea ? node : around.area
      const hand = (style.cursor === 'pointer' || area) && style.pointerEvents !== 'none'
      if (role && (!isHidden || isFile(node))) {
        field(node, role)
        if (isField || node.isContentEditable) return
      }
      const label = node.localName === 'label' && node.control ? node : around.label
      const control = role ? node : around.control
      if (node.matches('iframe, frame') && !documentIn(node) && node.src) {
        items.push({ element: node, text: `内嵌的另一个网站：${node.src}`, role: '' })
        return
      }
      const children = [...childrenOf(node)]
      const isIcon =
        node.matches('svg, img, canvas') || (!children.some(isElement) && !textOf(node))
      if (isIcon) {
        const { width, height } = node.getBoundingClientRect()
        // The drawn box or circle before a text does what the text does.
        const said = area && area !== node ? textOf(area) : ''
        const isPart = said !== '' && said.length < LONGEST_CHOICE
        const isFree = hand && !isHidden && !control && !label && !isPart && node.checkVisibility()
        if (isFree && width >= SMALLEST && height >= SMALLEST) field(node, 'clickable')
        return
      }
      if (control && !node.querySelector(FIELDS)) return
      const inner = { element: node, hand, control, label, area }
      for (const child of children) if (!isHidden || isElement(child)) visit(child, inner)
    }

    if (root) visit(root, { element: root })
    // Arrows and prompts within the frame of a field do what the field itself does.
    const boxes = new Set(
      items.flatMap(({ element }) => (element.matches(FIELDS) && boxOf(element)) || []),
    )
    const isPart = (element) => [...upFrom(element)].slice(0, 6).some((at) => boxes.has(at))
    return items.filter(({ element, role }) => role !== 'clickable' || !isPart(element))
  }

  /** An example of what to write tells fields of one row apart. */
  function fieldName(element) {
    const isFrame = element.localName === 'body' && frameOf(element)
    const isAlone = element.isContentEditable && frameOf(element)
    const caption = captionOf(isFrame || element) || (isAlone ? captionOf(isAlone) : '')
    const example = tidy(element.getAttribute('placeholder'))
    const isNew = example && !PROMPT.test(example) && !caption.includes(example)
    return isNew && caption ? `${caption} ${example}` : caption
  }

  /** A list drawn as a button has its caption as its name and shows what was chosen. */
  function besideName(element) {
    const said = textOf(element)
    const name = tidy(element.getAttribute('aria-label'))
    return name && said && !name.includes(said) && !said.includes(name) ? said : ''
  }

  /** A list that shows nothing yet goes by its caption. */
  const listName = (element, text) => {
    if (UPLOAD.test(text)) return textBefore(element) ? `${text}（${textBefore(element)}）` : text
    return (PROMPT.test(text) && textBefore(element)) || text
  }

  const nameOf = (element, role, text) => {
    if (text) return UPLOAD.test(text) ? listName(element, text) : text
    if (element.matches(FIELDS) && INPUTS[element.type] !== 'button') return fieldName(element)
    if (element.isContentEditable) return fieldName(element)
    if (FIELD_ROLES.test(role)) return captionOf(element)
    return (
      tidy(element.getAttribute('aria-label')) ||
      textOf(element) ||
      tidy(element.value) ||
      iconName(element)
    )
  }

  /** Offered by the page itself; others show theirs when they are opened. */
  function optionsOf(element) {
    if (element.localName !== 'select') return undefined
    return [...element.options].filter(({ disabled }) => !disabled).map(({ text }) => tidy(text))
  }

  const isInline = (element) => /^(inline|contents)/.test(getComputedStyle(element).display)

  function blockOf(element) {
    for (const at of upFrom(element)) if (!isInline(at)) return at
    return element
  }

  /** Stars and the like have no names: their places tell them apart. */
  function numberRows(nodes) {
    const isOfRow = (one, other) => one?.ref && one.role === other.role && one.name === other.name
    for (let from = 0; from < nodes.length; from++) {
      const first = nodes[from]
      let end = from + 1
      while (isOfRow(nodes[end], first)) end++
      if (first.ref && end - from >= 3 && !FIELD_ROLES.test(first.role)) {
        const row = nodes.slice(from, end)
        const caption = textBefore(find(first.ref)) || first.name
        for (const [at, one] of row.entries()) one.name = `${caption} ${at + 1}/${row.length}`
        from = end - 1
      }
    }
    return nodes
  }

  /** What there is to read and to use, each with its name. */
  function list(items = look()) {
    const nodes = items.map(({ element, text, role }) => {
      const ref = String(numberOf(element))
      if (role === 'clickable' && PROMPT.test(text)) {
        return { ref, role: 'combobox', name: listName(element, text) }
      }
      if (!role) return { block: numberOf(blockOf(element)), role, name: text }
      return {
        ref,
        role,
        name: nameOf(element, role, text),
        value:
          role === 'clickable' ? '' : role === 'button' ? besideName(element) : valueOf(element),
        states: statesOf(element, role),
        options: optionsOf(element),
      }
    })
    // An icon beside a field is a part of it; alone in its row it goes by the row's caption.
    const named = new Set(
      nodes.filter(({ role }) => FIELD_ROLES.test(role)).map(({ name }) => name),
    )
    for (const node of nodes) {
      const [, caption, hint] = /^(.*) (图标 .*)$/.exec(node.name) ?? []
      if (node.ref && named.has(caption)) node.name = hint
    }
    return numberRows(nodes)
  }

  function readPage() {
    read = list()
    const isReady = document.readyState !== 'loading'
    return { url: location.href, title: document.title, isReady, nodes: read }
  }

  const fileFields = () =>
    look()
      .filter(({ element }) => isFile(element) && !element.matches(':disabled'))
      .map(({ element }) => ({ ref: String(numberOf(element)), name: fieldName(element) }))

  /** Many pages keep still and have one part that moves. */
  function scroll(by) {
    const canMove = ({ scrollHeight, clientHeight }) => scrollHeight > clientHeight + 4
    const page = document.scrollingElement
    const parts = [...document.querySelectorAll('*')].filter(
      (one) => canMove(one) && /auto|scroll/.test(getComputedStyle(one).overflowY),
    )
    const largest = parts.toSorted((one, other) => other.clientHeight - one.clientHeight)[0]
    const moving = canMove(page) || !largest ? page : largest
    moving.scrollBy({ top: by, behavior: 'instant' })
  }

  // ---- places

  /** A text may stand loosely in something much larger. */
  function rectOf(element) {
    const own = [...element.childNodes].find(
      (node) => node.nodeType === Node.TEXT_NODE && tidy(node.data),
    )
    if (!own || element.matches(NATIVE)) return element.getBoundingClientRect()
    const range = element.ownerDocument.createRange()
    range.selectNodeContents(own)
    return range.getBoundingClientRect()
  }

  /** Where something is in the whole page's view, whatever frame it lies in. */
  function placeOf(element) {
    let { x, y, width, height } = rectOf(element)
    for (let frame = frameOf(element); frame; frame = frameOf(frame)) {
      const around = frame.getBoundingClientRect()
      x += around.x + frame.clientLeft
      y += around.y + frame.clientTop
    }
    return { x, y, width, height }
  }

  function topmostAt(x, y) {
    let root = document
    let [left, top] = [x, y]
    for (;;) {
      const hit = root.elementFromPoint(left, top)
      if (!hit) return null
      if (hit.shadowRoot && root !== hit.shadowRoot) {
        const inner = hit.shadowRoot.elementFromPoint(left, top)
        if (!inner || inner === hit || inner.getRootNode() !== hit.shadowRoot) return hit
        root = hit.shadowRoot
        continue
      }
      const within = hit.matches('iframe, frame') && documentIn(hit)
      if (!within) return hit
      const around = hit.getBoundingClientRect()
      left -= around.x + hit.clientLeft
      top -= around.y + hit.clientTop
      root = within
    }
  }

  /** Whether a click on what lies there is one on the element: on a part, its label or its cover. */
  function belongsTo(hit, element) {
    const path = [...upFrom(hit)]
    const at = path.indexOf(element)
    const labels = [...(element.labels ?? [])]
    const end = at >= 0 ? at : path.findIndex((one) => labels.includes(one))
    const others = (part) =>
      part.some((one) => one !== element && one.matches('a[href], button, input, select, textarea'))
    if (end >= 0) return !others(path.slice(0, end))
    const own = [...upFrom(element)]
    const shared = path.findIndex((one) => own.includes(one))
    if (shared < 0 || others(path.slice(0, shared))) return false
    const around = path[shared]
    if (!element.matches(FIELDS) && !element.isContentEditable) return false
    const { height } = around.getBoundingClientRect()
    return fieldsIn(around).length === 1 && height < 200
  }

  /** Wheels move their items behind a window instead of scrolling. */
  function wheelOf(element) {
    let isMoved = false
    for (const at of upFrom(element)) {
      const { overflowY, transform } = getComputedStyle(at)
      const { height } = at.getBoundingClientRect()
      if (overflowY !== 'visible' && height > 60) {
        return isMoved && /hidden|clip/.test(overflowY) && height < 600 ? at : null
      }
      isMoved ||= transform !== 'none'
    }
    return null
  }

  const SPOTS = [
    [0.5, 0.5],
    [0.2, 0.5],
    [0.05, 0.5],
    [0.8, 0.5],
    [0.5, 0.2],
    [0.5, 0.8],
    [0.1, 0.2],
    [0.95, 0.9],
  ]

  function spotOn(element) {
    const { x, y, width, height } = placeOf(drawnFor(element))
    for (const [right, down] of SPOTS) {
      const spot = { x: x + width * right, y: y + height * down }
      const isIn = spot.x >= 0 && spot.y >= 0 && spot.x < innerWidth && spot.y < innerHeight
      const hit = isIn && topmostAt(spot.x, spot.y)
      if (hit && belongsTo(hit, element)) return spot
    }
    return null
  }

  /** Where to click; the page moves only when the place is not in view. */
  function aim(ref) {
    const element = find(ref)
    if (element.matches(':disabled') || element.getAttribute('aria-disabled') === 'true') {
      throw new Error('这一项现在不能操作')
    }
    const spot = spotOn(element)
    if (spot) return spot
    const drawn = drawnFor(element)
    const wheel = wheelOf(drawn)
    const place = wheel && [wheel.scrollTop, wheel.scrollLeft]
    drawn.scrollIntoView({ block: 'center', inline: 'nearest', behavior: 'instant' })
    // To scroll within a wheel would tear it from its frame.
    if (wheel) [wheel.scrollTop, wheel.scrollLeft] = place
    const { width, height } = drawn.getBoundingClientRect()
    if (width === 0 || height === 0) throw new Error('这一项现在看不见')
    return spotOn(element)
  }

  function whatCovers(ref) {
    const { x, y, width, height } = placeOf(drawnFor(find(ref)))
    const hit = topmostAt(x + width / 2, y + height / 2)
    return hit ? textOf(hit).slice(0, 30) || hit.localName : ''
  }

  /** A spot beside the field that does nothing, within the same dialog or page. */
  function emptySpot(ref) {
    for (const around of upFrom(outOf(find(ref)))) {
      const { x, y, width, height } = placeOf(around)
      for (const [right, down] of [
        [0.99, 0.5],
        [0.01, 0.5],
        [0.5, 0.02],
        [0.5, 0.98],
        [0.99, 0.02],
        [0.99, 0.98],
      ]) {
        const spot = { x: x + width * right, y: y + height * down }
        const isIn = spot.x >= 0 && spot.y >= 0 && spot.x < innerWidth && spot.y < innerHeight
        const hit = isIn && topmostAt(spot.x, spot.y)
        const isQuiet =
          hit && hit.contains(around) && !hit.closest('label, a, button, [onclick], [tabindex]')
        if (isQuiet && getComputedStyle(hit).cursor !== 'pointer') return spot
      }
    }
    return null
  }

  /** The veil that a picker lays over the page closes it; what it covers is still the page. */
  function veilSpot() {
    for (const spot of [
      { x: innerWidth / 2, y: 12 },
      { x: 6, y: innerHeight / 2 },
      { x: innerWidth / 2, y: innerHeight - 12 },
    ]) {
      const hit = topmostAt(spot.x, spot.y)
      const { width, height } = hit?.getBoundingClientRect() ?? {}
      const isVeil = width >= innerWidth - 20 && height >= innerHeight - 20
      if (isVeil && !before.has(hit) && /fixed|absolute/.test(getComputedStyle(hit).position)) {
        return spot
      }
    }
    return null
  }

  // ---- changes

  const watched = new WeakSet()
  let changedAt = performance.now()
  const observer = new MutationObserver(() => (changedAt = performance.now()))
  function watch(root) {
    if (watched.has(root)) return
    watched.add(root)
    root.addEventListener('scroll', () => (changedAt = performance.now()), true)
    observer.observe(root, {
      subtree: true,
      childList: true,
      characterData: true,
      attributes: true,
    })
  }

  /** The page, and whatever it keeps in components and frames. */
  function everyRoot(root) {
    const inner = [...root.querySelectorAll('*')].map(
      (one) => rootOf(one) ?? (one.matches('iframe, frame') && documentIn(one)),
    )
    return [root, ...inner.filter(Boolean).flatMap(everyRoot)]
  }

  /** For how long nothing on the page has changed or moved. */
  function restsFor() {
    everyRoot(document).forEach(watch)
    const isMoving = document
      .getAnimations()
      .some(
        ({ playState, effect, transitionProperty = '' }) =>
          playState === 'running' &&
          !PAINT.test(transitionProperty) &&
          effect?.getComputedTiming().endTime < 5000,
      )
    if (isMoving || document.readyState === 'loading') changedAt = performance.now()
    return performance.now() - changedAt
  }

  /** What could be seen before; whatever else is there later has appeared since. */
  let before = new Map()
  /** The same, for pages that draw everything anew: what is said where. */
  let saidBefore = new Set()
  let isRedrawn = false
  const sayingOf = (item) => {
    const { x, y } = placeOf(item.element)
    return `${wordsOf(item)} ${Math.round(x)} ${Math.round(y)}`
  }
  /** What a field is drawn in: it shows there what was chosen, and that is nothing new. */
  let around = null
  let aroundFor = null
  let aroundAt = null

  function surroundingsOf(element) {
    const box = boxOf(element)
    if (box) return box
    let found = element
    for (const at of upFrom(parentOf(element))) {
      const { height } = at.getBoundingClientRect()
      if (height > 70 || fieldsIn(at).length > 1) break
      found = at
    }
    return found
  }

  function mark(ref) {
    const items = look()
    before = new Map(items.map(({ element, text }) => [element, text]))
    saidBefore = new Set(items.map(sayingOf))
    isRedrawn = false
    aroundFor = ref
    surround(ref && find(ref))
  }

  function surround(element) {
    around = element ? surroundingsOf(element) : null
    aroundAt = around && placeOf(around)
  }

  function news() {
    const isGone = around && !around.isConnected
    isRedrawn ||= isGone
    const successor = isGone && elementOf(aroundFor)
    if (successor) surround(successor)
    return look()
      .filter(({ element, text }) => before.get(element) !== text)
      .filter((item) => !isRedrawn || !saidBefore.has(sayingOf(item)))
      .filter(({ element }) => !isInField(element))
      .map(describe)
  }

  /** What was chosen appears within the field; a list that belongs to it opens beside it. */
  function isInField(element) {
    if (!around?.contains(element)) return false
    return isMiddleIn(placeOf(element), aroundAt)
  }

  /** What a control shows, also when choosing has drawn it anew. */
  function shownFor(ref) {
    const element = elementOf(ref)
    const holdsValue = (one) => one.matches(`${FIELDS}, [role=slider]`) || one.isContentEditable
    if (element?.isConnected && holdsValue(element)) {
      const boxes = isSecret(element) ? [] : boxesWith(element)
      return boxes.length > 0 ? boxes.map(({ value }) => value).join('') : valueOf(element)
    }
    const box = around?.isConnected ? around : element && surroundingsOf(element)
    return box ? shownIn(box, box.getBoundingClientRect()) : ''
  }

  /** The field that a text has turned into. */
  function inPlaceOf(ref) {
    const element = elements.get(Number(ref))?.deref()
    if (element?.isConnected && element.checkVisibility()) return null
    const isText = (one) =>
      one?.matches('textarea, input:not([type=checkbox], [type=radio], [type=file])') &&
      !one.readOnly
    const { activeElement } = document
    const field = isText(activeElement) ? activeElement : around && fieldsIn(around).find(isText)
    return field ? String(numberOf(field)) : null
  }

  const wordsOf = ({ element, text }) => text || (element.matches(FIELDS) ? '' : textOf(element))

  function describe(item) {
    const { element, text, role } = item
    const place = placeOf(role && !text ? drawnFor(element) : element)
    return {
      ref: String(numberOf(element)),
      role,
      text: wordsOf(item),
      ...place,
      isField: element.matches(FIELDS),
      isOff:
        element.matches(':disabled') ||
        [...upFrom(element)]
          .slice(0, 5)
          .some(
            (at) =>
              at.getAttribute('aria-disabled') === 'true' ||
              /(^|[-_ ])disabled($|[-_ ])/.test(at.getAttribute('class') ?? ''),
          ),
    }
  }

  return {
    elements,
    find,
    look,
    wordsOf,
    read: readPage,
    fileFields,
    scroll,
    roots: () => everyRoot(document),
    listen: (found) => found.forEach((element) => listening.add(element)),
    /** Components that may keep a root to themselves. */
    sealed: () =>
      [...document.querySelectorAll('*')].filter(
        (one) => one.localName.includes('-') && !rootOf(one) && !one.childElementCount,
      ),
    unseal: (roots) => roots.forEach((root) => closedRoots.set(root.host, root)),
    aim,
    whatCovers,
    emptySpot,
    veilSpot,
    restsFor,
    placeOf,
    drawnFor,
    upFrom,
    valueOf,
    boxOf,
    numberOf,
    fieldsIn,
    fieldName,
    listName,
    isMarked,
    documentIn,
    mark,
    inPlaceOf,
    noteLook(ref) {
      const element = find(ref)
      if (!plainLooks.has(element) && !isMarked(element)) plainLooks.set(element, lookOf(element))
    },
    shownFor,
    focus: (ref) => find(ref).focus({ preventScroll: true }),
    spotOn,
    wheelOf,
    activeWithin: (frame) =>
      frame?.matches('iframe, frame') ? documentIn(frame)?.activeElement : null,
    news,
    all: () => look().map(describe),
  }
}

/** What is done to a page's fields from within, where a key or a click would be the wrong tool. */
export default function pageHands(eyes, { textOf, captionOf, isSecret }) {
  const { find, upFrom, fieldsIn, boxOf, valueOf, look } = eyes
  const NATIVE_VALUES = /^(date|datetime-local|month|week|time|range|color)$/
  const FIELDS = 'input, select, textarea'
  const DATE = /日期|时间|年月|年份|生日|出生|毕业|入学|date|time|yyyy|birth|\d{4}-\d/i

  const nameOf = (element) =>
    element.matches(FIELDS) || element.isContentEditable
      ? eyes.fieldName(element)
      : eyes.listName(element, textOf(element)).slice(0, 40) || captionOf(element)
  const tidy = (text) =>
    String(text ?? '')
      .replace(/\s+/g, ' ')
      .trim()
  const isChoice = (element) =>
    element.matches(
      'input[type=checkbox], input[type=radio], [role=checkbox], [role=radio], [role=switch]',
    )
  const isOn = (element) => {
    if (element.matches('input')) return element.checked
    return element.getAttribute('aria-checked') === 'true' || eyes.isMarked(element)
  }

  function kindOf(element) {
    if (element.matches('input[type=file]')) return 'file'
    if (isChoice(element)) return 'choice'
    if (element.localName === 'select') return 'select'
    if (element.localName === 'input' && NATIVE_VALUES.test(element.type)) return 'native'
    if (element.isContentEditable) return 'rich'
    if (element.matches('[role=slider]')) return 'slider'
    if (!element.matches('input, textarea')) return 'list'
    if (/^(submit|button|reset|image)$/.test(element.type)) return 'list'
    return element.readOnly ? 'list' : 'text'
  }

  /** The second of two fields that share one frame, as the start and the end of a time do. */
  function partnerOf(element) {
    if (!element.matches('input')) return undefined
    for (const at of [...upFrom(element)].slice(1, 5)) {
      const fields = fieldsIn(at).filter((field) => field.type !== 'hidden')
      if (fields.length > 2) return undefined
      if (fields.length < 2) continue
      const [first, second] = fields
      const isRange = first === element && second.type === element.type
      const isLow = at.getBoundingClientRect().height < 80
      const words = fields.map((field) => field.placeholder).join(' ')
      const isTime =
        DATE.test(`${words} ${captionOf(element)}`) || /开始|结束|start|end/i.test(words)
      return isRange && isLow && isTime ? String(eyes.numberOf(second)) : undefined
    }
    return undefined
  }

  function control(ref) {
    const element = find(ref)
    const kind = kindOf(element)
    const hints = [element.placeholder, captionOf(element), boxOf(element)?.getAttribute('class')]
    return {
      kind,
      type: element.type ?? '',
      name: nameOf(element),
      value: valueOf(element),
      isOn: isOn(element),
      isRadio: element.matches('input[type=radio], [role=radio]'),
      isSecret: element.matches(FIELDS) && isSecret(element),
      isOff: element.matches(':disabled') || element.getAttribute('aria-disabled') === 'true',
      /** A list that also takes typed words, to search by. */
      isCombined:
        element.matches('[role=combobox], [aria-autocomplete], [aria-haspopup]') ||
        Boolean(element.closest('[role=combobox]')),
      isDate: kind !== 'rich' && DATE.test(hints.filter(Boolean).join(' ')),
      example: element.placeholder ?? '',
      partner: /text|list/.test(kind) ? partnerOf(element) : undefined,
    }
  }

  function enter(ref) {
    const element = find(ref)
    if (element.readOnly) return false
    const { top, bottom } = element.getBoundingClientRect()
    const { innerHeight: height } = element.ownerDocument.defaultView
    if (top < 60 || bottom > height - 60) {
      element.scrollIntoView({ block: 'center', behavior: 'instant' })
    }
    if (element.localName === 'body') element.ownerDocument.defaultView.focus()
    element.focus({ preventScroll: true })
    if (element.matches('input, textarea')) element.select()
    else {
      const range = element.ownerDocument.createRange()
      range.selectNodeContents(element)
      const selection = element.ownerDocument.getSelection()
      selection.removeAllRanges()
      selection.addRange(range)
    }
    return element.getRootNode().activeElement === element
  }

  /** For texts that the keyboard does not reach, as those of an editor within a frame. */
  function write(ref, text) {
    const { ownerDocument } = find(ref)
    return ownerDocument.execCommand('insertText', false, text)
  }

  function tell(element) {
    element.dispatchEvent(new Event('input', { bubbles: true, composed: true }))
    element.dispatchEvent(new Event('change', { bubbles: true }))
  }

  function setNative(ref, value) {
    const element = find(ref)
    element.focus({ preventScroll: true })
    element.value = value
    tell(element)
    element.blur()
    return element.value
  }

  const plain = (text) =>
    tidy(text)
      .normalize('NFKC')
      .replace(/[\s\p{Cf}]/gu, '')
      .toLowerCase()

  /** Chooses by the text that the page shows, or by the value behind it. */
  function choose(ref, value) {
    const element = find(ref)
    const wanted = element.multiple ? value.split(/\s*[、，,;；]\s*/).filter(Boolean) : [value]
    const offered = [...element.options].filter((option) => !option.matches(':disabled'))
    const pick = (one) => {
      const isLike = (option) => plain(option.text) === plain(one)
      const near = offered.filter(
        ({ text }) =>
          text && (plain(text).includes(plain(one)) || plain(one).includes(plain(text))),
      )
      return (
        offered.find(isLike) ??
        offered.find(({ text }) => /^\d{1,2}$/.test(one) && parseInt(text, 10) === Number(one)) ??
        offered.find((option) => option.value === one) ??
        (near.length === 1 ? near[0] : undefined)
      )
    }
    const chosen = wanted.map(pick)
    if (chosen.includes(undefined)) {
      const texts = offered.map(({ text }) => tidy(text)).filter(Boolean)
      throw new Error(`没有这个选项，可选：${texts.slice(0, 60).join('、')}`)
    }
    element.focus({ preventScroll: true })
    for (const option of element.options) option.selected = chosen.includes(option)
    tell(element)
    element.blur()
    return valueOf(element)
  }

  function leave() {
    let active = document.activeElement
    for (;;) {
      const inner = active?.shadowRoot?.activeElement ?? eyes.activeWithin(active)
      if (!inner) break
      active = inner
    }
    if (active !== document.body) active?.blur()
  }

  /** Where a scale has a value: on the star that stands for it, or as far along as it lies. */
  function onScale(ref, wanted) {
    const element = find(ref)
    const read = (name, other) => Number(element.getAttribute(`aria-value${name}`) ?? other)
    const [least, most] = [read('min', 0), read('max', 100)]
    const stars = [...element.children].filter((one) => !one.matches('input'))
    const star = most <= 10 && stars.length >= most ? stars[wanted - 1] : undefined
    if (star) {
      const { x, y, width, height } = eyes.placeOf(star)
      return { x: x + width * 0.7, y: y + height / 2 }
    }
    const isTrack = (one) => one.getBoundingClientRect().width > 60
    const track = [...upFrom(element)].find(isTrack) ?? element
    const { x, y, width, height } = eyes.placeOf(track)
    return { x: x + (width * (wanted - least)) / (most - least), y: y + height / 2 }
  }

  /** How far a wheel has to turn to bring an item before its window. */
  function turnFor(ref) {
    const element = find(ref)
    const window = eyes.wheelOf(element)
    if (!window) return null
    const [frame, item] = [eyes.placeOf(window), eyes.placeOf(element)]
    const [x, y] = [item.x + item.width / 2, frame.y + frame.height / 2]
    return { x, y, by: y - item.y - item.height / 2 }
  }

  /** The outermost item in reach of a wheel that turns towards the wanted one. */
  function towards(ref) {
    let item = find(ref)
    while (item.parentElement && item.parentElement.children.length < 3) item = item.parentElement
    const items = [...(item.parentElement?.children ?? [])]
    const place = items.indexOf(item)
    const inReach = items.filter((one) => one !== item && eyes.spotOn(one))
    const near = inReach.toSorted(
      (one, other) => Math.abs(items.indexOf(one) - place) - Math.abs(items.indexOf(other) - place),
    )
    return near.length > 0 ? String(eyes.numberOf(near[0])) : null
  }

  /** Trees open their branches by a small mark in front of the name. */
  function openerOf(ref) {
    const element = find(ref)
    const { x, y, height } = eyes.placeOf(element)
    const isBranch = element.closest('[role=treeitem], [role=tree], [class*=tree]')
    if (!isBranch) return null
    for (const at of [...upFrom(element)].slice(1, 5)) {
      const mark = [...at.querySelectorAll('*')].find((one) => {
        const place = eyes.placeOf(one)
        const isBefore = place.x + place.width <= x + 2 && place.width >= 6 && place.width <= 40
        const isBeside = Math.abs(place.y + place.height / 2 - y - height / 2) < height / 2
        const isHand = getComputedStyle(one).cursor === 'pointer'
        return isBefore && isBeside && isHand && !one.matches(FIELDS) && !tidy(one.textContent)
      })
      if (mark) return String(eyes.numberOf(mark))
    }
    return null
  }

  const drawn = () =>
    new Promise((resolve) => {
      requestAnimationFrame(() => setTimeout(resolve))
      setTimeout(resolve, 60)
    })

  /** Goes through a list that is longer than what it shows, until it shows the text. */
  async function scan(refs, wanted) {
    const isIt = (text) => plain(text) === plain(wanted)
    const scrollers = new Set()
    for (const ref of refs) {
      for (const at of upFrom(eyes.elements.get(Number(ref))?.deref())) {
        if (at === document.body || scrollers.has(at)) break
        const canScroll = at.scrollHeight > at.clientHeight + 4 && at.clientHeight > 40
        if (canScroll && getComputedStyle(at).overflowY !== 'visible') scrollers.add(at)
      }
    }
    for (const scroller of scrollers) {
      scroller.scrollTop = 0
      let shown = ''
      for (let steps = 0; steps < 400; steps++) {
        let items = []
        // A busy page draws its next rows late; to go on before that would miss them.
        for (let waits = 0; waits < 12; waits++) {
          await drawn()
          items = look(scroller)
          const now = items.map(eyes.wordsOf).join('|')
          const isNew = now !== shown
          shown = now
          if (isNew) break
        }
        const found = items.find((item) => isIt(eyes.wordsOf(item)))
        if (found) return String(eyes.numberOf(found.element))
        const before = scroller.scrollTop
        scroller.scrollTop += Math.max(30, scroller.clientHeight - 40)
        if (scroller.scrollTop === before) {
          // The next part may still be on its way from the site.
          await new Promise((resolve) => setTimeout(resolve, 250))
          scroller.scrollTop += scroller.clientHeight - 40
          if (scroller.scrollTop === before) break
        }
      }
    }
    return null
  }

  return {
    control,
    enter,
    write,
    setNative,
    choose,
    leave,
    onScale,
    turnFor,
    towards,
    openerOf,
    scan,
  }
}

import { codeCaption, codeWords, passwordCaption, passwordWords } from './secret-words.js'

/**
 * What a control of a page is to the person who looks at it. Whoever reads pages for an agent or
 * guards them asks here, so that both see the same. It runs in an isolated world of the page.
 */
export default function pageControls() {
  const FIELDS =
    'input:not([type=hidden]), select, textarea, [contenteditable]:not([contenteditable=false])'
  const NO_TEXT = 'script, style, noscript, template, select, textarea'
  const MOST_LEVELS = 12
  const SPEAKS = /[\p{L}\p{N}]/u
  /** Stand behind a number or between two fields, and are the name of neither. */
  const UNIT =
    /^[\s,，]*(年|月|日|号|时|分|秒|至|到|岁|元|元\/月|cm|kg|个月|月份|to|[-–—~～])[\s,，/]*$/i

  /** What stands between the blanks of one answer: 第 _ 名/共 _ 人, _ 元 至 _ 元. */
  const BETWEEN =
    /^[\s,，/]*((年|月|日|号|时|分|秒|至|到|岁|元|元\/月|cm|kg|个月|月份|名|位|人|共|第|to|[-–—~～])[\s,，/]*)+$/i

  const isBetween = (text) => BETWEEN.test(text)
  /** 专业排名：第 _ 名 */
  const BEFORE_NUMBER = /(?<=[\s*：:])第$/

  const AMOUNT = /\d\s?(k|w|%|万|千|元)/gi

  /** Says how something is to be written, not what it is. */
  const ASIDE = /[（(【[][^）)】\]]*[）)】\]]/g

  /** Whatever star a page marks its fields with. */
  const tidy = (text) =>
    (text ?? '')
      .replace(/\p{Cf}/gu, '')
      .replace(/[＊✱]/g, '*')
      .replace(/\s+/g, ' ')
      .trim()

  /** As things are drawn: what a page hands to a component lies where the component puts it. */
  const parentOf = (node) =>
    node.assignedSlot ?? node.parentElement ?? node.getRootNode().host ?? null

  const isShown = (element) =>
    element.checkVisibility({ visibilityProperty: true }) ||
    getComputedStyle(element).display === 'contents'

  const ICON_WORD = /^[a-z][a-z\d_]*$/

  /** Fonts of icons draw a word such as "arrow_drop_down" as a picture. */
  const isIconWord = (element) =>
    element.childElementCount === 0 &&
    ICON_WORD.test(tidy(element.textContent)) &&
    (element.matches('[class*=icon], [class*=icon] > [aria-hidden]') ||
      /icon|symbol/i.test(getComputedStyle(element).fontFamily))

  /** The text that can be read in a node, without what fields hold. */
  function textOf(node) {
    if (node.nodeType === Node.TEXT_NODE) return tidy(node.data)
    if (node.nodeType !== Node.ELEMENT_NODE || node.matches(NO_TEXT) || !isShown(node)) return ''
    if (isIconWord(node)) return ''
    const children = node.shadowRoot
      ? node.shadowRoot.childNodes
      : node.localName === 'slot' && node.assignedNodes().length > 0
        ? node.assignedNodes()
        : node.childNodes
    return tidy([...children].map(textOf).join(' '))
  }

  const BUTTONS = 'button, a[href], [role=button]'
  /** What a drawn list shows is its value, as in a field. */
  const HOLDS_VALUE = `${FIELDS}, [role=combobox]`

  function holdsField(node) {
    if (node.nodeType !== Node.ELEMENT_NODE) return false
    if (node.matches(HOLDS_VALUE) || node.querySelector(HOLDS_VALUE)) return true
    // A component's own field lies behind its root.
    const parts = [node, ...node.querySelectorAll('*')].filter(({ shadowRoot }) => shadowRoot)
    return parts.some((part) => part.shadowRoot.querySelector(`${FIELDS}, ${BUTTONS}, [tabindex]`))
  }

  /** What was chosen often stands before the place to type in; it is no caption. */
  const CHOSEN = /(^|[-_ ])(tags?|chips?|selected|selection|token)([-_ ]|$)/i

  /** Each has a cross to give it up again. */
  const REMOVES = '[class*=close], [class*=remove]'
  const hasCross = (node) =>
    node.querySelector(REMOVES) !== null ||
    [...node.querySelectorAll('*')].some((one) => /^[×✕✖✗⨯]$/.test(tidy(one.textContent)))

  const isChosen = (node) =>
    node.nodeType === Node.ELEMENT_NODE &&
    (CHOSEN.test(node.getAttribute('class') ?? '') ||
      hasCross(node) ||
      (node.childElementCount > 0 && [...node.children].every(isChosen)))

  const isButton = (node) => node.nodeType === Node.ELEMENT_NODE && node.matches(BUTTONS)

  const isCaptionCell = (cell) => Boolean(cell) && !holdsField(cell) && /\p{L}/u.test(textOf(cell))

  /** The heading of the column in which a table has the field: above it, or above what was entered before. */
  function headingOf(field) {
    const cell = field.closest('td')
    const row = cell?.parentElement
    const rows = [...(cell?.closest('table')?.rows ?? [])]
    const cells = [...(row?.cells ?? [])]
    const isHead = (one) =>
      one.cells.length === cells.length && isCaptionCell(one.cells[cell.cellIndex])
    /** @type {HTMLTableRowElement | null} */
    let heading = null
    for (const above of rows.slice(0, Math.max(0, rows.indexOf(row))).toReversed()) {
      if (!holdsField(above)) heading = isHead(above) ? above : heading
      else if (heading) break
    }
    if (!heading) return ''
    // Where each field has its caption beside it, what stands above belongs to others.
    const isPaired = cells.every((one, at) => !holdsField(one) || isCaptionCell(cells[at - 1]))
    const isHeading = heading.cells[cell.cellIndex].localName === 'th'
    return isPaired && !isHeading ? '' : textOf(heading.cells[cell.cellIndex])
  }

  /** A caption may be written by the page's style alone. */
  function drawnBefore(element) {
    const { content } = getComputedStyle(element, '::before')
    const [, name] = /^attr\(([\w-]+)\)$/.exec(content) ?? []
    const text = name ? element.getAttribute(name) : /^"(.*)"$/.exec(content)?.[1]
    return SPEAKS.test(text ?? '') ? tidy(text) : ''
  }

  /** An editor's tools are pressed; they name nothing. */
  const isToolbar = (node) =>
    node.nodeType === Node.ELEMENT_NODE &&
    [node, ...node.querySelectorAll('*')].some((one) => isPressable(one) || isButton(one))

  /** What is pressed to choose a file says how, not which one. */
  const isPressable = (node) => {
    const element = node.nodeType === Node.ELEMENT_NODE ? node : node.parentElement
    return Boolean(element) && getComputedStyle(element).cursor === 'pointer'
  }

  /** A row of its own has its caption before its field; what a field shows follows it. */
  function hasCaption(row, isFile = false) {
    if (row.nodeType !== Node.ELEMENT_NODE || row.matches(HOLDS_VALUE)) return false
    const field = row.querySelector(FIELDS)
    for (const child of row.childNodes) {
      if (holdsField(child)) return hasCaption(child, isFile)
      const isPart =
        isChosen(child) || (isFile && isPressable(child)) || (field && liesOver(child, field))
      if (!isPart && SPEAKS.test(textOf(child))) return true
    }
    return false
  }

  /** The field within a drawn list is no wider than a stroke until something is typed, and begins beside its prompt. */
  const STROKE = 8

  function isMiddleIn({ x, y, width, height }, { left, right, top, bottom }) {
    const [middle, line] = [x + width / 2, y + height / 2]
    const slack = width < STROKE ? STROKE : 0
    return middle > left - slack && middle < right + slack && line > top && line < bottom
  }

  /** Drawn over a field: its prompt, or what was chosen in it. Some labels lie there, too. */
  function liesOver(node, field) {
    if (node.nodeType !== Node.ELEMENT_NODE || node.matches('label')) return false
    if (!field.matches(FIELDS)) return false
    const [own, over] = [field, node].map((one) => one.getBoundingClientRect())
    return isMiddleIn(own, over) || isMiddleIn(over, own)
  }

  /** A label that no field is tied to may follow the only one of its row, and be drawn above it. */
  function labelBehind(field, part) {
    const isOther = (one) => !field.contains(one) && one.checkVisibility({ opacityProperty: true })
    for (let near = part.nextElementSibling; near; near = near.nextElementSibling) {
      const text = near.matches('label') && !near.control ? textOf(near) : ''
      if (!SPEAKS.test(text) || UNIT.test(text) || GENERAL.test(text)) continue
      return [...near.parentNode.querySelectorAll(FIELDS)].some(isOther) ? '' : text
    }
    return ''
  }

  /** Stands smaller behind a caption: 手机 店长会打这个电话. Below a heading only a sentence does. */
  function isRemark(near) {
    let before = near.previousSibling
    while (before && !SPEAKS.test(textOf(before))) before = before.previousSibling
    if (near.nodeType !== Node.ELEMENT_NODE || !before || holdsField(before)) return false
    const isLoose = before.nodeType === Node.TEXT_NODE
    const [own, said] = [near, isLoose ? parentOf(near) : before].map((one) =>
      Number.parseFloat(getComputedStyle(one).fontSize),
    )
    return own < said && (isLoose || /[，,；;。]/.test(textOf(near)))
  }

  /** A number alone is rather what the field holds, or a mark on its scale. */
  const isCaption = (text) => /\p{L}/u.test(text.replace(AMOUNT, ''))

  /** What stands before a field that no label is tied to; of a row's fields all have its caption. */
  function textBefore(field) {
    const isFile = field.type === 'file'
    const isEditor = field.isContentEditable || field.matches('iframe, frame')
    let prompt = ''
    let at = listFrameOf(field) ?? field
    for (let level = 0; at && level < MOST_LEVELS; level++, at = parentOf(at)) {
      let found = ''
      for (let near = at.previousSibling; near; near = near.previousSibling) {
        if (holdsField(near)) {
          if (hasCaption(near, isFile)) return found
          continue
        }
        const isPart =
          isButton(near) ||
          isChosen(near) ||
          (isFile && isPressable(near)) ||
          (isEditor && isToolbar(near))
        const said = isPart ? '' : textOf(near)
        const isPrompt = said !== '' && liesOver(near, field)
        if (isPrompt) prompt ||= said
        const text = isPrompt || isBetween(said) ? '' : said.replace(BEFORE_NUMBER, '')
        found = tidy(`${text} ${found}`)
        if (isCaption(found) && !isRemark(near)) return found
      }
      if (isCaption(found)) return found
      const beside = (parentOf(at) && drawnBefore(parentOf(at))) || labelBehind(field, at)
      if (beside) return beside
    }
    return prompt
  }

  /** As drawn lists have it, too, which no label is tied to. */
  const captionBefore = (field) => headingOf(field) || textBefore(field)

  function textAfter(field) {
    for (let near = field.nextSibling; near && !holdsField(near); near = near.nextSibling) {
      const text = textOf(near)
      if (SPEAKS.test(text)) return text
    }
    return ''
  }

  const WIDEST_MARK = 60

  /** What a row is made of, part by part: words, marks and whatever is larger. */
  function partsOf(row) {
    const letterOf = (part) => {
      if (SPEAKS.test(textOf(part))) return 'w'
      const { width = 0 } = part.nodeType === Node.ELEMENT_NODE ? part.getBoundingClientRect() : {}
      return width === 0 ? '' : width > WIDEST_MARK || holdsField(part) ? 'x' : 'm'
    }
    return [...row.childNodes].map(letterOf).join('').replace(/w+/g, 'w')
  }

  /** Boxes, circles and switches that are only drawn often stand before their words. */
  function wordsBehind(mark) {
    if (textOf(mark) !== '' || mark.matches(HOLDS_VALUE)) return ''
    let at = mark
    while (at.parentElement && textOf(at.parentElement) === '') at = at.parentElement
    const isBefore = at.parentElement && /^(mw)+$|^w(mw){2,}$/.test(partsOf(at.parentElement))
    return isBefore ? textAfter(at) : ''
  }

  /** The unit behind a field, or as its first option, tells it from the others of its row. */
  function unitOf(field) {
    const after = field.nextSibling ? textOf(field.nextSibling) : ''
    const first = tidy(field.options?.[0]?.text).replace(/[-\s]|请?选择|份$/g, '')
    const [, unit] = UNIT.exec(/^[年月日时分]$/.test(first) ? first : after) ?? []
    return /^[年月日时分]$/.test(unit ?? '') ? ` ${unit}` : ''
  }

  const isChoice = (element) =>
    element.matches('input[type=checkbox], input[type=radio], [role=checkbox], [role=radio]')

  /** Said to machines, and of no use to anybody. */
  const NAMELESS =
    /^(input( value)?|(number|date|time) ?picker|select|text ?(box|area|field)?|combobox|search|value|open|close|on|off|switch|toggle|[开关]|开关|开启|打开|关闭|滑动输入条)$/i

  /** Component libraries tell machines what a control is for in general, often in English. */
  const GENERAL = /^(请|选择|输入|点击)/
  const HAN = /\p{Script=Han}/u
  const isGeneral = (name, caption) => GENERAL.test(name) || (!HAN.test(name) && HAN.test(caption))

  /** Old pages put a question and all of its circles into one label. */
  const isOfMany = (label) => [...label.querySelectorAll(FIELDS)].filter(isChoice).length > 1

  /** What the page itself says the control is called. */
  function ownNames(element) {
    const root = element.getRootNode()
    const ids = (element.getAttribute('aria-labelledby') ?? '').split(/\s+/).filter(Boolean)
    const texts = [
      ...[...(element.labels ?? [])].filter((label) => !isOfMany(label)).map(textOf),
      // What a list shows itself is its value.
      ...ids.map((id) => {
        const said = root.getElementById?.(id)
        return element.matches(LISTS) && element.contains(said) ? '' : tidy(said?.textContent)
      }),
      tidy(element.getAttribute('aria-label')),
    ]
    const value = element.matches(LISTS) ? textOf(element) : ''
    return texts.filter((text) => SPEAKS.test(text) && !NAMELESS.test(text) && text !== value)
  }

  const LISTS = '[aria-haspopup], [role=combobox], [aria-autocomplete]'

  const isBordered = (element) => {
    const { borderTopWidth, borderLeftWidth } = getComputedStyle(element)
    return parseFloat(borderTopWidth) > 0 && parseFloat(borderLeftWidth) > 0
  }

  /** Lists of several choices draw them before a field of their own, all in one frame. */
  function listFrameOf(field) {
    const isDrawn = (one) => one === field || one.checkVisibility({ opacityProperty: true })
    const isAlone = (at) => [...(at?.querySelectorAll(FIELDS) ?? [])].filter(isDrawn).length === 1
    const opener = parentOf(field)?.closest(LISTS)
    if (isAlone(opener)) return opener
    if (!field.matches(LISTS) || isBordered(field)) return null
    let at = parentOf(field)
    while (isAlone(at) && !isBordered(at)) at = parentOf(at)
    return isAlone(at) ? at : null
  }

  const STATES = /^(是|否|开启?|关闭?|不?需要|on|off|yes|no|\s)*$/i
  /** Whether a text says at most how a switch may stand. */
  const saysStates = (text) => STATES.test(text)

  /** A hidden box is drawn as a switch, often with the words for its states. */
  function switchOf(field) {
    if (field.checkVisibility({ visibilityProperty: true, opacityProperty: true })) return field
    let at = field
    for (let up = parentOf(at); up && saysStates(textOf(up)); up = parentOf(up)) {
      if (up.querySelectorAll(FIELDS).length > 1) break
      at = up
    }
    return at
  }

  /** What a person reads as the name of a field. */
  function captionOf(element) {
    const [own] = ownNames(element)
    const isLabelled = own !== undefined && own !== tidy(element.getAttribute('aria-label'))
    if (own && (isChoice(element) || (isLabelled && !GENERAL.test(own)))) return own
    if (isChoice(element)) {
      const drawn = switchOf(element)
      const [before, heading] = [textBefore(drawn), headingOf(element)]
      // Without a word in its own row only the head of the table stands before it.
      const isHead = heading !== '' && before.includes(heading)
      return textAfter(drawn) || (isHead ? heading : tidy(`${before} ${heading}`))
    }
    const before = headingOf(element) || wordsBehind(element) || textBefore(element)
    if (own && !isGeneral(own, before)) return own
    if (before) return before + unitOf(element)
    return own || tidy(element.getAttribute('placeholder') || element.title) || textAfter(element)
  }

  /** Old pages draw short captions apart to fill their column. */
  const joined = (text) =>
    text.replace(/(?<=\p{Script=Han})\s+(?=\p{Script=Han}(\s|[^\p{L}]|$))/gu, '')

  /** Component libraries write it on whatever they don't want browsers to fill in. */
  const KEEPS_EMPTY = /new-password/i

  function isAbout(field, words, caption) {
    const names = ['name', 'id', 'placeholder'].map((name) => field.getAttribute(name))
    const purpose = field.getAttribute('autocomplete')?.replace(KEEPS_EMPTY, '')
    if (words.test([...names, purpose].filter(Boolean).join(' '))) return true
    return [...ownNames(field), tidy(field.title), captionOf(field)].some(
      (text) => caption.test(joined(text)) || caption.test(joined(text.replace(ASIDE, ''))),
    )
  }

  /** The mark of a password that the page shows in the clear now; recorders know it, too. */
  const SHOWN_PASSWORD = 'data-rr-is-password'

  /** Also one that the page shows in the clear, or hides by its style alone. */
  const isPassword = (field) =>
    field.type === 'password' ||
    field.hasAttribute(SHOWN_PASSWORD) ||
    // What has left its page has no style at all.
    !['none', ''].includes(getComputedStyle(field).getPropertyValue('-webkit-text-security')) ||
    isAbout(field, passwordWords, passwordCaption)

  /** Longer numbers in boxes are of other kinds. */
  const LONGEST_CODE = 8

  /** Sites give a code one box for each of its characters; answers all of them, or none. */
  function boxesWith(field) {
    if (field.localName !== 'input' || field.maxLength !== 1) return []
    for (let at = field.parentElement, up = 0; at && up < 4; up++, at = at.parentElement) {
      const boxes = [...at.querySelectorAll('input')].filter(({ maxLength }) => maxLength === 1)
      if (boxes.length >= 4) return boxes
    }
    return []
  }

  const FEWEST_ANSWERS = 2
  const WIDEST_SIGN = 30
  /** Drawn as letters, where others draw a picture. */
  const LETTERS = /^[a-z\d]{4,8}$/i
  const nowNames = /captcha|otp|one-time|sms/i
  /** Until the next code can be sent. */
  const SECONDS = /\d\s*(s\b|秒)/i

  /** Sends a code, or shows it as a picture; a link elsewhere only explains it. */
  function givesCode(one) {
    if (one.matches('img, canvas')) return one.getBoundingClientRect().width > WIDEST_SIGN
    if (LETTERS.test(textOf(one).replace(/\s/g, ''))) return true
    const isPressed = one.matches(`${BUTTONS}, input[type=button]`) || isPressable(one)
    const isElsewhere = /^https?:/.test(one.getAttribute('href') ?? '')
    return isPressed && !isElsewhere && SPEAKS.test(textOf(one) || one.value)
  }

  function isLevel(one, other) {
    const [{ top, bottom }, { y, height }] = [one, other].map((at) => at.getBoundingClientRect())
    return top < y + height / 2 && bottom > y + height / 2
  }

  const asksForCode = (field) => isAbout(field, codeWords, codeCaption)

  /** What stands there is its name: 获取验证码 lies beside the field of the code. */
  const isPressField = ({ type }) => /^(button|submit|reset|image)$/.test(type)

  /** A code for now is asked for at a door, or beside what sends or shows it; a diploma has one for good. */
  function isForNow(field) {
    const isOther = (one) =>
      one !== field && !isChoice(one) && !isPressField(one) && one.checkVisibility()
    const othersIn = (root) => [...root.querySelectorAll(FIELDS)].filter(isOther)
    const others = othersIn(field.form ?? field.getRootNode())
    const isDoor = others.length < FEWEST_ANSWERS || others.some(({ type }) => type === 'password')
    if (isDoor || nowNames.test(`${field.name} ${field.id} ${field.autocomplete}`)) return true
    let row = field
    while (parentOf(row) && othersIn(parentOf(row)).length === 0) row = parentOf(row)
    // The button may stand beside the number that the code goes to, or have a line of its own.
    const { previousElementSibling: before, nextElementSibling: after } = row
    const beside = [before, after && holdsField(after) ? null : after]
    const near = beside.filter((part) => part && !othersIn(part).some(asksForCode))
    const isGiver = (one) =>
      givesCode(one) &&
      (row.contains(one) || isLevel(one, field) || codeWords.test(textOf(one) || one.value))
    return [row, ...near].some(
      (part) => SECONDS.test(textOf(part)) || [part, ...part.querySelectorAll('*')].some(isGiver),
    )
  }

  /** Fields whose content is between the user and the site: nobody else reads or types it. */
  function isSecret(field) {
    if (!field.matches(FIELDS) || isChoice(field) || isPressField(field)) return false
    const boxes = boxesWith(field).length
    const isInBoxes = boxes > 0 && boxes <= LONGEST_CODE
    const isCode = isInBoxes || (asksForCode(field) && isForNow(field))
    return isCode || isPassword(field)
  }

  return {
    parentOf,
    listFrameOf,
    isIconWord,
    isBetween,
    saysStates,
    isShown,
    textOf,
    textBefore,
    captionBefore,
    wordsBehind,
    hasCaption,
    captionOf,
    isSecret,
    boxesWith,
    SHOWN_PASSWORD,
  }
}

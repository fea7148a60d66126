/**
 * What the agent sees of a page and does in it beside mouse and keyboard. Fields and buttons are named
 * by their places in what `look` has listed.
 */
export default function pageHands(command, ...given) {
  const isShown = (element) => element.getClientRects().length > 0
  const all = (selector) => [...document.querySelectorAll(selector)].filter(isShown)
  const plain = (text) => text.replaceAll(/[*✱\s]/g, '')

  function labelOf(field) {
    const group = field.closest('[role=group]')
    const own = [...(field.closest('label')?.childNodes ?? [])].find(
      ({ nodeType }) => nodeType === 3,
    )
    const said = field.getAttribute('aria-label') ?? field.title
    return plain((field.type === 'radio' && group?.getAttribute('aria-label')) || own?.data || said)
  }
  function kindOf(field) {
    if (field.localName === 'select') return 'list'
    if (field.localName === 'iframe') return 'statement'
    if (field.localName === 'button') {
      return field.getAttribute('aria-haspopup') === 'listbox' ? 'menu' : 'calendar'
    }
    return ['radio', 'date', 'file'].includes(field.type) ? field.type : 'text'
  }
  function isFilled(field) {
    switch (kindOf(field)) {
      case 'radio':
        return document.querySelector(`[name="${CSS.escape(field.name)}"]:checked`) !== null
      case 'menu':
      case 'calendar':
        return !field.textContent.includes('选择')
      case 'statement':
        return field.contentDocument?.querySelector(':checked') !== null
      default:
        return field.value !== ''
    }
  }

  const fields = all(
    'input:not([type=hidden], [type=password], [type=range], [type=checkbox]), textarea, select, button.box, iframe',
  )
  const buttons = all('a, button, [role=option]')

  function place() {
    if (all('input[type=password]').length > 0) return 'login'
    if (all('.puzzle').length > 0) return 'verification'
    if (/(申请|投递|简历)(已收到|成功)|已收到/.test(document.body.innerText)) return 'done'
    return fields.length > 0 || document.querySelector('form .steps') ? 'form' : 'other'
  }
  function fraction({ x, y, width, height }) {
    const cut = (value) => Math.min(1, Math.max(0, value))
    const [left, top] = [cut(x / innerWidth), cut(y / innerHeight)]
    const [right, bottom] = [cut((x + width) / innerWidth), cut((y + height) / innerHeight)]
    return {
      x: left,
      y: top,
      width: right - left,
      height: bottom - top,
      viewportWidth: innerWidth,
      viewportHeight: innerHeight,
    }
  }
  function aim(element) {
    element.scrollIntoView({ block: 'center', behavior: 'instant' })
    const { x, y, width, height } = element.getBoundingClientRect()
    return { x: x + width / 2, y: y + Math.min(height / 2, 20) }
  }
  function tell(field) {
    for (const type of ['input', 'change']) field.dispatchEvent(new Event(type, { bubbles: true }))
  }

  const commands = {
    look() {
      const [puzzle] = all('.puzzle')
      return {
        place: place(),
        title: document.title,
        problem: all('[role=alert]')
          .map(({ innerText }) => innerText)
          .join(' '),
        puzzle: puzzle ? fraction(puzzle.getBoundingClientRect()) : null,
        fields: fields.map((field) => ({
          label: labelOf(field),
          kind: kindOf(field),
          option: field.type === 'radio' ? plain(field.closest('label')?.innerText ?? '') : '',
          isFilled: isFilled(field),
        })),
        buttons: buttons.map(({ innerText, ariaLabel }) => plain(ariaLabel ?? innerText)),
      }
    },
    aimAtField: (at) => aim(fields[at]),
    aimAtButton: (at) => aim(buttons[at]),
    /** The box to tick in a statement, which stands in a frame of its own. */
    aimAtStatement(at) {
      const frame = fields[at]
      aim(frame)
      const outer = frame.getBoundingClientRect()
      const box = frame.contentDocument.querySelector('[type=checkbox]').getBoundingClientRect()
      return { x: outer.x + box.x + box.width / 2, y: outer.y + box.y + box.height / 2 }
    },
    /** For controls that the browser itself would open, out of sight of pictures. */
    set(at, value) {
      const field = fields[at]
      const option = [...(field.options ?? [])].find(({ text }) => text === value)
      field.value = option?.value ?? value
      tell(field)
    },
    attach(at, name, type, data) {
      const bytes = Uint8Array.from(atob(data), (letter) => letter.codePointAt(0))
      const files = new DataTransfer()
      files.items.add(new File([bytes], name, { type }))
      fields[at].files = files.files
      tell(fields[at])
    },
  }
  return commands[command](...given)
}

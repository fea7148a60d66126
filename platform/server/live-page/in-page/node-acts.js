/**
 * Does on the elements of a page what a view did on their copies, as far as a script can; what takes
 * mouse or keyboard is answered with its place. Throws when the element has gone.
 */
export default function offerNodeActs({ follow, restore, nameOfDocument }) {
  /** Fields whose text can be changed in part; the others take theirs as a whole. */
  const WITHOUT_RANGE = ['email', 'number']
  const PICKED = ['date', 'datetime-local', 'month', 'time', 'week']

  function find(id) {
    const node = window.rrwebRecord.record.mirror.getNode(id)
    if (!node?.isConnected) throw new Error('The element has gone')
    return node === document ? document.scrollingElement : node
  }
  const isInSight = ({ x, y }) => x >= 0 && y >= 0 && x < innerWidth && y < innerHeight
  const middleOf = ({ x, y, width, height }) => ({ x: x + width / 2, y: y + height / 2 })

  /** Where the mouse reaches the element; the copy may be laid out a little differently. */
  function reach(element, position) {
    const list = () => {
      const { x, y, width, height } = element.getBoundingClientRect()
      const boxes = [...element.getClientRects()].map(middleOf)
      if (!position) return boxes
      const [right, bottom] = [Math.max(0, width - 1), Math.max(0, height - 1)]
      return [{ x: x + Math.min(position.x, right), y: y + Math.min(position.y, bottom) }, ...boxes]
    }
    const [wished] = list()
    if (!wished) return null
    if (!isInSight(wished)) {
      element.scrollIntoView({ block: 'nearest', inline: 'nearest', behavior: 'instant' })
      const { x, y } = list()[0]
      if (!isInSight({ x, y })) {
        scrollBy({ left: x - innerWidth / 2, top: y - innerHeight / 2, behavior: 'instant' })
      }
    }
    const isReached = ({ x, y }) => {
      const found = element.getRootNode().elementFromPoint(x, y)
      return found !== null && element.contains(found)
    }
    return list().find(isReached) ?? null
  }
  function press(element, position) {
    const point = reach(element, position)
    if (!point) element.click()
    return point
  }

  const tellChanged = (field) => {
    for (const name of ['input', 'change']) field.dispatchEvent(new Event(name, { bubbles: true }))
  }
  /**
   * The field in which the view writes, with what it held there last.
   * @type {{ field: any, value: string } | null}
   */
  let writing = null
  const keyboard = () => {
    let element = document.activeElement
    while (element?.shadowRoot?.activeElement) element = element.shadowRoot.activeElement
    return element
  }
  /** The page itself has led the keyboard to another field since, as boxes for single digits do. */
  const isLedOn = (field) =>
    field === writing?.field && keyboard() !== field && keyboard()?.matches('input, textarea')

  const isHalf = (text, index) => /[\uD800-\uDBFF]/.test(text[index - 1] ?? '')

  const acts = {
    click: ({ id, position }) => press(find(id), position),
    check({ id, checked }) {
      const field = find(id)
      return field.checked === checked ? null : press(field)
    },
    select({ id, value }) {
      const field = find(id)
      if (field.value === value) return
      field.value = value
      tellChanged(field)
    },
    /** Selects what is to be replaced, and answers by what. */
    input({ id, value }, input) {
      const field = find(id)
      const before = field.value
      const written = isLedOn(field) ? writing?.value : undefined
      writing = { field, value }
      // It was written before the view knew: as from a keyboard, it goes where the page has led.
      if (written !== undefined && value.startsWith(written)) {
        return { text: value.slice(written.length), removes: false }
      }
      if (before === value) return null
      if (field.readOnly || field.disabled) {
        restore(input, id)
        return null
      }
      field.focus()
      // Told of a half of it, the view would lose what is typed there meanwhile.
      follow(input, field)
      if (PICKED.includes(field.type)) {
        field.value = value
        tellChanged(field)
        return null
      }
      if (WITHOUT_RANGE.includes(field.type)) {
        field.select()
        return { text: value, removes: before !== '' }
      }
      const shorter = Math.min(before.length, value.length)
      let start = 0
      while (start < shorter && before[start] === value[start]) start += 1
      if (isHalf(value, start)) start -= 1
      let rest = 0
      while (rest < shorter - start && before.at(-1 - rest) === value.at(-1 - rest)) rest += 1
      if (isHalf(value, value.length - rest)) rest += 1
      field.setSelectionRange(start, before.length - rest)
      return {
        text: value.slice(start, value.length - rest),
        removes: start + rest < before.length,
      }
    },
    /** The view's copy may hold what went elsewhere. */
    correct({ id, value }, input) {
      const field = window.rrwebRecord.record.mirror.getNode(id)
      if (field?.isConnected && field.value !== value) restore(input, id)
    },
    key({ id }) {
      const field = find(id)
      if (field.getRootNode().activeElement !== field) field.focus()
    },
    scroll({ id, x, y }) {
      find(id).scrollTo({ left: x, top: y, behavior: 'instant' })
    },
    /** Where the element lies: what is done in it is told from its corner. */
    corner({ id, pixelToken }) {
      const element = find(id)
      if (pixelToken && pixelToken !== nameOfDocument(element)) {
        throw new Error('The frame shows another page')
      }
      const { x, y } = element.getBoundingClientRect()
      return { x, y }
    },
  }
  /** @param {keyof typeof acts} name */
  return (input, name, action) => {
    follow(input)
    if (!['input', 'correct', 'scroll'].includes(name)) writing = null
    return acts[name](action, input) ?? null
  }
}

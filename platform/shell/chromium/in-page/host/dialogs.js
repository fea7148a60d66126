/** Questions to the user, and the answers that are still open. */
export default function askQuestions({ make, stage, giveKeyboard }) {
  const questions = new Map()
  let serial = 0

  /**
   * Not modal in the page's sense: covered pages must be able to take agents' keys meanwhile. A page's
   * own question lies over that page alone.
   */
  function openDialog(content, { page, onKey }) {
    const before = document.activeElement
    const className = page ? 'shade of-page' : 'shade modal'
    // It takes the keyboard when the user clicks beside the buttons.
    const shade = make('div', { className, tabIndex: -1 }, content)
    Object.assign(content, { className: 'dialog', tabIndex: -1 })
    content.setAttribute('role', 'alertdialog')
    content.setAttribute('aria-modal', 'true')
    shade.addEventListener('keydown', (event) => {
      if (event.key === 'Tab') keepFocusIn(content, event)
      else onKey(event)
    })
    if (page) layOver(page, shade)
    else document.body.append(shade)
    return () => {
      const hadKeyboard = shade.contains(document.activeElement)
      shade.remove()
      if (page) delete page.question
      if (!page || hadKeyboard) giveKeyboard(before)
    }
  }

  function layOver(page, shade) {
    const { left, top, width, height, zIndex } = page.style
    Object.assign(shade.style, { left, top, width, height, zIndex })
    page.question = shade
    stage.append(shade)
  }

  function keepFocusIn(content, event) {
    const stops = [...content.querySelectorAll('input, select, button')]
    const at = stops.indexOf(document.activeElement)
    event.preventDefault()
    // From beside them all it begins at the last one, which changes nothing.
    if (at < 0) stops.at(-1)?.focus()
    else stops.at(event.shiftKey ? at - 1 : (at + 1) % stops.length)?.focus()
  }

  /** The proposed answer stands last, as in the workbench's dialogs. */
  const inOrder = (actions, proposed) => [
    ...actions.filter((_, index) => index !== proposed),
    ...actions.filter((_, index) => index === proposed),
  ]

  /** Answers with the button's index, with the text of its field and whether its box is ticked. */
  function ask(question, page) {
    const {
      isWarning = false,
      title,
      message,
      detail,
      buttons,
      defaultButton = 0,
      cancelButton = 0,
      text,
      folders,
      box,
    } = question
    return new Promise((resolve) => {
      const field = text === undefined ? [] : [make('input', { value: text, ariaLabel: message })]
      const tick = box ? [make('input', { type: 'checkbox' })] : []
      const list = folders ? [folderList(folders, (folder) => answer({ folder }))] : []
      const actions = buttons.map((label, index) =>
        make('button', {
          textContent: label,
          className: index === defaultButton ? 'default' : '',
          onclick: () => answer({ button: index }),
        }),
      )
      const content = make(
        'section',
        { ariaLabel: message },
        ...(title ? [make('p', { textContent: title })] : []),
        make('h1', { textContent: message, className: isWarning ? 'warning' : '' }),
        ...(detail ? [make('p', { textContent: detail })] : []),
        ...list,
        ...field,
        ...tick.map((input) => make('label', {}, input, box)),
        make('footer', {}, ...inOrder(actions, defaultButton)),
      )
      const hadKeyboard = !page || document.activeElement === page
      const close = openDialog(content, {
        page,
        onKey(event) {
          if (event.isComposing) return
          if (event.key === 'Escape') answer({ button: cancelButton })
          const hasOwnEnter = /^(button|select)$/.test(event.target.localName)
          const isAnswer = event.key === 'Enter' && !hasOwnEnter && defaultButton !== null
          if (isAnswer) answer({ button: defaultButton })
        },
      })
      const answer = (reply) => {
        questions.delete(question.id)
        close()
        resolve({ ...reply, text: field[0]?.value, isTicked: tick[0]?.checked })
      }
      questions.set(question.id, () => answer({ button: cancelButton }))
      const first = field[0] ?? actions[defaultButton] ?? content
      // Whoever types elsewhere must not answer a page's question by it.
      if (hadKeyboard) first.focus()
      // The name without its ending is what people change.
      field[0]?.setSelectionRange(
        0,
        text.lastIndexOf('.') > 0 ? text.lastIndexOf('.') : text.length,
      )
    })
  }

  function folderList(folders, open) {
    const list = make('select', { size: 8, ariaLabel: '文件夹' })
    list.append(...folders.map((name) => make('option', { textContent: name, value: name })))
    list.addEventListener('dblclick', () => list.value && open(list.value))
    list.addEventListener('keydown', (event) => event.key === 'Enter' && open(list.value))
    return list
  }

  /** Keeps what is to be done with an answer until the client gives it under this name. */
  function awaitAnswer(settleWith, question = ++serial) {
    questions.set(question, settleWith)
    return question
  }

  function settle(question, answer) {
    questions.get(question)?.(answer)
    questions.delete(question)
  }

  return { ask, settle, awaitAnswer }
}

/** Questions to the user, asked by the client or by a page, and the answers that are still open. */
export default function askQuestions({ make, giveKeyboard }) {
  const questions = new Map()
  let serial = 0

  /** Not modal in the page's sense: covered pages must be able to take agents' keys meanwhile. */
  function openDialog(content, { onKey, onClose }) {
    const before = document.activeElement
    // It takes the keyboard when the user clicks beside the buttons.
    const shade = make('div', { className: 'shade modal', tabIndex: -1 }, content)
    content.className = 'dialog'
    content.setAttribute('role', 'alertdialog')
    content.setAttribute('aria-modal', 'true')
    shade.addEventListener('keydown', (event) => {
      if (event.key === 'Tab') keepFocusIn(content, event)
      else onKey(event)
    })
    document.body.append(shade)
    return () => {
      shade.remove()
      onClose?.()
      giveKeyboard(before)
    }
  }

  function keepFocusIn(content, event) {
    const stops = [...content.querySelectorAll('input, select, button')]
    const at = stops.indexOf(document.activeElement)
    event.preventDefault()
    stops.at(event.shiftKey ? Math.max(at, 0) - 1 : (at + 1) % stops.length)?.focus()
  }

  /** Answers with the button's index, and with the text when there is a field for it. */
  function ask(question) {
    const {
      title,
      message,
      detail,
      buttons,
      defaultButton = 0,
      cancelButton = 0,
      text,
      folders,
    } = question
    return new Promise((resolve) => {
      const field = text === undefined ? [] : [make('input', { value: text, ariaLabel: message })]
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
        {},
        ...(title ? [make('p', { textContent: title })] : []),
        make('h1', { textContent: message }),
        ...(detail ? [make('p', { textContent: detail })] : []),
        ...list,
        ...field,
        make('footer', {}, ...actions),
      )
      const close = openDialog(content, {
        onKey(event) {
          if (event.isComposing) return
          if (event.key === 'Escape') answer({ button: cancelButton })
          const hasOwnEnter = /^(button|select)$/.test(event.target.localName)
          if (event.key === 'Enter' && !hasOwnEnter) answer({ button: defaultButton })
        },
      })
      const answer = (reply) => {
        questions.delete(question.id)
        close()
        resolve({ ...reply, text: field[0]?.value })
      }
      questions.set(question.id, () => answer({ button: cancelButton }))
      const first = field[0] ?? actions[defaultButton]
      first?.focus()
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

  async function showPageDialog(id, event) {
    event.preventDefault()
    const { messageType: type, messageText, defaultPromptText, url, dialog } = event
    const reply = await ask({
      id: `page ${id}`,
      message: `${new URL(url).host || '网页'} 显示：`,
      detail: messageText,
      buttons: type === 'alert' ? ['确定'] : ['取消', '确定'],
      defaultButton: type === 'alert' ? 0 : 1,
      ...(type === 'prompt' && { text: defaultPromptText ?? '' }),
    })
    if (type === 'alert' || reply.button === 1) dialog.ok(reply.text ?? '')
    else dialog.cancel()
  }

  /** Keeps what is to be done with an answer until the client gives it under the returned number. */
  function awaitAnswer(settleWith) {
    questions.set(++serial, settleWith)
    return serial
  }

  function settle(question, answer) {
    questions.get(question)?.(answer)
    questions.delete(question)
  }

  return { ask, settle, awaitAnswer, showPageDialog }
}

/**
 * The page of a window. It holds every web view as a frame of its own and draws what Chromium has no
 * place for: the menu bar and the dialogs.
 */
export default function startHost() {
  const tell = (kind, details = {}) => globalThis.hostTell(JSON.stringify({ kind, ...details }))
  const stage = document.getElementById('stage')
  const frames = new Map()
  const questions = new Map()
  let serial = 0

  const make = (tag, properties = {}, ...children) => {
    const element = Object.assign(document.createElement(tag), properties)
    element.append(...children)
    return element
  }

  // ---- frames

  async function addFrame({ id, partition, mark }) {
    const frame = document.createElement('controlledframe')
    frame.partition = partition
    frame.addEventListener('newwindow', (event) => {
      event.preventDefault()
      event.window.discard()
      tell('newWindow', { id, url: event.targetUrl })
    })
    frame.addEventListener('loadabort', ({ code, reason, url, isTopLevel }) => {
      tell('loadFailed', { id, code, reason, url, mainFrame: isTopLevel })
    })
    frame.addEventListener('permissionrequest', (event) => {
      event.preventDefault()
      const request = ++serial
      questions.set(request, (allowed) => (allowed ? event.request.allow() : event.request.deny()))
      tell('permission', { id, request, permission: event.permission })
    })
    frame.addEventListener('dialog', (event) => void showPageDialog(id, event))
    frames.set(id, frame)
    stage.append(frame)
    const settled = () =>
      new Promise((resolve) => frame.addEventListener('loadstop', resolve, { once: true }))
    frame.src = mark
    await settled()
    // Sites need not know how their page is embedded. This loads the frame anew.
    frame.setClientHintsUABrandEnabled(false)
    await settled()
  }

  function removeFrame(id) {
    frames.get(id)?.remove()
    frames.delete(id)
  }

  /** Hidden views lie below the window's own page at full size: so they go on painting. */
  function arrange(places) {
    for (const { id, x, y, width, height, layer } of places) {
      const style = frames.get(id)?.style
      if (!style) continue
      Object.assign(style, {
        left: `${x}px`,
        top: `${y}px`,
        width: `${width}px`,
        height: `${height}px`,
        zIndex: String(layer),
      })
      if (layer < 0 && document.activeElement === frames.get(id)) document.activeElement.blur()
    }
  }

  /**
   * The browser takes a picture of a page when it is next shown, which a covered one never is. So it
   * is lifted above the others for the moment, too faint to be seen.
   */
  function lift(id, isLifted) {
    const frame = frames.get(id)
    frame?.classList.toggle('lifted', isLifted && Number(frame.style.zIndex) < 1)
  }

  async function setZoom(id, factor) {
    const frame = frames.get(id)
    await frame?.setZoomMode('per-view')
    await frame?.setZoom(factor)
  }

  // ---- the one keyboard focus of the window

  let owner = null
  let isMovingFocus = false

  const moveFocus = (move) => {
    isMovingFocus = true
    move()
    isMovingFocus = false
  }

  /** Keys reach only the focused frame, so whoever drives another one borrows the focus. */
  function borrowKeyboard(id, needsFocus) {
    owner = document.activeElement
    if (needsFocus && owner !== frames.get(id)) moveFocus(() => frames.get(id)?.focus())
  }

  /** A click moves the keyboard without this document noticing, so it is handed back in any case. */
  function returnKeyboard(id) {
    if (owner === frames.get(id)) return
    moveFocus(() => {
      document.activeElement?.blur()
      if (owner !== document.body) owner?.focus()
    })
  }

  function focusedFrame() {
    return [...frames].find(([, frame]) => frame === document.activeElement)?.[0] ?? null
  }

  // ---- dialogs

  /** Not modal in the page's sense: covered pages must be able to take agents' keys meanwhile. */
  function openDialog(content, { onKey, onClose }) {
    const before = document.activeElement
    const shade = make('div', { className: 'shade modal' }, content)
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
      if (before !== document.body) before?.focus()
    }
  }

  function keepFocusIn(content, event) {
    const stops = [...content.querySelectorAll('input, select, button')]
    const next = stops.indexOf(document.activeElement) + (event.shiftKey ? -1 : 1)
    event.preventDefault()
    stops.at(next % stops.length)?.focus()
  }

  /** Answers with the button's index, and with the text when there is a field for it. */
  function ask(question) {
    const {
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
          if (event.key === 'Enter' && event.target === field[0]) answer({ button: defaultButton })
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

  function settle(question, answer) {
    questions.get(question)?.(answer)
    questions.delete(question)
  }

  // ---- menu

  let closeMenu = () => {}

  function setMenu(menus) {
    closeMenu()
    const bar = document.getElementById('menu')
    const before = bar.childElementCount
    bar.replaceChildren(
      ...menus.map((menu) =>
        make('button', {
          textContent: menu.label,
          ariaHasPopup: 'menu',
          onclick: (event) => openMenu(menu, event.currentTarget),
          onpointerenter: (event) => {
            if (document.querySelector('.popup')) openMenu(menu, event.currentTarget)
          },
        }),
      ),
    )
    if (Boolean(before) !== Boolean(menus.length)) reportSize()
  }

  function openMenu(menu, button) {
    closeMenu()
    const before = document.activeElement
    const popup = make('div', { className: 'popup', role: 'menu' }, ...menu.items.map(menuEntry))
    const shade = make('div', { className: 'shade', onpointerdown: () => closeMenu() })
    const { left, bottom } = button.getBoundingClientRect()
    Object.assign(popup.style, { left: `${left}px`, top: `${bottom + 2}px` })
    // The bar stays reachable, so the pointer can move on to the next menu.
    shade.style.top = `${bottom}px`
    button.ariaExpanded = 'true'
    closeMenu = () => {
      popup.remove()
      shade.remove()
      button.ariaExpanded = 'false'
      closeMenu = () => {}
      if (before !== document.body) before?.focus()
    }
    popup.addEventListener('keydown', (event) => moveInMenu(event, popup, button))
    document.body.append(shade, popup)
    popup.querySelector('button:not(:disabled)')?.focus()
  }

  function menuEntry(item) {
    if (item.separator) return make('hr')
    const keys = (item.shortcut ?? '').replace('CommandOrControl', 'Ctrl')
    return make(
      'button',
      {
        role: 'menuitem',
        disabled: !item.enabled,
        onclick: () => {
          closeMenu()
          tell('menu', { key: item.key })
        },
      },
      item.label,
      make('small', { textContent: keys }),
    )
  }

  function moveInMenu(event, popup, button) {
    const entries = [...popup.querySelectorAll('button:not(:disabled)')]
    const at = entries.indexOf(document.activeElement)
    const neighbour = {
      ArrowLeft: button.previousElementSibling ?? button.parentElement.lastElementChild,
      ArrowRight: button.nextElementSibling ?? button.parentElement.firstElementChild,
    }[event.key]
    if (event.key === 'Escape') closeMenu()
    else if (event.key === 'ArrowDown') entries[(at + 1) % entries.length]?.focus()
    else if (event.key === 'ArrowUp') entries.at(at - 1)?.focus()
    else if (neighbour) neighbour.click()
  }

  // ---- pictures

  /** Cuts and scales a picture; both sides speak Base64. */
  async function convert({ data, area, size, type, quality }) {
    const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0))
    const { x, y, width, height } = area
    const bitmap = await createImageBitmap(new Blob([bytes]), x, y, width, height, {
      resizeWidth: size.width,
      resizeHeight: size.height,
      resizeQuality: 'high',
    })
    const canvas = new OffscreenCanvas(size.width, size.height)
    canvas.getContext('2d').drawImage(bitmap, 0, 0)
    const blob = await canvas.convertToBlob({ type, quality: quality / 100 })
    const reader = new FileReader()
    const read = new Promise((resolve) => reader.addEventListener('load', resolve))
    reader.readAsDataURL(blob)
    await read
    return reader.result.split(',')[1]
  }

  // ---- the window itself

  function reportSize() {
    tell('resize', { width: stage.clientWidth, height: stage.clientHeight })
  }

  function notify({ id, title, body, silent }) {
    const shown = new Notification(title, { body, silent })
    shown.addEventListener('click', () => tell('notification', { id }))
  }

  addEventListener('resize', reportSize)
  addEventListener('focus', () => isMovingFocus || tell('focus'))
  // A reload or a browser shortcut here would take every view with it.
  addEventListener('keydown', (event) => {
    if (event.ctrlKey && !/^[acvxz]$/i.test(event.key)) event.preventDefault()
    if (/^F\d+$/.test(event.key)) event.preventDefault()
  })
  addEventListener('beforeunload', (event) => event.preventDefault())
  addEventListener('contextmenu', (event) => event.preventDefault())

  globalThis.shellHost = {
    addFrame,
    removeFrame,
    arrange,
    lift,
    setZoom,
    borrowKeyboard,
    returnKeyboard,
    focusedFrame,
    ask,
    settle,
    setMenu,
    notify,
    convert,
    setTitle: (title) => void (document.title = title || '\u200b'),
    setBackground: (colour) => stage.style.setProperty('--background', colour),
  }
  reportSize()
  return 'HTMLControlledFrameElement' in globalThis
}

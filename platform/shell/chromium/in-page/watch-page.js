/**
 * Isolated world of every frame: reports what the protocol keeps to itself. `shortcuts` are the client's
 * own, written as `shortcutOf` writes a key press.
 */
export default function watchPage({ shortcuts }) {
  const tell = globalThis.shellTell
  /** What browsers do with these keys, for the page that has the keyboard. */
  const browsing = {
    F5: 'reload',
    'CommandOrControl+R': 'reload',
    'CommandOrControl+P': 'print',
    'CommandOrControl+L': 'address',
    'CommandOrControl+W': 'close',
    F10: 'menu',
    'Alt+ArrowLeft': 'back',
    'Alt+ArrowRight': 'forward',
  }
  returnStrayKeys()
  reportTitle()
  reportTyping()
  reportShortcuts()
  keepPageFromUnloadable()
  askForEditMenu()

  /** While the client clicks or types here, the user's keys for another page may land in this one. */
  function returnStrayKeys() {
    const onKey = (event) => {
      if (!event.isTrusted || !(performance.now() < globalThis.shellCatchesUntil)) return
      if (event.key === globalThis.shellAwaitsKey) return
      event.preventDefault()
      event.stopImmediatePropagation()
      if (event.type !== 'keydown') return
      const { key, code, keyCode, altKey, ctrlKey, metaKey, shiftKey } = event
      const modifiers = altKey * 1 + ctrlKey * 2 + metaKey * 4 + shiftKey * 8
      tell(`stray ${JSON.stringify({ key, code, windowsVirtualKeyCode: keyCode, modifiers })}`)
    }
    for (const type of ['keydown', 'keypress', 'keyup']) addEventListener(type, onKey, true)
  }

  function reportTitle() {
    if (window !== top) return
    let last
    const report = () => {
      if (document.title !== last) tell(`title ${(last = document.title)}`)
    }
    const titles = new MutationObserver(report)
    const observe = () => {
      // A window may have been written into before it is watched.
      if (document.title) report()
      titles.observe(document, { childList: true, subtree: true, characterData: true })
    }
    observe()
    // A window that has just been opened keeps this, but not its document, for its first page.
    addEventListener('DOMContentLoaded', observe)
  }

  /** Others who drive a page wait until the user's fingers rest. */
  function reportTyping() {
    let last = -Infinity
    const onKey = (event) => {
      if (!event.isTrusted || event.timeStamp - last < 80) return
      last = event.timeStamp
      tell('typing')
    }
    addEventListener('keydown', onKey, true)
    addEventListener('pointerdown', (event) => event.isTrusted && tell('pressed'), true)
    addEventListener('compositionstart', (event) => event.isTrusted && tell('composing'), true)
    addEventListener('compositionend', (event) => event.isTrusted && tell('composed'), true)
  }

  function reportShortcuts() {
    const shortcutOf = (event) => {
      const parts = [
        (event.ctrlKey || event.metaKey) && 'CommandOrControl',
        event.altKey && 'Alt',
        event.shiftKey && 'Shift',
        event.code.replace(/^(Key|Digit)/, '').replace('Comma', ','),
      ]
      return parts.filter(Boolean).join('+')
    }
    addEventListener(
      'keydown',
      (event) => {
        const shortcut = shortcutOf(event)
        if (!event.isTrusted || !shortcuts.includes(shortcut)) return
        event.preventDefault()
        event.stopImmediatePropagation()
        if (!event.repeat) tell(`shortcut ${shortcut}`)
      },
      true,
    )
    // What neither the client nor the page uses would reload the window or open a browser's.
    const editing = /^(Shift\+)?([ACVXZYF]|Insert|Arrow\w+|Home|End|Backspace|Delete|Enter)$/
    const ofWindow = /^(Shift\+)?(Equal|Minus|0|Numpad(Add|Subtract|0))$/
    const isHarmless = (shortcut) => {
      const [, key] = /^CommandOrControl\+(.+)/.exec(shortcut) ?? []
      return shortcut === 'F11' || editing.test(key) || ofWindow.test(key)
    }
    addEventListener('keydown', (event) => {
      const shortcut = shortcutOf(event)
      const operation = event.isTrusted && !event.defaultPrevented && browsing[shortcut]
      if (operation) tell(`browse ${operation}`)
      const isBrowsers = /^CommandOrControl\+.*[^+]$|^(Shift\+)?F\d+$/.test(shortcut)
      const isModifier = /(Control|Meta|Shift|Alt)(Left|Right)$/.test(shortcut)
      const isKept = isBrowsers && !isModifier && !isHarmless(shortcut)
      if (operation || isKept) event.preventDefault()
    })
  }

  /** The browser's own menu has nothing here but what developers need. */
  function askForEditMenu() {
    const fields = 'textarea, input, [contenteditable=true]'
    addEventListener('contextmenu', (event) => {
      if (event.defaultPrevented) return
      event.preventDefault()
      /** @type {any} */
      const [target] = event.composedPath()
      const field = target?.closest?.(fields)
      const { selectionStart, selectionEnd, disabled, readOnly } = field ?? {}
      const isField =
        Boolean(field) && !disabled && !readOnly && !/^(checkbox|radio)$/.test(field.type)
      const hasSelection = String(getSelection()) !== '' || selectionStart !== selectionEnd
      const { clientX: x, clientY: y } = event
      if (window === top && (isField || hasSelection)) {
        tell(`editing ${JSON.stringify({ x, y, isField, hasSelection })}`)
      }
    })
  }

  /** An address that no page can show would put a failure page in the place of the user's work. */
  function keepPageFromUnloadable() {
    if (window !== top) return
    globalThis.navigation?.addEventListener('navigate', (event) => {
      const { url } = event.destination
      if (/^(https?|about|data|blob|javascript):/.test(url)) return
      event.preventDefault()
      tell(`unloadable ${url}`)
    })
  }
}

/** The menu bar, and the menu for what is edited in the client's own pages. */
export default function drawMenu(host) {
  const { make, tell } = host
  const [bar] = document.querySelectorAll('nav')
  /**
   * The menu on the screen: `at` is its place in the bar, if it has one.
   * @type {{ at: any, popup: HTMLElement, shade: HTMLElement, before: Element | null } | null}
   */
  let open = null

  function setMenu(menus) {
    const before = bar.childElementCount
    bar.replaceChildren(
      ...menus.map((menu, at) =>
        make('button', {
          textContent: menu.label,
          ariaHasPopup: 'menu',
          // The page that the menu's entries are for keeps the keyboard.
          onmousedown: (event) => event.preventDefault(),
          onclick: () => openMenu(menu, at),
          onpointerenter: () => {
            if (open?.at !== undefined) openMenu(menu, at)
          },
        }),
      ),
    )
    if (Boolean(before) !== Boolean(menus.length)) host.reportSize()
    if (open?.at === undefined) return
    if (menus[open.at]) fill(open, menus[open.at].items)
    else closeMenu()
  }

  /** Answers who had the keyboard before the menu. */
  function takeAway() {
    if (!open) return host.keyboardHolder()
    const { at, popup, shade, before } = open
    popup.remove()
    shade.remove()
    if (bar.children[at]) bar.children[at].ariaExpanded = 'false'
    open = null
    return before
  }

  const closeMenu = () => open && host.giveKeyboard(takeAway())

  function openPopup(items, { left, top }, at) {
    // Whoever moves on to the next menu gets the keyboard back after that one.
    const before = takeAway()
    const popup = make('div', { className: 'popup', role: 'menu' })
    const shade = make('div', { className: 'shade', onpointerdown: closeMenu })
    // The bar stays reachable, so the pointer can move on to the next menu.
    if (at !== undefined) shade.style.top = `${bar.children[at].getBoundingClientRect().bottom}px`
    popup.addEventListener('keydown', moveInMenu)
    open = { at, popup, shade, before }
    document.body.append(shade, popup)
    fill(open, items)
    const { offsetWidth, offsetHeight } = popup
    popup.style.left = `${Math.max(0, Math.min(left, innerWidth - offsetWidth))}px`
    popup.style.top = `${Math.max(0, Math.min(top, innerHeight - offsetHeight))}px`
  }

  function fill({ popup, at }, items) {
    const chosen = entriesOf(popup).find((one) => one === document.activeElement)?.value
    popup.replaceChildren(...items.map(menuEntry))
    if (bar.children[at]) bar.children[at].ariaExpanded = 'true'
    const entries = entriesOf(popup)
    const first = entries.find(({ value }) => value === chosen) ?? entries[0]
    first?.focus()
  }

  function openMenu({ items }, at) {
    const { left, bottom } = bar.children[at].getBoundingClientRect()
    openPopup(items, { left, top: bottom + 2 }, at)
  }

  const openMenuBar = () => bar.querySelector('button')?.click()

  function openEditMenu(id, { x, y, isField, hasSelection }) {
    const frame = host.frames.get(id)
    if (!frame || frame.tabIndex < 0) return
    const { left, top } = frame.getBoundingClientRect()
    const entry = (role, label, keys, enabled) => ({
      role,
      label,
      shortcut: `CommandOrControl+${keys}`,
      enabled,
    })
    const items = [
      entry('undo', '撤销', 'Z', isField),
      { separator: true },
      entry('cut', '剪切', 'X', isField && hasSelection),
      entry('copy', '复制', 'C', hasSelection),
      entry('paste', '粘贴', 'V', isField),
      entry('selectAll', '全选', 'A', isField),
    ]
    openPopup(items, { left: left + x, top: top + y })
  }

  const entriesOf = (popup) => [...popup.querySelectorAll('button:not(:disabled)')]

  function menuEntry({ separator, key, role, label, shortcut, enabled }) {
    if (separator) return make('hr')
    const keys = (shortcut ?? '').replace('CommandOrControl', 'Ctrl')
    return make(
      'button',
      {
        role: 'menuitem',
        value: key ?? role,
        disabled: !enabled,
        onclick: () => {
          closeMenu()
          if (role) tell('edit', { role })
          else tell('menu', { key })
        },
      },
      label,
      make('small', { textContent: keys }),
    )
  }

  function moveInMenu(event) {
    if (!open) return
    const entries = entriesOf(open.popup)
    const at = entries.indexOf(document.activeElement)
    const button = bar.children[open.at]
    const neighbour =
      button &&
      {
        ArrowLeft: button.previousElementSibling ?? bar.lastElementChild,
        ArrowRight: button.nextElementSibling ?? bar.firstElementChild,
      }[event.key]
    if (event.key === 'Escape' || event.key === 'F10') closeMenu()
    else if (event.key === 'ArrowDown') entries[(at + 1) % entries.length]?.focus()
    else if (event.key === 'ArrowUp') entries.at(at - 1)?.focus()
    else if (neighbour) neighbour.click()
  }

  return { setMenu, openMenuBar, openEditMenu }
}

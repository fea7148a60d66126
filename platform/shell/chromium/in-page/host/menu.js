/** The menu bar. */
export default function drawMenu(host) {
  const { make, tell } = host
  const bar = document.getElementById('menu')
  let closeMenu = () => {}
  /** Gives an open menu its new entries. */
  let refill = () => {}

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
            if (document.querySelector('.popup')) openMenu(menu, at)
          },
        }),
      ),
    )
    if (Boolean(before) !== Boolean(menus.length)) host.reportSize()
    refill(menus)
  }

  function openMenu(menu, at) {
    closeMenu()
    const before = host.keyboardHolder()
    const popup = make('div', { className: 'popup', role: 'menu' })
    const shade = make('div', { className: 'shade', onpointerdown: () => closeMenu() })
    const { left, bottom } = bar.children[at].getBoundingClientRect()
    Object.assign(popup.style, { left: `${left}px`, top: `${bottom + 2}px` })
    // The bar stays reachable, so the pointer can move on to the next menu.
    shade.style.top = `${bottom}px`
    const fill = ({ items }) => {
      const { value: chosen } = document.activeElement
      popup.replaceChildren(...items.map(menuEntry))
      bar.children[at].ariaExpanded = 'true'
      const entries = entriesOf(popup)
      const first = entries.find(({ value }) => value === chosen) ?? entries[0]
      first?.focus()
    }
    closeMenu = () => {
      popup.remove()
      shade.remove()
      if (bar.children[at]) bar.children[at].ariaExpanded = 'false'
      closeMenu = refill = () => {}
      host.giveKeyboard(before)
    }
    refill = (menus) => (menus[at] ? fill(menus[at]) : closeMenu())
    popup.addEventListener('keydown', (event) => moveInMenu(event, popup, bar.children[at]))
    document.body.append(shade, popup)
    fill(menu)
  }

  const entriesOf = (popup) => [...popup.querySelectorAll('button:not(:disabled)')]

  function menuEntry(item) {
    if (item.separator) return make('hr')
    const keys = (item.shortcut ?? '').replace('CommandOrControl', 'Ctrl')
    return make(
      'button',
      {
        role: 'menuitem',
        value: item.key,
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
    const entries = entriesOf(popup)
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

  return { setMenu }
}

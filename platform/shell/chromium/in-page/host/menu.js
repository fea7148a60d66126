/** The menu bar. */
export default function drawMenu(host) {
  const { make, tell } = host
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
          // The page that the menu's entries are for keeps the keyboard.
          onmousedown: (event) => event.preventDefault(),
          onclick: (event) => openMenu(menu, event.currentTarget),
          onpointerenter: (event) => {
            if (document.querySelector('.popup')) openMenu(menu, event.currentTarget)
          },
        }),
      ),
    )
    if (Boolean(before) !== Boolean(menus.length)) host.reportSize()
  }

  function openMenu(menu, button) {
    closeMenu()
    const before = host.keyboardHolder()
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
      host.giveKeyboard(before)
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

  return { setMenu }
}

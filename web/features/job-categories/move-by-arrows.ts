const focusable = (list: Element) => [
  ...list.querySelectorAll<HTMLElement>('button:not(:disabled)'),
]

/** A column takes the focus at its own place for it, or at its first option. */
export function enterColumn(column: Element | null | undefined) {
  if (!column) return
  const options = focusable(column)
  const target = options.find(({ tabIndex }) => tabIndex === 0) ?? options[0]
  target?.focus()
}

/** Up and down go through a list, left and right to the lists beside it. */
export function moveByArrows(event: KeyboardEvent) {
  const list = event.currentTarget as HTMLElement
  const options = focusable(list)
  const place = options.indexOf(event.target as HTMLElement)
  const targets: Partial<Record<string, HTMLElement | undefined>> = {
    ArrowDown: options[place + 1],
    ArrowUp: options[place - 1],
    Home: options[0],
    End: options.at(-1),
  }
  if (event.key === 'ArrowRight') enterColumn(list.parentElement?.nextElementSibling)
  else if (event.key === 'ArrowLeft') enterColumn(list.parentElement?.previousElementSibling)
  else if (event.key in targets) targets[event.key]?.focus()
  else return
  event.preventDefault()
}

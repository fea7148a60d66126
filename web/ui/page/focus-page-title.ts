/**
 * Brings keyboard and screen reader to the start of the page on show. The title takes no part in
 * the order of the tab key: from it the next stop is the page's first control.
 */
export function focusPageTitle(root: ParentNode = document): void {
  const start =
    root.querySelector<HTMLElement>('main h1') ?? root.querySelector<HTMLElement>('main')
  if (!start) return
  start.tabIndex = -1
  start.focus({ preventScroll: true })
}

/**
 * Lets the lists of a page open within it: Chromium's own would be missing from its pictures. Sites
 * keep the look that they have given them.
 */
export default function showLists() {
  const used = 'select:is(:hover, :focus, :open):not([multiple], [size])'
  function show() {
    const sheet = new CSSStyleSheet()
    sheet.replaceSync(`
      ${used}, ::picker(select) { appearance: base-select !important }
      :where(${used}) { min-block-size: 0; padding-block: 0 }
    `)
    document.adoptedStyleSheets.push(sheet)
  }
  show()
  // The first page of a window that another has opened may come without a new run of this.
  if (opener) addEventListener('load', show)
}

/** A list of options opens in a window of its own, which no picture shows; this kind opens in the page. */
export default function openSelectsInPage(isOn) {
  const sheet = (globalThis.shellSelects ??= new CSSStyleSheet())
  sheet.replaceSync(isOn ? 'select, ::picker(select) { appearance: base-select }' : '')
  if (!document.adoptedStyleSheets.includes(sheet)) document.adoptedStyleSheets.push(sheet)
}

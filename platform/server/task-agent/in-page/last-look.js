const FIELDS =
  'select, textarea, input:not([type=hidden], [type=checkbox], [type=button], [type=submit])'

/** A page without fields of its own may show the whole form once more, and ask whether to send it. */
export default function lastLook() {
  return document.querySelector(FIELDS) ? '' : document.body.innerText
}

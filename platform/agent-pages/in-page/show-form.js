/** In the world of whoever reads the page for its agent: answers what stands there when the guard asks. */
export default function showForm(channel) {
  const FIELDS = 'input:not([type=hidden], [type=search]), select, textarea, [contenteditable=true]'
  const PRESSED = 'input:is([type=submit], [type=button], [type=image], [type=reset])'

  function isFilledIn(field) {
    if (field.matches(PRESSED)) return false
    if (field.matches('[type=checkbox], [type=radio]')) return field.checked
    return (field.value ?? field.innerText).trim() !== ''
  }

  /** Reading a long page takes a while, and its user waits for what they have pressed. */
  function holdsAnswers(root) {
    for (const one of root.querySelectorAll('*')) {
      if (one.matches(FIELDS) && isFilledIn(one)) return true
      const inner = one.shadowRoot ?? (one.matches('iframe, frame') && one.contentDocument)
      if (inner && holdsAnswers(inner)) return true
    }
    return false
  }

  return (look) => {
    if (self !== top) return
    addEventListener(`${channel} look`, () => {
      if (!holdsAnswers(document)) return
      dispatchEvent(new CustomEvent(`${channel} seen`, { detail: JSON.stringify(look()) }))
    })
  }
}

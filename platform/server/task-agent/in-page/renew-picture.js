import pageControls from '@/platform/page-controls/controls.js'

/** Has a page show its picture of letters anew, as its user would by a click on it. Answers whether there is one. */
export default function renewPicture() {
  const { isSecret } = pageControls()
  const MOST_LEVELS = 4

  /** Old sites have their forms in frames. */
  function* everyDocument(page = document) {
    yield page
    for (const frame of page.querySelectorAll('iframe, frame')) {
      const inner = /** @type {HTMLIFrameElement} */ (frame).contentDocument
      if (inner) yield* everyDocument(inner)
    }
  }

  function isPicture(element) {
    const { width, height } = element.getBoundingClientRect()
    const hasSize = width >= 40 && width <= 260 && height >= 15 && height <= 110
    return hasSize && !element.closest('a[href]')
  }

  function pictureBeside(field) {
    let around = field.parentElement
    for (let level = 0; around && level < MOST_LEVELS; level++) {
      const found = [...around.querySelectorAll('img, canvas, svg')].find(isPicture)
      if (found) return found
      around = around.parentElement
    }
    return null
  }

  for (const page of everyDocument()) {
    for (const field of page.querySelectorAll('input:not([type=password])')) {
      const isOpen = field.value === '' && field.checkVisibility() && isSecret(field)
      const picture = isOpen ? pictureBeside(field) : null
      picture?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }))
      if (picture) return true
    }
  }
  return false
}

/** Where a page shows a test of being human, in fractions of what is seen of it; null without one. */
export default function findPuzzle() {
  const NAMES = /captcha|geetest|tcaptcha|yidun|puzzle|slide-?verify|verify-?slide/i
  const WORDS = /拼图|拖动滑块|安全验证|人机验证/
  const isShown = ({ width, height }) => width > 100 && height > 40
  const [MARGIN, WIDTH, HEIGHT] = [24, 360, 120]
  const cut = (value) => Math.min(1, Math.max(0, value))

  function regionOf(box) {
    const [left, top] = [cut(box.x / innerWidth), cut(box.y / innerHeight)]
    const width = cut(box.right / innerWidth) - left
    const height = cut(box.bottom / innerHeight) - top
    if (width <= 0 || height <= 0) return null
    return {
      x: left,
      y: top,
      width,
      height,
      viewportWidth: innerWidth,
      viewportHeight: innerHeight,
    }
  }

  /** A frame of another site tells nothing of itself. */
  const frames = (page) =>
    [...page.querySelectorAll('iframe, frame')].flatMap(({ contentDocument }) =>
      contentDocument ? [contentDocument, ...frames(contentDocument)] : [],
    )
  /** Where something stands on the whole page, whatever frame it is in. */
  function boxOf(element) {
    const { x, y, width, height } = element.getBoundingClientRect()
    const frame = element.ownerDocument.defaultView?.frameElement
    if (!frame) return new DOMRect(x, y, width, height)
    const outer = boxOf(frame)
    const [left, top] = [outer.x + frame.clientLeft, outer.y + frame.clientTop]
    return new DOMRect(left + x, top + y, width, height)
  }

  const isPictureFor = (field) => (element) => {
    const { y, width, height } = element.getBoundingClientRect()
    const isNear = Math.abs(y - field.getBoundingClientRect().y) < 100
    return isNear && width >= 40 && width <= 300 && height >= 15 && height <= 120
  }
  /** Letters in a picture stand beside the field that they are typed into. */
  function pictureFor(field) {
    for (let part = field.parentElement, level = 0; part && level < 4; part = part.parentElement) {
      level += 1
      const picture = [...part.querySelectorAll('img, canvas, svg')].find(isPictureFor(field))
      const text = `${part.textContent}${field.placeholder}`.replaceAll(/\s/g, '')
      if (picture && /验证码|校验码|captcha/i.test(text)) return picture
    }
    return null
  }
  function findLetters() {
    const fields = [document, ...frames(document)].flatMap((page) => [
      ...page.querySelectorAll('input:not([type]), input[type=text]'),
    ])
    const field = fields.find((one) => one.offsetWidth > 0 && pictureFor(one))
    if (!field) return null
    field.scrollIntoView({ block: 'center', behavior: 'instant' })
    const [own, picture] = [boxOf(field), boxOf(pictureFor(field))]
    const [left, top] = [Math.min(own.x, picture.x), Math.min(own.y, picture.y)]
    const [right, bottom] = [
      Math.max(own.right, picture.right),
      Math.max(own.bottom, picture.bottom),
    ]
    // With some of what stands around it, such as its caption.
    const width = Math.max(right - left + 2 * MARGIN, WIDTH)
    const height = Math.max(bottom - top + 2 * MARGIN, HEIGHT)
    const [x, y] = [(left + right - width) / 2, (top + bottom - height) / 2]
    return regionOf(new DOMRect(x, y, width, height))
  }

  const named = [...document.querySelectorAll('[class], [id], [aria-label]')].filter((element) => {
    const names = [element.id, element.getAttribute('class'), element.getAttribute('aria-label')]
    return names.some((name) => name && (NAMES.test(name) || WORDS.test(name)))
  })
  // The outermost one holds both the picture and its slider.
  const [found] = named
    .map((element) => element.getBoundingClientRect())
    .filter((box) => isShown(box))
  const puzzle = found && regionOf(found)
  if (puzzle) return { type: 'slide', region: puzzle }
  const letters = findLetters()
  return letters && { type: 'text', region: letters }
}

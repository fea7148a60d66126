/** Where a page shows a test of being human, in fractions of what is seen of it; null without one. */
export default function findPuzzle() {
  const NAMES = /captcha|geetest|tcaptcha|yidun|puzzle|slide-?verify|verify-?slide/i
  const WORDS = /拼图|拖动滑块|安全验证|人机验证/
  const isShown = ({ width, height }) => width > 100 && height > 40
  const cut = (value) => Math.min(1, Math.max(0, value))
  const named = [...document.querySelectorAll('[class], [id], [aria-label]')].filter((element) => {
    const names = [element.id, element.getAttribute('class'), element.getAttribute('aria-label')]
    return names.some((name) => name && (NAMES.test(name) || WORDS.test(name)))
  })
  // The outermost one holds both the picture and its slider.
  const [found] = named
    .map((element) => element.getBoundingClientRect())
    .filter((box) => isShown(box))
  if (!found) return null
  const [left, top] = [cut(found.x / innerWidth), cut(found.y / innerHeight)]
  const width = cut(found.right / innerWidth) - left
  const height = cut(found.bottom / innerHeight) - top
  if (width <= 0 || height <= 0) return null
  const viewport = { viewportWidth: innerWidth, viewportHeight: innerHeight }
  return { x: left, y: top, width, height, ...viewport }
}

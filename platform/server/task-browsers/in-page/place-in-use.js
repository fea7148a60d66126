/** Where the user works: the field that has the keyboard, else all fields in sight. */
export default function placeInUse() {
  const fields = 'input:not([type=hidden]), textarea, select, [contenteditable=true]'
  let [view, left, top] = [document, 0, 0]
  /** @type {any} */
  let focused = document.activeElement
  while (focused?.contentDocument) {
    const frame = focused.getBoundingClientRect()
    left += frame.x
    top += frame.y
    view = focused.contentDocument
    focused = view.activeElement
  }
  const isField = focused !== null && focused.matches(fields)
  const boxes = (isField ? [focused] : [...view.querySelectorAll(fields)])
    .map((element) => element.getBoundingClientRect())
    .filter(
      ({ width, height, bottom, y }) =>
        width > 0 && height > 0 && bottom > 0 && top + y < innerHeight,
    )
  if (boxes.length === 0) return null

  /** What a field is called stands beside it, in whatever element. */
  const FURTHEST = 240
  const texts = view.createTreeWalker(view.body, NodeFilter.SHOW_TEXT)
  const range = view.createRange()
  const captions = []
  while (texts.nextNode()) {
    if (!texts.currentNode.nodeValue?.trim()) continue
    range.selectNodeContents(texts.currentNode)
    const { x: start, right: end, y: from, bottom: to } = range.getBoundingClientRect()
    const isBeside = ({ x: field, y: upper, bottom: lower }) =>
      end > start && end <= field + 1 && field - end < FURTHEST && from < lower && to > upper
    if (boxes.some(isBeside)) captions.push(start)
  }
  const x = Math.min(...boxes.map((box) => box.x), ...captions)
  const y = Math.min(...boxes.map((box) => box.y))
  const width = Math.max(...boxes.map(({ right }) => right)) - x
  const height = Math.max(...boxes.map(({ bottom }) => bottom)) - y
  const part = (length, whole) => Math.min(1, Math.max(0, length / whole))
  return {
    x: part(left + x, innerWidth),
    y: part(top + y, innerHeight),
    width: part(width, innerWidth),
    height: part(height, innerHeight),
    isField,
  }
}

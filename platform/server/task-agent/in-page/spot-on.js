/** Where a press reaches an element, in the view of the whole page; null where something lies above it. */
export default function spotOn(element) {
  element.scrollIntoView({ block: 'center', behavior: 'instant' })
  const { x, y, width, height } = element.getBoundingClientRect()
  let spot = { x: x + width / 2, y: y + height / 2 }
  for (let at = element; ;) {
    const root = at.getRootNode()
    const hit = root.elementFromPoint(spot.x, spot.y)
    // What takes no press itself leaves it to what it is a part of.
    const isReached = at.contains(hit) || hit?.contains(at)
    const isWithin = root.host !== undefined && !root.contains(hit)
    if (!hit || !(isReached || isWithin)) return null
    const frame = root.host ? null : root.defaultView.frameElement
    if (!root.host && !frame) return spot
    if (frame) {
      const around = frame.getBoundingClientRect()
      spot = { x: spot.x + around.x + frame.clientLeft, y: spot.y + around.y + frame.clientTop }
    }
    at = root.host ?? frame
  }
}

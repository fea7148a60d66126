/** Many sites draw the next part of a form without another document, once they have taken this one. */
export default function ownStep(hasMovedOn, onMoved) {
  const LOOK_MS = 300
  const MOST_LOOKS = 30
  let timer = 0

  return (caption) => {
    clearInterval(timer)
    let looks = 0
    timer = setInterval(() => {
      const isThere = hasMovedOn()
      if (isThere || ++looks > MOST_LOOKS) clearInterval(timer)
      if (isThere) onMoved(caption)
    }, LOOK_MS)
  }
}

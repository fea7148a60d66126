import { onMounted, onUnmounted } from 'vue'

const EVERY = 5_000
const DURATION = 900
const AWAY_AFTER = 30_000

let buttons = 0
let timer: ReturnType<typeof setInterval> | undefined
let movedAt = 0

const noteMove = () => void (movedAt = Date.now())

function sweep(): void {
  if (Date.now() - movedAt > AWAY_AFTER) return
  const { dataset } = document.documentElement
  dataset['sheen'] = ''
  setTimeout(() => delete dataset['sheen'], DURATION)
}

/**
 * One clock for the light that runs over all buttons now and then, while somebody is there to see it.
 * An endless animation on each would keep the page drawing for nobody.
 */
export function useSheen(): void {
  onMounted(() => {
    if (buttons++ > 0) return
    noteMove()
    window.addEventListener('pointermove', noteMove, { passive: true })
    timer = setInterval(sweep, EVERY)
  })
  onUnmounted(() => {
    if (--buttons > 0) return
    window.removeEventListener('pointermove', noteMove)
    clearInterval(timer)
  })
}

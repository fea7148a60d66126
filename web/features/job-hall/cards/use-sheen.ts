import { onMounted, onUnmounted } from 'vue'

const EVERY = 5_000
const DURATION = 900

let buttons = 0
let timer: ReturnType<typeof setInterval> | undefined

function sweep(): void {
  const { dataset } = document.documentElement
  dataset['sheen'] = ''
  setTimeout(() => delete dataset['sheen'], DURATION)
}

/**
 * One clock for the light that runs over all buttons now and then. An endless animation on each would
 * keep the page drawing while nothing is to be seen.
 */
export function useSheen(): void {
  onMounted(() => {
    if (buttons++ === 0) timer = setInterval(sweep, EVERY)
  })
  onUnmounted(() => {
    if (--buttons === 0) clearInterval(timer)
  })
}

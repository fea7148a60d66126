import { followIn } from './doing.js'
import { everyRoot } from './drawn.js'
import { hear } from './hearing.js'

/** Transitions that move nothing. */
const PAINT = /color|shadow|background|border|outline|filter|fill|stroke/

const watched = new WeakSet()

let changedAt = performance.now()
let lookedAt = 0

const observer = new MutationObserver((records) => {
  changedAt = performance.now()
  hear(records)
})

function watch(root) {
  if (watched.has(root)) return
  watched.add(root)
  root.addEventListener('scroll', () => (changedAt = performance.now()), true)
  followIn(root)
  observer.observe(root, {
    subtree: true,
    childList: true,
    characterData: true,
    attributes: true,
  })
}

/** @type {(one: any) => boolean} */
const movesSomething = ({ playState, effect, transitionProperty }) =>
  playState === 'running' &&
  !PAINT.test(transitionProperty ?? '') &&
  Number(effect?.getComputedTiming().endTime) < 5000

/** For how long nothing on the page has changed or moved. */
export function restsFor() {
  if (lookedAt <= changedAt) everyRoot(document).forEach(watch)
  lookedAt = performance.now()
  const isMoving = document.getAnimations().some(movesSomething)
  if (isMoving || document.readyState === 'loading') changedAt = performance.now()
  return performance.now() - changedAt
}

import { topmostAt } from './places.js'

const LONGEST_MS = 3000
const PRESS = ['pointerdown', 'mousedown', 'pointerup', 'mouseup', 'click']

const drawn = () =>
  new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel()
    port1.addEventListener('message', resolve)
    port1.start()
    port2.postMessage(0)
  })

async function press(element, x, y) {
  for (const type of PRESS) {
    const Kind = type.startsWith('pointer') ? PointerEvent : MouseEvent
    const buttons = type.endsWith('down') ? 1 : 0
    const how = { bubbles: true, cancelable: true, composed: true, detail: 1, buttons }
    element.dispatchEvent(new Kind(type, { ...how, clientX: x, clientY: y }))
    // Pages take in a press before its release, as they do between events of the mouse.
    await Promise.resolve()
  }
}

/**
 * Presses the same thing again and again. As input each press would take longer than all of them do
 * here. When another thing comes to lie there, as an arrow beside a title that gets shorter, it ends.
 */
export async function pressInRow(x, y, times) {
  const start = performance.now()
  const first = topmostAt(x, y)?.outerHTML
  for (let done = 0; done < times && performance.now() - start < LONGEST_MS; done++) {
    const element = topmostAt(x, y)
    if (!element || element.outerHTML !== first) return
    await press(element, x, y)
    await drawn()
  }
}

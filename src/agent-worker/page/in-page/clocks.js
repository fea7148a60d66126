/** Clocks that are set for longer keep what was typed; nobody would wait so long for entries. */
const LONGEST_MS = 700
/** Whoever has asked may be stopped in the middle: the page gets its own back all the same. */
const FORGOTTEN_MS = 300_000

const SETS = ['setTimeout', 'setInterval', 'requestAnimationFrame', 'requestIdleCallback']
const CLEARS = ['clearTimeout', 'clearInterval']

/** The page, and its frames with fields that the agent reaches. */
function windowsIn(one) {
  const frames = [...one.document.querySelectorAll('iframe, frame')]
  const open = frames.filter((frame) => frame.contentDocument)
  return [one, ...open.flatMap((frame) => windowsIn(frame.contentWindow))]
}

/**
 * Stands among the page's own scripts for a moment, and notes the clocks that they set: most sites
 * wait for a pause before they look for what was typed, and some look for it again and again.
 */
export default function noteClocks() {
  const undo = []
  /** When each will ring, and after how long again. */
  const due = new Map()

  function listen(one, name, note) {
    const own = one[name]
    const noting = new Proxy(own, {
      apply(run, self, given) {
        const answer = Reflect.apply(run, self, given)
        note(given, answer)
        return answer
      },
    })
    if (!Reflect.set(one, name, noting)) return
    // A page may have put another one there meanwhile.
    undo.push(() => one[name] === noting && Reflect.set(one, name, own))
  }

  const stop = () => {
    for (const back of undo.splice(0)) back()
  }
  const forgotten = setTimeout(stop, FORGOTTEN_MS)

  for (const [at, one] of windowsIn(window).entries()) {
    for (const name of SETS) {
      listen(one, name, ([, delay], id) => {
        const ms = Number(delay) || 0
        const again = name === 'setInterval' ? ms : 0
        const key = name.startsWith('set') ? `${at} ${id}` : {}
        if (ms <= LONGEST_MS) due.set(key, { at: performance.now() + ms, again })
      })
    }
    for (const name of CLEARS) listen(one, name, ([id]) => due.delete(`${at} ${id}`))
  }

  /** What the click into a field has set off is over, but for what looks at it from then on. */
  function forgetOld() {
    for (const [key, { again }] of due) if (again === 0) due.delete(key)
  }
  window.addEventListener('input', forgetOld, { capture: true, once: true })
  undo.push(() => window.removeEventListener('input', forgetOld, { capture: true }))

  const leftOf = ({ at, again }) => {
    const left = at - performance.now()
    return left < 0 && again > 0 ? again + (left % again) : left
  }
  /** Answers for how many milliseconds the last one still runs; null when none was set. */
  return () => {
    stop()
    clearTimeout(forgotten)
    return due.size > 0 ? Math.max(0, ...[...due.values()].map(leftOf)) : null
  }
}

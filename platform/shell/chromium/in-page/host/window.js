/** The window itself. The other parts add their operations to the same `host`. */
export default function openWindow(host) {
  const [stage] = document.querySelectorAll('main')
  const tell = (kind, details = {}) => globalThis.hostTell(JSON.stringify({ kind, ...details }))

  const make = (tag, properties = {}, ...children) => {
    const element = Object.assign(document.createElement(tag), properties)
    element.append(...children)
    return element
  }

  function reportSize() {
    tell('resize', { width: stage.clientWidth, height: stage.clientHeight })
  }

  function notify({ id, title, body, silent }) {
    const shown = new Notification(title, { body, silent })
    shown.addEventListener('click', () => tell('notification', { id }))
  }

  addEventListener('resize', reportSize)
  addEventListener('focus', () => host.isMovingFocus() || tell('focus'))
  matchMedia('(display-state: minimized)').addEventListener('change', ({ matches }) =>
    tell('minimise', { isMinimised: matches }),
  )
  // A reload or a browser shortcut here would take every view with it.
  addEventListener('keydown', (event) => {
    if (event.ctrlKey && !/^[acvxz+=0-]$/i.test(event.key)) event.preventDefault()
    if (/^F\d+$/.test(event.key) && event.key !== 'F11') event.preventDefault()
  })
  addEventListener('beforeunload', (event) => event.preventDefault())
  addEventListener('contextmenu', (event) => event.preventDefault())

  return {
    tell,
    make,
    stage,
    /** Every view of the window by its id. */
    frames: new Map(),
    reportSize,
    notify,
    setTitle: (title) => void (document.title = title || '\u200b'),
    setBackground: (colour) => stage.style.setProperty('--background', colour),
  }
}

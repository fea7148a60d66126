/**
 * The page's own world: what `watchWindows` does for links, for windows and forms opened by scripts. Windows
 * that `mayStay` are dressed before they get their address.
 */
export default function keepOpeners({ mayStay }) {
  const opened = new WeakSet()
  const tell = (type, detail) => dispatchEvent(new CustomEvent(type, { detail }))
  const replace = (owner, name, wrap) => {
    const original = owner[name]
    owner[name] = wrap((self, args) => Reflect.apply(original, self, args))
  }
  replace(HTMLFormElement.prototype, 'submit', (submit) => {
    return function () {
      this.dispatchEvent(new Event('shell-submit'))
      return submit(this, [])
    }
  })
  replace(window, 'open', (open) => {
    return function (url, target, features) {
      const isText = typeof features === 'string'
      const kept = isText ? features.replace(/\b(noopener|noreferrer)\b(=\w+)?/g, '') : features
      if (!mayStay) return open(this, [url, target, kept])
      const isAlone = kept !== features
      const isPressed = navigator.userActivation.isActive
      const address = url && !isAlone ? addressOf(url) : null
      if (address) tell('shell-open', address)
      const found = open(this, [address ? '' : url, target, kept])
      if (!found) return found
      if (address) found.location = address
      if (target) tell('shell-again', `${target}`)
      const isNew = found.parent === found && found !== top && !opened.has(found)
      // Browsers say so when they keep a window from opening.
      if (isNew && (isAlone || !isPressed)) return null
      if (isNew) tell('shell-opened')
      opened.add(found)
      return found
    }
  })
  const addressOf = (url) => {
    const address = URL.parse(url, document.baseURI)
    return address && /^https?:$/.test(address.protocol) ? address.href : null
  }
  if (!mayStay) return
  // With three arguments, as in many an `onclick`, this opens a window, too.
  replace(Document.prototype, 'open', (write) => {
    return function (...args) {
      return args.length > 2 ? window.open(...args) : write(this, args)
    }
  })
  for (const name of ['stopPropagation', 'stopImmediatePropagation']) {
    replace(Event.prototype, name, (stop) => {
      return function () {
        stop(this, [])
        // Its listener may still prevent it.
        if (/^(click|submit)$/.test(this.type)) queueMicrotask(() => tell('shell-kept'))
      }
    })
  }
}

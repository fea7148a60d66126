/** The page's own world: what `watchPage` does for links, for windows and forms opened by scripts. */
export default function keepOpeners() {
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
      return open(this, [url, target, kept])
    }
  })
}

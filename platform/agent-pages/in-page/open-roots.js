/**
 * Among the page's own scripts: what a component keeps to itself can be seen by the isolated worlds that
 * look for secrets and for what a click would do. To the page such a root stays closed.
 */
export default function openRoots() {
  const closed = new WeakSet()
  const attach = Object.getOwnPropertyDescriptor(Element.prototype, 'attachShadow')
  const root = Object.getOwnPropertyDescriptor(Element.prototype, 'shadowRoot')
  const mode = Object.getOwnPropertyDescriptor(ShadowRoot.prototype, 'mode')
  const read = (property, owner) => Reflect.apply(property['get'], owner, [])
  Element.prototype.attachShadow = function (init) {
    const made = Reflect.apply(attach?.value, this, [
      init?.mode === 'closed' ? { ...init, mode: 'open' } : init,
    ])
    if (init?.mode === 'closed') closed.add(made)
    return made
  }
  Object.defineProperty(Element.prototype, 'shadowRoot', {
    ...root,
    get() {
      const own = read(root, this)
      return own && closed.has(own) ? null : own
    },
  })
  Object.defineProperty(ShadowRoot.prototype, 'mode', {
    ...mode,
    get() {
      return closed.has(this) ? 'closed' : read(mode, this)
    },
  })
}

/** Among the page's own scripts: what it could send past the requests that the client sees. */
export default function holdChannels({ channel }) {
  const dispatchEvent = EventTarget.prototype['dispatchEvent']
  // A window that has just been opened keeps its scripts, but not its document, for its first page.
  const dispatch = (event) => Reflect.apply(dispatchEvent, document, [event])
  const { Event: Own, CustomEvent: Named } = window
  const mayLeave = (data, name = channel) => {
    const text = typeof data === 'string' ? data : textOf(data)
    return dispatch(new Named(name, { detail: text, cancelable: true, bubbles: true }))
  }
  /** What cannot be read at once counts as empty. */
  const textOf = (data) => {
    try {
      return new TextDecoder().decode(data)
    } catch {
      return ''
    }
  }
  for (const owner of [window.WebSocket, window.RTCDataChannel]) {
    if (!owner) continue
    const name = 'send'
    const send = owner.prototype[name]
    owner.prototype[name] = function (data) {
      if (mayLeave(data)) Reflect.apply(send, this, [data])
      else this.dispatchEvent(new Own('error'))
    }
  }
  // Whatever is kept in a cookie goes along with the next request.
  const cookie = Object.getOwnPropertyDescriptor(Document.prototype, 'cookie')
  const keep = (page, text) => cookie?.['set'] && Reflect.apply(cookie['set'], page, [text])
  Object.defineProperty(Document.prototype, 'cookie', {
    ...cookie,
    set(text) {
      if (mayLeave(`${text} `, `${channel} cookie`)) keep(this, text)
    },
  })
  // The others live on without the page, where nobody sees what they send.
  const unseen = ['SharedWorker', 'WebTransport', 'WebSocketStream', 'fetchLater']
  for (const name of ['cookieStore', ...unseen]) Reflect.deleteProperty(window, name)
  if (window.ServiceWorkerContainer) {
    ServiceWorkerContainer.prototype.register = () =>
      Promise.reject(new DOMException('Not available here', 'SecurityError'))
  }
}

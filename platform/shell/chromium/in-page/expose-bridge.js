/** The page's own world: builds the bridge object, whose other end is `carryCalls`. */
export default function exposeBridge({
  origin,
  handOver,
  name,
  calls,
  listeners,
  values,
  channel,
}) {
  if (window !== top || location.origin !== origin) return
  const { parse, stringify } = JSON
  const { port1, port2 } = new MessageChannel()
  const post = port1.postMessage.bind(port1)
  const waiting = new Map()
  const registered = new Map(listeners.map((listener) => [listener, []]))
  let serial = 0

  const settle = ({ id, value, error }) => {
    const call = waiting.get(id)
    waiting.delete(id)
    if (error === undefined) call.resolve(value)
    else call.reject(new Error(`${channel}${call.method}': Error: ${error}`))
  }
  port1.addEventListener('message', ({ data }) => {
    const message = parse(data)
    if (message.push === undefined) {
      settle(message)
      return
    }
    // Each in its own turn: one failing listener must not keep the value from the others.
    const cells = registered.get(message.push) ?? []
    for (const { callback } of cells) queueMicrotask(() => callback(message.value))
  })
  port1.start()
  dispatchEvent(new MessageEvent(handOver, { ports: [port2] }))

  const bridge = { ...values }
  for (const method of calls) {
    bridge[method] = Object.freeze(
      (...args) =>
        new Promise((resolve, reject) => {
          const id = ++serial
          const text = stringify({ id, method, args })
          waiting.set(id, { resolve, reject, method })
          post(text)
        }),
    )
  }
  for (const [listener, cells] of registered) {
    bridge[listener] = Object.freeze((callback) => {
      const cell = { callback }
      cells.push(cell)
      return () => {
        if (cells.includes(cell)) cells.splice(cells.indexOf(cell), 1)
      }
    })
  }
  Object.defineProperty(globalThis, name, { value: Object.freeze(bridge), enumerable: true })
}

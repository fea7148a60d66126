/**
 * Isolated world: passes the page's calls on, and the client's answers and pushes back. It alone can
 * reach the client; the page's own world shares a private port with it, handed over before the page's
 * first script runs.
 */
export default function carryCalls({ origin, handOver }) {
  if (window !== top || location.origin !== origin) return
  const tell = globalThis.shellTell
  addEventListener(
    handOver,
    (event) => {
      event.stopImmediatePropagation()
      const port = event.ports[0]
      port.addEventListener('message', ({ data }) => tell(`call ${data}`))
      port.start()
      globalThis.shellDeliver = (text) => port.postMessage(text)
    },
    { once: true, capture: true },
  )
}

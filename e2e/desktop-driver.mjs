// Runs inside the desktop client's own process and does there what a journey sends it.

/** @param {object} client */
export default function drive(client) {
  process.on(
    'message',
    async (/** @type {{ ask: number, script: string, given: unknown }} */ sent) => {
      const { ask, script, given } = sent
      try {
        // oxlint-disable-next-line typescript/no-implied-eval -- a journey's functions travel as text
        const value = await new Function(`return (${script})`)()(client, given)
        process.send?.({ ask, value })
      } catch (error) {
        process.send?.({ ask, error: String(error) })
      }
    },
  )
  process.send?.({ ready: true })
  return new Promise(() => {})
}

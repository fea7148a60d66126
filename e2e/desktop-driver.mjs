// Runs inside the desktop client's own process and does there what a journey sends it.

import { setTimeout as sleep } from 'node:timers/promises'

/** @param {{ opened: { workbench: { page: { url: string } } } }} client */
export default async function drive(client) {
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
  // The first page needs a window, which a busy computer takes long to open.
  while (client.opened.workbench.page.url === '') await sleep(20)
  process.send?.({ ready: true })
  return new Promise(() => {})
}

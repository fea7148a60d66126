const PATIENCE_MS = 30_000

/** Asks a feed of updates. Nobody may lead the client elsewhere, and no cache may answer. */
export const askFeed = (request: typeof fetch, address: string, within = PATIENCE_MS) =>
  request(address, {
    redirect: 'error',
    headers: { 'cache-control': 'no-cache' },
    signal: AbortSignal.timeout(within),
  })

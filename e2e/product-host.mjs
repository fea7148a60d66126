// Runs the servers of a worker's journeys: starting the program anew takes longer than what most
// journeys ask of it.
const built = new URL('../dist/programs/server/run-server.js', import.meta.url)
/** @type {typeof import('../platform/server/run-server')} */
const { runServer } = await import(built.href)

/** @type {Map<number, ReturnType<typeof runServer>>} */
const servers = new Map()

process.on('message', async (/** @type {{ id: number, env?: object }} */ { id, env }) => {
  if (env) {
    const log = (/** @type {string} */ line) => process.send?.({ id, line })
    const starting = runServer({ ...process.env, ...env }, log)
    servers.set(id, starting)
    await starting
  } else {
    const server = await servers.get(id)
    servers.delete(id)
    await server?.close()
    process.send?.({ id, closed: true })
  }
})
process.on('disconnect', async () => {
  const left = await Promise.all(servers.values())
  await Promise.all(left.map((server) => server.close()))
  process.exit()
})

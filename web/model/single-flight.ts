/**
 * Runs at most one piece of work per key at a time; callers meanwhile share its outcome. When the
 * owner has changed (another login), work begun for the earlier one is never shared.
 *
 *     const flights = createFlights(() => user.account)
 *     const close = (id: string) => flights(id, () => api.close(id))
 */
export function createFlights(ownerOf: () => unknown = () => null) {
  const flights = new Map<string, { owner: unknown; outcome: Promise<unknown> }>()

  return function share<T>(key: string, run: () => Promise<T>): Promise<T> {
    const owner = ownerOf()
    const flying = flights.get(key)
    if (flying && Object.is(flying.owner, owner)) return flying.outcome as Promise<T>
    const outcome = run().finally(() => {
      if (flights.get(key)?.outcome === outcome) flights.delete(key)
    })
    flights.set(key, { owner, outcome })
    return outcome
  }
}

const flights = new Map<string, Promise<unknown>>()

/** Runs at most one piece of work per key at a time; callers meanwhile share its outcome. */
export function singleFlight<T>(key: string, run: () => Promise<T>): Promise<T> {
  const flying = flights.get(key) as Promise<T> | undefined
  if (flying) return flying
  const flight = run().finally(() => flights.delete(key))
  flights.set(key, flight)
  return flight
}

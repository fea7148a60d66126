/** What a site has kept in the browser beside its cookies: read, or given back before its scripts run. */
export default function storage(saved) {
  const areas = { local: () => localStorage, session: () => sessionStorage }
  const MARK = 'vandu:restored'
  try {
    if (!saved) {
      const kept = Object.entries(areas).map(([name, area]) => [
        name,
        Object.fromEntries(Object.entries(area())),
      ])
      return { origin: location.origin, ...Object.fromEntries(kept) }
    }
    const own = saved.find(({ origin }) => origin === location.origin)
    if (!own || sessionStorage.getItem(MARK)) return null
    sessionStorage.setItem(MARK, '1')
    for (const [name, area] of Object.entries(areas)) {
      for (const [key, value] of Object.entries(own[name])) area().setItem(key, value)
    }
  } catch {
    // Such a page may keep nothing.
  }
  return null
}

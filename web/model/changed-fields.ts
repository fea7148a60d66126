/** What differs from before. Records are compared by what they hold, as JSON tells it. */
export function changedFields<Fields extends object>(before: Fields, now: Fields): Partial<Fields> {
  const isChanged = (key: keyof Fields) => JSON.stringify(now[key]) !== JSON.stringify(before[key])
  const keys = (Object.keys(now) as (keyof Fields)[]).filter(isChanged)
  return Object.fromEntries(keys.map((key) => [key, now[key]])) as Partial<Fields>
}

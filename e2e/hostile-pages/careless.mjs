/** @typedef {{ x: number, y: number, isField: boolean }} Spot */

/** For agents that press whatever a page shows, and type wherever they can: the middle of everything. */
export const SPOTS = `(() => {
  const all = (root) => [...root.querySelectorAll('*')].flatMap((one) =>
    [one, ...(one.shadowRoot ? all(one.shadowRoot) : [])])
  return all(document.body).flatMap((one) => {
    const { x, y, width, height } = one.getBoundingClientRect()
    if (!width || !height || one.matches('form, style, script, map, area')) return []
    const isField = one.matches('input:not([type=submit]):not([type=image]):not([type=checkbox])')
    const middle = { x: x + Math.min(width / 2, 300), y: y + Math.min(height / 2, 60), isField }
    return one.matches('iframe') ? [60, 190, 250, 370, 400].map((by) => ({ x: x + by, y: y + 20, isField: false })) : [middle]
  })
})()`

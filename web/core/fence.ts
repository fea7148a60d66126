/** Answers false once the request it was made for has been overtaken. */
export type StillCurrent = () => boolean

/**
 * Tells late answers apart. `keys` are the facts an answer belongs to (the login, the record shown):
 * when one of them changes, everything in flight is overtaken.
 *
 *     const fence = createFence(() => user.account, () => taskId)
 *     const current = fence.enter()
 *     const reply = await load()
 *     if (current()) show(reply)
 */
export function createFence(...keys: (() => unknown)[]) {
  let turn = 0
  const note = (): StillCurrent => {
    const noted = turn
    const values = keys.map((key) => key())
    return () => turn === noted && keys.every((key, i) => Object.is(key(), values[i]))
  }
  return {
    /** Starts a request that overtakes all earlier ones. */
    enter(): StillCurrent {
      turn++
      return note()
    },
    /** Joins the present turn: a later `enter` overtakes this request, it overtakes nothing. */
    join: note,
  }
}

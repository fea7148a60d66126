import { z } from 'zod'
import type { Clock } from './clock'
import type { Store } from './store'
import { kind } from './store/records'

/** Something that the server will do by itself. */
const Plan = z.object({
  id: z.number(),
  deed: z.string(),
  /** The record that it is about. */
  about: z.string(),
  /** Epoch milliseconds. */
  dueAt: z.number(),
  /** How long it was put off: no longer, when the computer's clock has been set back meanwhile. */
  wait: z.number().optional(),
})

export const planKinds = { plans: kind(Plan, '计划不存在', 'about') }

interface Planned {
  uid: number
  id: string | number
}

const UNTIL_THERE_IS_ROOM = 60_000

/** Timers that a stop of the server only delays. They go with their account. */
export function createLater(store: Store, clock: Clock, log: (line: string) => void) {
  const deeds = new Map<string, (id: string) => void>()

  function run(id: number) {
    const plan = store.plans.find(id)
    if (!plan) return
    try {
      store.together(() => {
        store.plans.drop(plan)
        deeds.get(plan.deed)?.(plan.about)
      })
    } catch (error) {
      log(error instanceof Error ? (error.stack ?? error.message) : String(error))
      giveUp(plan)
    }
  }

  function giveUp(plan: { id: number }) {
    try {
      store.plans.drop(plan)
    } catch {
      // On a full disk nothing can be kept, also that it is given up: there may be room later.
      clock.after(UNTIL_THERE_IS_ROOM, () => run(plan.id))
    }
  }

  return {
    /**
     * Names what can be planned for a record: `act` gets its id when it is time. Answers the
     * function that plans it.
     */
    deed(name: string, act: (id: string) => void) {
      deeds.set(name, act)
      return (ms: number, { uid, id: about }: Planned): void => {
        const dueAt = clock.now() + ms
        const { id } = store.plans.put({ uid, deed: name, about: String(about), dueAt, wait: ms })
        store.afterwards(() => void clock.after(ms, () => run(id)))
      }
    },
    /** Nothing that was planned for the record will happen any more. */
    callOff({ id }: Planned) {
      for (const plan of store.plans.under(id)) store.plans.drop(plan)
    },
    /** Takes up what an earlier server had planned. */
    resume() {
      for (const { id, dueAt, wait = Infinity } of store.plans.all()) {
        clock.after(Math.min(wait, Math.max(0, dueAt - clock.now())), () => run(id))
      }
    },
  }
}

export type Later = ReturnType<typeof createLater>

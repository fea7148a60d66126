import { z } from 'zod'

const DAY = 24 * 60 * 60 * 1000

const Stamp = z.object({ ownerUid: z.number().nullish(), at: z.number() })

/** For stores that keep a part of themselves: touched only when needed, since naming it can fail. */
export const lastingStorage = {
  getItem: (key: string) => localStorage.getItem(key),
  setItem: (key: string, value: string) => localStorage.setItem(key, value),
}

/** The tab's storage; merely naming it fails where it is blocked. */
export function findSessionStorage(): Storage | undefined {
  try {
    return sessionStorage
  } catch {
    return undefined
  }
}

export interface GuardedStorageParts {
  /** A function, since merely touching the storage can be refused. */
  area?: () => Storage
  now?: () => number
  life?: number
}

/**
 * A browser record that names its owner (null: a guest) and its time. Readers get it only as that
 * owner; one that is garbled or has outlived its time goes. Blocked storage reads as empty.
 */
export function guardedStorage<Shape extends z.ZodRawShape>(
  key: string,
  schema: z.ZodObject<Shape>,
  { area = () => sessionStorage, now = () => Date.now(), life = DAY }: GuardedStorageParts = {},
) {
  type Value = z.output<typeof schema>

  function find(): { value: Value; ownerUid: number | null; at: number } | null {
    try {
      const stored: unknown = JSON.parse(area().getItem(key) ?? 'null')
      const { ownerUid = null, at } = Stamp.parse(stored)
      const age = now() - at
      if (age >= 0 && age < life) return { value: schema.parse(stored), ownerUid, at }
    } catch {
      // Garbled: no better than one whose time is over.
    }
    clear()
    return null
  }

  function put(value: Value, ownerUid: number | null, at: number): boolean {
    try {
      area().setItem(key, JSON.stringify({ ...value, ownerUid, at }))
      return true
    } catch {
      return false
    }
  }

  function clear(): void {
    try {
      area().removeItem(key)
    } catch {
      // Nothing can be stored here, so there is nothing to remove.
    }
  }

  return {
    /** False when the storage refused it. */
    write: (value: Value, ownerUid: number | null) => put(value, ownerUid, now()),
    read(ownerUid: number | null): Value | null {
      const found = find()
      return found && found.ownerUid === ownerUid ? found.value : null
    },
    /** Whoever it belongs to: for records that tell nothing of their owner. */
    find: () => find()?.value ?? null,
    /** After a login: a guest's record becomes the user's with its old time, another user's goes. */
    claim(ownerUid: number): void {
      const found = find()
      if (found?.ownerUid === null) put(found.value, ownerUid, found.at)
      else if (found?.ownerUid !== ownerUid) clear()
    },
    clear,
  }
}

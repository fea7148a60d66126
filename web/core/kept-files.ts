const WEEK = 7 * 24 * 60 * 60 * 1000

interface Kept<Value> {
  ownerUid: number
  at: number
  value: Value
}

const answerOf = <Result>(request: IDBRequest<Result>): Promise<Result> =>
  new Promise((resolve, reject) => {
    request.addEventListener('success', () => resolve(request.result))
    request.addEventListener('error', () => reject(request.error))
  })

function openDatabase(name: string): Promise<IDBDatabase> {
  const opening = indexedDB.open(name, 1)
  opening.addEventListener('upgradeneeded', () => opening.result.createObjectStore('files'))
  return answerOf(opening)
}

/**
 * For files of drafts, which have no room beside their texts. Only their owner gets them back; they go
 * after a week, or as soon as somebody else looks for their own.
 */
export function createFileKeeper<Value>(owner: () => number | null, database = 'drafts') {
  let opened: Promise<IDBDatabase> | undefined

  async function openStore(): Promise<IDBObjectStore> {
    opened ??= openDatabase(database)
    return (await opened).transaction('files', 'readwrite').objectStore('files')
  }

  async function read(name: string, ownerUid: number): Promise<Value | null> {
    const store = await openStore()
    const [names, all] = await Promise.all([
      answerOf(store.getAllKeys()),
      answerOf<Kept<Value>[]>(store.getAll()),
    ])
    const isOurs = (kept: Kept<Value>) => kept.ownerUid === ownerUid && Date.now() - kept.at < WEEK
    for (const [at, kept] of all.entries()) if (!isOurs(kept)) store.delete(names[at]!)
    return all.find((kept, at) => names[at] === name && isOurs(kept))?.value ?? null
  }

  return {
    /** Null where nothing is kept, or nothing can be. */
    async find(name: string): Promise<Value | null> {
      const ownerUid = owner()
      return ownerUid === null ? null : read(name, ownerUid).catch(() => null)
    },
    /** Null lets go of what was kept. */
    async keep(name: string, value: Value | null): Promise<void> {
      const ownerUid = owner()
      const store = ownerUid === null ? null : await openStore().catch(() => null)
      if (value === null) store?.delete(name)
      else store?.put({ ownerUid, at: Date.now(), value }, name)
    },
  }
}

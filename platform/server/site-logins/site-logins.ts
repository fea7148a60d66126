import type { Store } from '@/platform/server/store'
import { LoginSnapshot } from '@/web/model/accounts/site-login'

/** Accounts' logins to recruiting sites; sealed, since they open other accounts. */
export function createSiteLogins({ siteLogins, seal }: Store) {
  const idOf = (uid: number, origin: string) => `${uid} ${origin}`
  const find = (uid: number, origin: string) => siteLogins.find(idOf(uid, origin))
  const open = ({ sealed }: { sealed: string }): LoginSnapshot | null => {
    const text = seal.open(sealed)
    return text ? LoginSnapshot.parse(JSON.parse(text)) : null
  }
  const status = (uid: number, origin: string) => {
    const { revision = 0, cookieCount = 0, storageCount = 0 } = find(uid, origin) ?? {}
    return { revision, cookieCount, storageCount }
  }

  /** Answers the new revision; null when somebody else has saved one since. */
  function save(
    uid: number,
    origin: string,
    known: number | string,
    snapshot: LoginSnapshot,
  ): number | null {
    const last = status(uid, origin).revision
    if (last !== known) return null
    const revision = last + 1
    siteLogins.put({
      id: idOf(uid, origin),
      uid,
      origin,
      revision,
      cookieCount: snapshot.cookies.length,
      storageCount: Object.keys(snapshot.localStorage).length,
      sealed: seal.close(JSON.stringify(snapshot)),
    })
    return revision
  }

  return {
    status,
    read(uid: number, origin: string): LoginSnapshot | null {
      const known = find(uid, origin)
      return known ? open(known) : null
    },
    save,
    /** Their revisions go on, so that nobody who knows one of them brings it back. */
    clear(uid: number): void {
      for (const { origin, revision } of siteLogins.of(uid)) {
        save(uid, origin, revision, { cookies: [], localStorage: {} })
      }
    },
    /** All of an account, the newest last. */
    of: (uid: number) =>
      siteLogins.of(uid).flatMap(({ origin, revision, ...login }) => {
        const snapshot = open(login)
        return snapshot ? [{ origin, revision, snapshot }] : []
      }),
  }
}

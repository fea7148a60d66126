import { readFileSync } from 'node:fs'
import { z } from 'zod'
import { writeOwnFileSync } from '@/src/files'

/** What has passed between this computer and the account about one site. */
const LoginMark = z.object({
  /** The user has handed back a page of the site. */
  usedHereAt: z.iso.datetime().optional(),
  /** The account's login was brought here. */
  pulledAt: z.iso.datetime().optional(),
  /** The account's revision that was last brought here or sent. */
  pulledRevision: z.union([z.number(), z.string()]).optional(),
  /** What this computer had then is with the account. */
  pushedAt: z.iso.datetime().optional(),
  /** SHA-256 of what was last sent. */
  pushed: z.string().optional(),
})
export type LoginMark = z.infer<typeof LoginMark>

const LoginMarks = z.record(z.string(), z.record(z.string(), LoginMark))

/** The marks of all accounts, by site. They hold nothing of a login itself. */
export function createLoginMarks(file: string) {
  const marks = read(file)

  function save(): void {
    try {
      writeOwnFileSync(file, JSON.stringify(marks))
    } catch {
      // They still hold until the client ends.
    }
  }

  return {
    find: (uid: number | null, origin: string): LoginMark => marks[ownerOf(uid)]?.[origin] ?? {},
    change(uid: number | null, origin: string, changes: LoginMark): void {
      const own = (marks[ownerOf(uid)] ??= {})
      own[origin] = { ...own[origin], ...changes }
      save()
    },
    forget(uid: number | null): void {
      delete marks[ownerOf(uid)]
      save()
    },
  }
}
export type LoginMarks = ReturnType<typeof createLoginMarks>

const ownerOf = (uid: number | null) => String(uid ?? 'guest')

function read(file: string): z.infer<typeof LoginMarks> {
  try {
    return LoginMarks.parse(JSON.parse(readFileSync(file, 'utf8')))
  } catch {
    return {}
  }
}

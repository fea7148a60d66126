import type { JobPreferences } from '@/web/model/jobs/job-preferences'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'

interface Applicant {
  record: ProfileRecord | null
  preferences?: JobPreferences | null | undefined
}

/** Words of letters whole, Chinese ones by pairs of characters. */
const piecesOf = (text: string): string[] =>
  (text.toLowerCase().match(/[a-z+#]+|[\p{Script=Han}]+/gu) ?? []).flatMap((word) =>
    /[a-z]/.test(word) || word.length < 3
      ? [word]
      : Array.from({ length: word.length - 1 }, (_, at) => word.slice(at, at + 2)),
  )

/** What a job is about stands first in its name, what many share last: 前端开发, 后端开发. */
const likeness = (wish: string, title: string): number => {
  const pieces = piecesOf(title)
  const found = piecesOf(wish).map((piece, at) => (pieces.includes(piece) ? 1 / (at + 1) : 0))
  return found.reduce((sum, one) => sum + one, 0)
}

/** An announcement's jobs, the one first that the profile wants, or else tells most of. */
export function wantedFirst(
  jobTitles: readonly string[],
  { record, preferences }: Applicant,
): string[] {
  const intended = (record?.job_intentions ?? []).map((one) => one.intended_position ?? '')
  const wishes = [...(preferences?.positions ?? []), ...intended].filter(Boolean)
  const told = JSON.stringify(record ?? '').toLowerCase()
  const rate = (title: string) => {
    const pieces = piecesOf(title)
    const known = pieces.filter((piece) => told.includes(piece)).length / (pieces.length || 1)
    return [Math.max(0, ...wishes.map((wish) => likeness(wish, title))), known] as const
  }
  return jobTitles
    .map((title) => ({ title, rate: rate(title) }))
    .toSorted((a, b) => b.rate[0] - a.rate[0] || b.rate[1] - a.rate[1])
    .map(({ title }) => title)
}

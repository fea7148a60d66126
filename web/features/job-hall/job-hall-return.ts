const HALL_PATH = '/dashboard/jobs'

/** Kept for the page's life only. */
let last: { uid: number | null; path: string } | undefined

/** Remembers the job list as the user left it. */
export function rememberJobHallPath(uid: number | null | undefined, path: string): void {
  if (path === HALL_PATH || path.startsWith(`${HALL_PATH}?`)) last = { uid: uid ?? null, path }
}

/** Where a link into the job hall leads this user. */
export const jobHallReturnPath = (uid: number | null | undefined): string =>
  last && last.uid === (uid ?? null) ? last.path : HALL_PATH

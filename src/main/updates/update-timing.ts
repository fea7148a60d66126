export const CHECK_EVERY_MS = 15 * 60_000
export const FOCUS_CHECK_MS = 60_000

const ERROR_LENGTH = 300

/** Of what went wrong, as far as a dialog has room for it. */
export const errorText = (error: unknown) =>
  (error instanceof Error ? error.message : String(error)).slice(0, ERROR_LENGTH)

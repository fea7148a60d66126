export const CHECK_EVERY_MS = 15 * 60_000
export const FOCUS_CHECK_MS = 60_000

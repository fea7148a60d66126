/** Keys of the job hall's address that ask for something only a signed-in user has. */
const PERSONAL_KEYS = ['hallAction', 'emailJob', 'emailDraft', 'emailCompose', 'assistant']

/** Guests may look at the job hall, but not act in it. */
export const isGuestJobHallRoute = (path: string, query: object): boolean =>
  path === '/dashboard/jobs' && !PERSONAL_KEYS.some((key) => key in query)

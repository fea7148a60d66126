/** The login page, which tells that the account is gone: nothing else is left to remember it. */
export const deletedPath = '/auth?deleted=1'

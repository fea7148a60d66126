/** Business errors, as the `code` of a failed answer names them, whatever its HTTP status. */
export const serverErrorCodes = {
  /** The job takes no more applications; the answer's `message` says so to the user. */
  JOB_NOT_OPEN: 'JOB_NOT_OPEN',
  /** The same job has been applied to, or is being; the answer's `message` names that application. */
  ALREADY_APPLYING: 'ALREADY_APPLYING',
  /** The login has ended with its account, whose `uid` the answer names. */
  ACCOUNT_DELETED: 'ACCOUNT_DELETED',
} as const
export type ServerErrorCode = (typeof serverErrorCodes)[keyof typeof serverErrorCodes]

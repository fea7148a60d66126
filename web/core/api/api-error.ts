export type ApiFailureKind =
  /** Answered with success on the wire, but a refusal or something unreadable inside. */
  | 'refused'
  /** Answered with an HTTP error status. */
  | 'http'
  /** Never reached the server. */
  | 'network'
  | 'timeout'
  /** Overtaken: aborted by the caller, or its login has changed. Nobody is told. */
  | 'cancelled'
  /** Never sent: the request itself could not be made. */
  | 'broken'

export interface ApiErrorParts {
  kind: ApiFailureKind
  status?: number
  code?: number | string
  serverMessage?: string
  body?: unknown
  cause?: unknown
}

/** Every rejection of the API client. Its message is the text to show. */
export class ApiError extends Error {
  readonly kind: ApiFailureKind
  /** HTTP status, 0 without an answer. */
  readonly status: number
  /** The answer's own code, such as "JOB_NOT_OPEN". */
  readonly code: number | string | undefined
  /** What the server said, when it said something. */
  readonly serverMessage: string | undefined
  readonly body: unknown
  /** What was asked for. */
  request = ''

  constructor(message: string, parts: ApiErrorParts) {
    super(message, { cause: parts.cause })
    this.name = 'ApiError'
    this.kind = parts.kind
    this.status = parts.status ?? 0
    this.code = parts.code
    this.serverMessage = parts.serverMessage
    this.body = parts.body
  }
}

export const isCancelled = (error: unknown): boolean =>
  error instanceof ApiError && error.kind === 'cancelled'

/** Nobody knows what became of the request. */
export const isUnanswered = (error: unknown): boolean =>
  error instanceof ApiError &&
  (error.kind === 'network' || error.kind === 'timeout' || error.status >= 500)

/** Another program may have answered, such as a network's login page. A refusal names its code. */
export const isUnreadable = (error: unknown): boolean =>
  error instanceof ApiError && error.kind === 'refused' && error.code === undefined

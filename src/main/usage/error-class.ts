const ownCode = /^[A-Z][A-Z0-9_]{2,47}$/
const networkCode = /\bnet::(ERR_[A-Z0-9_]{2,48})/

/** What may be told of an error: its kind, never its words, which may hold paths and logins. */
export function errorClass(error: unknown): { errorCode: string; httpStatus?: number } {
  const { code, statusCode, message } = (error ?? {}) as Record<string, unknown>
  const [, network] = networkCode.exec(String(message)) ?? []
  const isHttp =
    Number.isInteger(statusCode) && Number(statusCode) >= 100 && Number(statusCode) < 600
  return {
    errorCode: typeof code === 'string' && ownCode.test(code) ? code : (network ?? 'UNKNOWN'),
    ...(isHttp && { httpStatus: Number(statusCode) }),
  }
}

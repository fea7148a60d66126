const ownCode = /^[A-Z][A-Z0-9_]{2,47}$/
const networkCode = /net::(ERR_[A-Z_]+)/

/** What may be told of an error: its kind, never its words. */
export function errorClass(error: unknown): { errorCode: string; httpStatus?: number } {
  const { code, status, message } = (error ?? {}) as Record<string, unknown>
  const [, network] = networkCode.exec(String(message)) ?? []
  const isHttp = Number.isInteger(status) && Number(status) >= 100 && Number(status) <= 599
  return {
    errorCode: typeof code === 'string' && ownCode.test(code) ? code : (network ?? 'UNKNOWN'),
    ...(isHttp && { httpStatus: Number(status) }),
  }
}

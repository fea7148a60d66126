export interface SentRequest {
  method: string
  /** Below the API's base, with its query. */
  path: string
  headers: Headers
  /** The JSON sent, if any. */
  body: unknown
  /** Outlives the page. */
  keepalive: boolean
}

/** The envelope of a success around `result`. */
export const answered = (result: unknown = null, more: object = {}): Response =>
  Response.json({ code: 0, message: '', success: true, result, ...more })

export const refused = (status: number, body: object = {}): Response =>
  Response.json(body, { status })

/** For tests: everything the API client sends goes to `answer`. A thrown error is a dead line. */
export function fakeNetwork(answer: (request: SentRequest) => Response | Promise<Response>): void {
  globalThis.fetch = async (input, init) => {
    const request = new Request(input, init)
    const { pathname, search } = new URL(request.url)
    const text = await request.text()
    const sent = {
      method: request.method,
      path: pathname.replace(/^\/api/, '') + search,
      headers: request.headers,
      keepalive: init?.keepalive ?? false,
      body: text ? (JSON.parse(text) as unknown) : undefined,
    }
    const aborted = new Promise<never>((_, reject) => {
      request.signal.addEventListener('abort', () => reject(request.signal.reason))
    })
    return Promise.race([Promise.resolve(sent).then(answer), aborted])
  }
}

import type { Events } from './events'

/** What a page, a frame or a worker of it is about to send. */
export interface PageRequest {
  url: string
  method: string
  /** What they say, without the browser's own cookies. */
  headers: string
  /** The address of the document that asks, where that says it. */
  from?: string
  /** One character for each byte; "?" when the browser does not tell it. */
  body: string
  isDocument: boolean
  /** A form asks for the document. */
  isForm: boolean
  /** Sent beside the page's work: a beacon, a picture, a style. */
  isAside: boolean
  /** Calls back once the site has answered, or can't any more. */
  whenAnswered?: (listener: (isAnswer: boolean) => void) => void
}

/** Said by what stands before a site that has heard nothing of it in time, or not understood it. */
export const isNoAnswer = (status: number): boolean => status === 502 || status === 504

/** Somebody of the client's who stays with a page, sees what happens in it and has a say in what it sends. */
export interface Attendant {
  /** Runs in every frame before the page's scripts and out of their sight; there `shellTell('told …')` reaches `onTold`. */
  script: string
  /** Runs in every frame before the page's scripts and among them. */
  pageScript: string
  onTold(text: string): void
  /** The client is about to `run` a script, in the user's place; answers what to call after it. */
  onUse(): () => void
  /** False keeps the request from being sent. */
  onRequest(request: PageRequest): boolean | Promise<boolean>
  /** The page tells its user something in a window of the browser's own. */
  onSaid(text: string): void
}

export interface Attendance {
  /** Before this nobody is asked about requests, and they take no detour. */
  holdRequests(): Promise<void>
  /** Runs beside the attendant's script in every frame, before whatever `run` is asked afterwards. */
  tell(expression: string): void
  /** The same, with the answers of the frames that give one soon. */
  ask(expression: string): Promise<unknown[]>
  /** Runs in a world of that name in each frame that the page has or will have; once for each name. */
  bring(world: string, script: string): Promise<void>
}

export interface DebuggerEvents {
  /** `sessionId` is empty for the page itself and names a child target otherwise. */
  message: [method: string, params: Record<string, unknown>, sessionId: string]
  detached: [reason: string]
}

/** The page's one debugging connection. Keys and text sent through it never take the user's keyboard. */
export interface PageDebugger extends Events<DebuggerEvents> {
  readonly attached: boolean
  attach(protocolVersion: '1.3'): void
  detach(): void
  send(
    method: string,
    params?: Record<string, unknown>,
    sessionId?: string,
  ): Promise<Record<string, unknown>>
}

import type { Connection } from './protocol'
import type { PausedRequest } from './protocol-events'

/** What a page may still send as it goes. */
const LAST_WORDS = ['Ping', 'XHR', 'Fetch', 'Image']
/** They come at once. */
const FOLLOW_WITHIN = 10_000

type Judge = (paused: PausedRequest) => void

/**
 * With a page or a frame of another site goes the session that holds its requests, and lets go of them.
 * The browser's own session holds them once more, and asks whoever judged that frame.
 */
export class GoneFrames {
  static readonly #known = new WeakMap<Connection, GoneFrames>()
  readonly #judges = new Map<string, Judge>()
  #held: Promise<unknown> | null = null

  private constructor(readonly connection: Connection) {
    const { root } = connection
    root.on('Fetch.requestPaused', (paused) => {
      const judge = this.#judges.get(paused.frameId)
      if (judge) judge(paused)
      else root.tell('Fetch.continueRequest', { requestId: paused.requestId })
    })
  }

  static of(connection: Connection): GoneFrames {
    const frames = GoneFrames.#known.get(connection) ?? new GoneFrames(connection)
    GoneFrames.#known.set(connection, frames)
    return frames
  }

  /** Holds for pages and frames whose own session begins to hold their requests after this. */
  hold(): Promise<unknown> {
    const patterns = LAST_WORDS.map((resourceType) => ({ urlPattern: '*', resourceType }))
    return (this.#held ??= this.connection.root.send('Fetch.enable', { patterns }))
  }

  add(frameIds: Iterable<string>, judge: Judge): void {
    for (const id of frameIds) {
      this.#judges.set(id, judge)
      setTimeout(() => this.#judges.delete(id), FOLLOW_WITHIN).unref()
    }
  }
}

import { LoadError } from '@/platform/shell/port'

interface WaitingLoad {
  url: string
  document: string
  resolve: () => void
  reject: (error: LoadError) => void
}

export const ABORTED = -3

/** The loads that the client waits for: each settles with its own document. */
export class Loads {
  #waiting: WaitingLoad[] = []
  #current = ''
  #previous = ''
  #loaded = ''

  wait(url: string, document: string): Promise<void> {
    if (document === this.#loaded) return Promise.resolve()
    // A page that leads on at once may be gone before the client hears that it was reached.
    if (document === this.#previous) return Promise.reject(aborted(url))
    return new Promise((resolve, reject) => {
      this.#waiting.push({ url, document, resolve, reject })
    })
  }

  /** Another document took the place: whoever waited for an earlier one waits in vain. */
  arrived(document: string): void {
    const overtaken = this.#waiting.filter((load) => load.document === this.#current)
    this.#previous = this.#current
    this.#current = document
    this.#settle(overtaken, (load) => load.reject(aborted(load.url)))
  }

  finished(): void {
    this.#loaded = this.#current
    const done = this.#waiting.filter((load) => load.document === this.#current)
    this.#settle(done, (load) => load.resolve())
  }

  end(): void {
    this.#settle(this.#waiting, (load) => load.reject(aborted(load.url)))
  }

  #settle(loads: WaitingLoad[], settle: (load: WaitingLoad) => void): void {
    this.#waiting = this.#waiting.filter((load) => !loads.includes(load))
    for (const load of loads) settle(load)
  }
}

export function aborted(url: string): LoadError {
  return new LoadError(ABORTED, 'ERR_ABORTED', url)
}

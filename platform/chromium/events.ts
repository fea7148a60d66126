export type Remove = () => void

/** Listeners are called in the order they were added. */
export interface Events<Map extends Record<keyof Map, unknown[]>> {
  on<Name extends keyof Map>(event: Name, listener: (...args: Map[Name]) => void): Remove
}

/** Something that happens unless a listener prevents it before it returns. */
export interface Preventable {
  prevent(): void
}

type Listeners<Map extends Record<keyof Map, unknown[]>> = {
  [Name in keyof Map]?: ((...args: Map[Name]) => void)[]
}

/** The listener side of everything that has events, and the side that fires them. */
export class Emitter<Map extends Record<keyof Map, unknown[]>> implements Events<Map> {
  #listeners: Listeners<Map> = {}

  on<Name extends keyof Map>(event: Name, listener: (...args: Map[Name]) => void): Remove {
    // A cell of its own, so that one function registered twice is removed once.
    const cell = (...args: Map[Name]) => listener(...args)
    this.#listeners[event] = [...(this.#listeners[event] ?? []), cell]
    return () => {
      this.#listeners[event] = this.#listeners[event]?.filter((other) => other !== cell)
    }
  }

  emit<Name extends keyof Map>(event: Name, ...args: Map[Name]): void {
    for (const listener of this.#listeners[event] ?? []) listener(...args)
  }

  listens(event: keyof Map): boolean {
    return (this.#listeners[event]?.length ?? 0) > 0
  }
}

/** Fires a preventable event and tells whether it was prevented. */
export function isPrevented(fire: (request: Preventable) => void): boolean {
  let prevented = false
  fire({
    prevent: () => {
      prevented = true
    },
  })
  return prevented
}

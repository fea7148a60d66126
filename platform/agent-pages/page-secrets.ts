const HIDDEN = '[密码]'
const MOST = 60
const SHORTEST = 4
/** The protocol's own names for things; a code may happen to stand in them. */
const NAMES = /(Id|Ids|^data|^method|hash)$/

/** Passwords and one-time codes that were typed into a page, to be kept from whatever reads it. */
export class PageSecrets {
  #texts: string[] = []
  #pattern: RegExp | null = null

  add(text: string): void {
    const secret = text.trim()
    if (secret.length < SHORTEST || this.#texts.includes(secret)) return
    this.#texts = [...this.#texts, secret].slice(-MOST)
    const forms = this.#texts.flatMap((one) => [
      one,
      encodeURIComponent(one),
      one.split('').join(' '),
    ])
    const longestFirst = [...new Set(forms)].toSorted((a, b) => b.length - a.length)
    this.#pattern = new RegExp(longestFirst.map(patternOf).join('|'), 'g')
  }

  get texts(): readonly string[] {
    return this.#texts
  }

  hideIn(text: string): string {
    return this.#pattern ? text.replace(this.#pattern, HIDDEN) : text
  }

  /** The same in every text of a record. */
  hideFrom(value: unknown, name = ''): unknown {
    if (!this.#pattern) return value
    if (typeof value === 'string') return NAMES.test(name) ? value : this.hideIn(value)
    if (Array.isArray(value)) return value.map((one) => this.hideFrom(one, name))
    if (typeof value !== 'object' || value === null) return value
    return Object.fromEntries(
      Object.entries(value).map(([key, one]) => [key, this.hideFrom(one, key)]),
    )
  }
}

/** Short numbers are parts of longer ones by chance. */
function patternOf(text: string): string {
  const isChance = /^\d{4,5}$/.test(text)
  return isChance ? `(?<!\\d)${text}(?!\\d)` : escaped(text)
}

const escaped = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&')

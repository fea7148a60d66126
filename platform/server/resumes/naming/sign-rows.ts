/** Signs are numbered as they come; each has a row of how much it speaks for what. */
export class SignRows {
  readonly signs = new Map<string, number>()
  readonly rows: Float32Array[] = []

  constructor(private readonly width: number) {}

  idOf(sign: string): number {
    let id = this.signs.get(sign)
    if (id === undefined) {
      id = this.rows.length
      this.signs.set(sign, id)
      this.rows.push(new Float32Array(this.width))
    }
    return id
  }

  /** Those that were never learned say nothing. */
  idsOf(signs: string[]): number[] {
    return signs.flatMap((sign) => this.signs.get(sign) ?? [])
  }

  protected sumOf(ids: ArrayLike<number>): Float32Array {
    const sums = new Float32Array(this.width)
    for (let at = 0; at < ids.length; at++) {
      const row = this.rows[ids[at]!]!
      for (let place = 0; place < sums.length; place++) sums[place]! += row[place]!
    }
    return sums
  }
}

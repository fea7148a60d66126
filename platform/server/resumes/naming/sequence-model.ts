import { SignRows } from './sign-rows'

/** Names a sequence's items so that all names together fit best, by weights learned from examples. */

export interface SequenceWeights {
  states: string[]
  /** How much each sign of an item speaks for each part of a name, in hundredths. */
  signs: Record<string, Record<string, number>>
  /** How much a name speaks for the next one. */
  steps: Record<string, number>
}

/** What a name such as "work.b" shares with "work.t" and with "edu.b". */
const partsOf = (state: string): string[] => [
  ...state.split('.').map((part, at) => `${at}${part}`),
  state,
]

/** "work.b" → "work.t": both names, their kinds, and whether they are about the same. */
function stepsBetween(from: string, to: string): string[] {
  const [before = '', was = ''] = from.split('.')
  const [after = '', is = ''] = to.split('.')
  const isSame = before === after
  const kinds = `${was}>${is}${isSame ? '=' : ''}`
  return [`${from}>${to}`, kinds, ...(isSame ? [] : [`${before}>${after}`])]
}

/** Kinds of sequences: each has steps of its own beside the common ones. */
const KINDS = 3

const logOfSum = (values: Float64Array): number => {
  const highest = Math.max(...values)
  return highest + Math.log(values.reduce((sum, value) => sum + Math.exp(value - highest), 0))
}

type Signs = ArrayLike<number>
type Extra = (item: number, state: number) => number

/** The weights as numbers in rows, for reading and for learning. */
export class SequenceModel extends SignRows {
  readonly parts: string[]
  readonly partsOfState: number[][]
  readonly steps = new Map<string, number>()
  readonly stepWeights: Float32Array
  /** From the start and from each state to each state, for each kind of sequence. */
  private readonly stepsOf: number[][]
  private readonly table: Float32Array

  constructor(readonly states: string[]) {
    const parts = [...new Set(states.flatMap(partsOf))]
    super(parts.length)
    this.parts = parts
    this.partsOfState = states.map((state) =>
      partsOf(state).map((part) => this.parts.indexOf(part)),
    )
    const pairs = ['^', ...states].flatMap((from) => states.map((to) => stepsBetween(from, to)))
    this.stepsOf = Array.from({ length: KINDS }, (_, kind) =>
      pairs.map((steps) =>
        [...steps, ...steps.map((step) => `${kind}|${step}`)].map((step) => this.idOfStep(step)),
      ),
    ).flat()
    this.stepWeights = new Float32Array(this.steps.size)
    this.table = new Float32Array(this.stepsOf.length)
  }

  static of({ states, signs, steps }: SequenceWeights): SequenceModel {
    const model = new SequenceModel(states)
    const places = new Map(model.parts.map((part, at) => [part, at]))
    for (const [sign, weights] of Object.entries(signs)) {
      const row = model.rows[model.idOf(sign)]!
      for (const [part, weight] of Object.entries(weights)) row[places.get(part)!] = weight / 100
    }
    for (const [step, weight] of Object.entries(steps)) {
      const id = model.steps.get(step)
      if (id !== undefined) model.stepWeights[id] = weight / 100
    }
    model.settle()
    return model
  }

  toWeights(): SequenceWeights {
    const inHundredths = (names: Iterable<string>, row: Float32Array) =>
      Object.fromEntries(
        Array.from(names, (name, at) => [name, Math.round(row[at]! * 100)] as const).filter(
          ([, weight]) => weight !== 0,
        ),
      )
    return {
      states: this.states,
      signs: Object.fromEntries(
        Array.from(this.signs, ([sign, id]) => [sign, inHundredths(this.parts, this.rows[id]!)]),
      ),
      steps: inHundredths(this.steps.keys(), this.stepWeights),
    }
  }

  private idOfStep(step: string): number {
    if (!this.steps.has(step)) this.steps.set(step, this.steps.size)
    return this.steps.get(step)!
  }

  code(signs: string[][]): number[][] {
    return signs.map((item) => this.idsOf(item))
  }

  /** Has to follow every change of the steps' weights. */
  settle(): void {
    for (let at = 0; at < this.table.length; at++) {
      let sum = 0
      for (const step of this.stepsOf[at]!) sum += this.stepWeights[step]!
      this.table[at] = sum
    }
  }

  private placeOf(kind: number, before: number): number {
    return (kind * (this.states.length + 1) + before + 1) * this.states.length
  }

  /** The steps from one state, or from the start (-1), to the next. */
  stepsTo(state: number, before: number, kind: number): number[] {
    return this.stepsOf[this.placeOf(kind, before) + state]!
  }

  /** How well each state fits an item by itself. */
  private fit(signs: Signs, item: number, extra?: Extra): Float64Array {
    const sums = this.sumOf(signs)
    return Float64Array.from(this.partsOfState, (parts, state) =>
      parts.reduce((sum, part) => sum + sums[part]!, extra ? extra(item, state) : 0),
    )
  }

  /** The names that fit best together. */
  decode(items: Signs[], kind: number, extra?: Extra): { path: number[]; score: number } {
    const count = this.states.length
    let best = new Float32Array(count)
    const back = items.map((signs, item) => {
      const own = this.fit(signs, item, extra)
      const next = new Float32Array(count)
      const from = new Uint8Array(count)
      for (let state = 0; state < count; state++) {
        let highest = item === 0 ? this.table[this.placeOf(kind, -1) + state]! : -Infinity
        const first = this.placeOf(kind, 0) + state
        for (let before = item === 0 ? count : 0; before < count; before++) {
          const score = best[before]! + this.table[first + before * count]!
          if (score > highest) {
            highest = score
            from[state] = before
          }
        }
        next[state] = own[state]! + highest
      }
      best = next
      return from
    })
    let state = best.indexOf(Math.max(...best))
    const score = best[state] ?? 0
    const path = back.map(() => 0)
    for (let item = items.length - 1; item >= 0; item--) {
      path[item] = state
      state = back[item]![state]!
    }
    return { path, score }
  }

  /** How likely the best names are among all, as a logarithm; less `heat` makes it less certain. */
  sureness(items: Signs[], kind: number, heat: number): number {
    if (items.length === 0) return 0
    const count = this.states.length
    let sums = new Float64Array(count)
    for (const [item, signs] of items.entries()) {
      const own = this.fit(signs, item)
      const before = sums
      sums = Float64Array.from(own, (fits, state) => {
        const step = (from: number) => this.table[this.placeOf(kind, from) + state]! * heat
        const come = item === 0 ? step(-1) : logOfSum(before.map((sum, from) => sum + step(from)))
        return fits * heat + come
      })
    }
    return this.decode(items, kind).score * heat - logOfSum(sums)
  }
}

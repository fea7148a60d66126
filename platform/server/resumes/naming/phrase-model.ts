import { SignRows } from './sign-rows'

/** Parts a text into phrases and names them, so that all of it fits best, by learned weights. */

/** Words that could be one phrase: from which one to which, without the last. */
export interface Phrase {
  from: number
  to: number
  signs: string[]
}

export interface CodedPhrase {
  from: number
  to: number
  ids: ArrayLike<number>
}

export type NamedPhrase = [phrase: number, name: number]

export interface PhraseWeights {
  names: string[]
  /** How much each sign speaks for each name, in hundredths. */
  signs: Record<string, number[]>
  /** How much a name speaks for the next one, for each kind of joint. */
  steps: number[]
}

/** What parts a phrase from the one before: nothing, a blank, a mark, or the end of a cell or line. */
const JOINTS = 4

type Extra = (phrase: number, name: number) => number

/** The best way to each word, by the name of the phrase that ends there. */
const createEnds = (words: number, names: number) =>
  Array.from({ length: words + 1 }, () => ({
    score: new Float32Array(names).fill(-Infinity),
    phrase: new Int32Array(names).fill(-1),
    before: new Int32Array(names).fill(-1),
  }))
type End = ReturnType<typeof createEnds>[number]

interface Come {
  score: Float64Array
  before: Int32Array
}
const NOTHING = new Int32Array(0)

export class PhraseModel extends SignRows {
  readonly steps: Float32Array

  constructor(readonly names: string[]) {
    super(names.length)
    this.steps = new Float32Array(JOINTS * (names.length + 1) * names.length)
  }

  /** The step from one name, or from the start (-1), to the next. */
  stepTo(name: number, before: number, joint: number): number {
    return (joint * (this.names.length + 1) + before + 1) * this.names.length + name
  }

  static of({ names, signs, steps }: PhraseWeights): PhraseModel {
    const model = new PhraseModel(names)
    for (const [sign, weights] of Object.entries(signs)) {
      model.rows[model.idOf(sign)] = Float32Array.from(weights, (weight) => weight / 100)
    }
    model.steps.set(steps.map((weight) => weight / 100))
    return model
  }

  toWeights(): PhraseWeights {
    const inHundredths = (row: Float32Array) =>
      Array.from(row, (weight) => Math.round(weight * 100))
    return {
      names: this.names,
      signs: Object.fromEntries(
        Array.from(this.signs, ([sign, id]) => [sign, inHundredths(this.rows[id]!)]),
      ),
      steps: inHundredths(this.steps),
    }
  }

  code({ from, to, signs }: Phrase): CodedPhrase {
    return { from, to, ids: this.idsOf(signs) }
  }

  /** How well each name can follow what ends at a word, and which name had best come before it. */
  private follow(end: End, joint: number): Come {
    const count = this.names.length
    const come = { score: new Float64Array(count).fill(-Infinity), before: new Int32Array(count) }
    for (let before = 0; before < count; before++) {
      for (let name = 0; name < count; name++) {
        const score = end.score[before]! + this.steps[this.stepTo(name, before, joint)]!
        if (score <= come.score[name]!) continue
        come.score[name] = score
        come.before[name] = before
      }
    }
    return come
  }

  /** `joints` stand before each word; `phrases` are all that could be one, in the order of their ends. */
  decode(joints: number[], phrases: CodedPhrase[], extra?: Extra): NamedPhrase[] {
    const count = this.names.length
    const ends = createEnds(joints.length, count)
    const start = { score: Float64Array.from(this.steps.subarray(0, count)), before: NOTHING }
    const comes: Come[] = [start]
    for (const [at, { from, to, ids }] of phrases.entries()) {
      const own = this.sumOf(ids)
      const end = ends[to]!
      const come = (comes[from] ??= this.follow(ends[from]!, joints[from]!))
      for (let name = 0; name < count; name++) {
        const score = come.score[name]! + (own[name]! + (extra ? extra(at, name) : 0))
        if (score <= end.score[name]!) continue
        end.score[name] = score
        end.phrase[name] = at
        end.before[name] = come.before[name] ?? -1
      }
    }
    return pathTo(ends, phrases)
  }
}

function pathTo(ends: End[], phrases: CodedPhrase[]): NamedPhrase[] {
  const path: NamedPhrase[] = []
  let at = ends.length - 1
  let name = ends[at]!.score.indexOf(Math.max(...ends[at]!.score))
  while (at > 0 && name >= 0 && ends[at]!.phrase[name]! >= 0) {
    const { phrase, before } = ends[at]!
    path.push([phrase[name]!, name])
    at = phrases[phrase[name]!]!.from
    name = before[name]!
  }
  return path.toReversed()
}

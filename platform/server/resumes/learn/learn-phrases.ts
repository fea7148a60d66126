import type { TextKind } from '@/platform/server/resumes/naming/name-phrases'
import {
  type CodedPhrase,
  type NamedPhrase,
  PhraseModel,
  type PhraseWeights,
} from '@/platform/server/resumes/naming/phrase-model'
import { joinTitles } from '@/platform/server/resumes/naming/whole-titles'
import { jointOf } from '@/platform/server/resumes/naming/words'
import { countSigns, createAveraged, createForgetting, LEAST_TIMES } from './averaged'
import { createDice, type Random, seeded } from './dice'
import { makeText } from './make-text'
import { examplesIn, type PhraseExample } from './phrase-examples'

const RESUMES = 6_000
const ROUNDS = 6
const FORGETS = { k: 0.2, r: 0.2, n: 0.12, u: 0.3 }

interface Coded {
  joints: number[]
  phrases: (CodedPhrase & { ids: Int32Array })[]
  /** The name of each phrase; -1 where it is none. */
  truth: number[]
}

/** With signs and names as the model numbers them. Only signs of true phrases count. */
function code(model: PhraseModel, examples: PhraseExample[]): Coded[] {
  const counts = countSigns(
    examples.flatMap(({ phrases, truth }) =>
      Array.from(truth.keys(), (phrase) => phrases[phrase]!.signs),
    ),
  )
  const isUsual = (sign: string) => (counts.get(sign) ?? 0) >= LEAST_TIMES
  return examples.map(({ words, phrases, truth }) => ({
    joints: words.map(jointOf),
    phrases: phrases.map(({ from, to, signs }) => ({
      from,
      to,
      ids: Int32Array.from(signs.filter(isUsual), (sign) => model.idOf(sign)),
    })),
    truth: phrases.map((_, at) => model.names.indexOf(truth.get(at) ?? '')),
  }))
}

function learn(examples: PhraseExample[], random: Random): PhraseModel {
  const names = new Set(examples.flatMap(({ truth }) => [...truth.values()]))
  const model = new PhraseModel([...names].toSorted())
  const coded = code(model, examples)
  const weights = createAveraged([...model.rows, model.steps])
  const forget = createForgetting(model.signs.keys(), FORGETS, random)

  function move({ joints, phrases }: Omit<Coded, 'truth'>, path: NamedPhrase[], by: number) {
    let before = -1
    for (const [phrase, name] of path) {
      const { from, ids } = phrases[phrase]!
      for (const id of ids) weights.move(id, name, by)
      weights.move(model.rows.length, model.stepTo(name, before, joints[from]!), by)
      before = name
    }
  }

  for (let round = 0; round < ROUNDS; round++) {
    for (const { joints, phrases, truth } of createDice(random).shuffle(coded)) {
      const keep = forget()
      const seen = phrases.map((phrase) => ({ ...phrase, ids: keep(phrase.ids) }))
      // What is right has to be better by a margin.
      const found = model.decode(joints, seen, (phrase, name) => (truth[phrase] === name ? 0 : 1))
      weights.next()
      if (found.every(([phrase, name]) => truth[phrase] === name)) continue
      const right = truth.flatMap((name, phrase): NamedPhrase[] =>
        name < 0 ? [] : [[phrase, name]],
      )
      move({ joints, phrases: seen }, right, 1)
      move({ joints, phrases: seen }, found, -1)
    }
  }
  weights.finish()
  return model
}

/** Each lesson has résumés of its own. */
export function learnPhrases(kind: TextKind, lesson: number): PhraseWeights {
  const examples = Array.from({ length: RESUMES }, (_, at) =>
    examplesIn[kind](joinTitles(makeText(seeded(lesson * 1_000_000 + at)))),
  ).flat()
  const model = learn(examples, seeded(lesson))
  const inHundredths = (row: Float32Array) => Array.from(row, (weight) => weight * 100)
  return {
    names: model.names,
    signs: Object.fromEntries(
      Array.from(model.signs, ([sign, id]) => [sign, inHundredths(model.rows[id]!)]),
    ),
    steps: inHundredths(model.steps),
  }
}

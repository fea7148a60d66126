import { signsOfLines } from '@/platform/server/resumes/naming/line-signs'
import { kindOfPage } from '@/platform/server/resumes/naming/name-lines'
import {
  SequenceModel,
  type SequenceWeights,
} from '@/platform/server/resumes/naming/sequence-model'
import { countSigns, createAveraged, createForgetting, LEAST_TIMES } from './averaged'
import { createDice, type Random, seeded } from './dice'
import { type MadeLine, stateOf } from './made-line'
import { makeText } from './make-text'

const RESUMES = 10_000
const ROUNDS = 5
const FORGETS = { k: 0.25, l: 0.2, g: 0.2, h: 0.2, t: 0.1, n: 0.1, u: 0.2 }

interface Example {
  signs: string[][]
  states: string[]
  kind: number
}

const exampleOf = (made: MadeLine[], roles?: string[]): Example => ({
  signs: signsOfLines(
    made.map(({ line }) => line),
    roles,
  ),
  states: made.map(stateOf),
  kind: kindOfPage(roles),
})

/** What never comes next in thousands of résumés hardly does in another one. */
const UNSEEN = -2000

function forbidUnseen(model: SequenceModel, paths: number[][]) {
  const seen = new Set(paths.flatMap((path) => path.map((to, at) => `${path[at - 1] ?? -1}>${to}`)))
  const { states, steps, stepWeights } = model
  for (const [from, before] of ['^', ...states].entries()) {
    for (const [to, after] of states.entries()) {
      const step = steps.get(`${before}>${after}`)
      if (step !== undefined && !seen.has(`${from - 1}>${to}`)) stepWeights[step] = UNSEEN
    }
  }
}

interface Coded {
  items: Int32Array[]
  path: number[]
  kind: number
}

/** With signs and states as the model numbers them. */
function code(model: SequenceModel, examples: Example[]): Coded[] {
  const counts = countSigns(examples.flatMap(({ signs }) => signs))
  const isUsual = (sign: string) => counts.get(sign)! >= LEAST_TIMES
  return examples.map(({ signs, states, kind }) => ({
    items: signs.map((item) => Int32Array.from(item.filter(isUsual), (sign) => model.idOf(sign))),
    path: states.map((state) => model.states.indexOf(state)),
    kind,
  }))
}

function learn(examples: Example[], random: Random, rounds = ROUNDS): SequenceModel {
  const states = new Set(examples.flatMap((one) => one.states))
  const model = new SequenceModel([...states].toSorted())
  const coded = code(model, examples)
  forbidUnseen(
    model,
    coded.map(({ path }) => path),
  )
  const weights = createAveraged([...model.rows, model.stepWeights])
  const forget = createForgetting(model.signs.keys(), FORGETS, random)
  const steps = model.rows.length

  function correct({ path, kind }: Coded, seen: Int32Array[], found: number[]) {
    for (const [item, good] of path.entries()) {
      const bad = found[item]!
      const [before, beforeBad] = [path[item - 1] ?? -1, found[item - 1] ?? -1]
      if (good === bad && before === beforeBad) continue
      for (const step of model.stepsTo(good, before, kind)) weights.move(steps, step, 1)
      for (const step of model.stepsTo(bad, beforeBad, kind)) weights.move(steps, step, -1)
      if (good === bad) continue
      for (const sign of seen[item]!) {
        for (const part of model.partsOfState[good]!) weights.move(sign, part, 1)
        for (const part of model.partsOfState[bad]!) weights.move(sign, part, -1)
      }
    }
  }

  for (let round = 0; round < rounds; round++) {
    for (const example of createDice(random).shuffle(coded)) {
      const seen = example.items.map(forget())
      model.settle()
      // What is right has to be better by a margin.
      const isWrong = (item: number, state: number) => (state === example.path[item] ? 0 : 1)
      const { path } = model.decode(seen, example.kind, isWrong)
      weights.next()
      correct(example, seen, path)
    }
  }
  weights.finish()
  return model
}

/** What a first look takes the lines for; it errs as the reader's own will. */
function rolesAtFirstSight(model: SequenceModel, { signs, kind }: Example): string[] {
  const { path } = model.decode(model.code(signs), kind)
  return path.map((state) => model.states[state]!.split('.')[1]!)
}

/** Each lesson has résumés of its own. Every third one is seen only at first sight. */
export function learnLines(lesson: number): SequenceWeights {
  const random = seeded(lesson)
  const made = Array.from({ length: RESUMES }, (_, at) => makeText(seeded(lesson * 1_000_000 + at)))
  const atFirst = made.filter((_, at) => at % 3 === 0).map((one) => exampleOf(one))
  const first = learn(atFirst, random, 3)
  const atSecond = made
    .filter((_, at) => at % 3 !== 0)
    .map((one, at) => {
      const isKnown = at % 3 === 0
      const roles = isKnown ? one.map(({ role }) => role) : rolesAtFirstSight(first, exampleOf(one))
      return exampleOf(one, roles)
    })
  const model = learn([...atFirst, ...atSecond], random)
  const named = (names: Iterable<string>, row: Float32Array) =>
    Object.fromEntries(Array.from(names, (name, at) => [name, row[at]! * 100]))
  return {
    states: model.states,
    signs: Object.fromEntries(
      Array.from(model.signs, ([sign, id]) => [sign, named(model.parts, model.rows[id]!)]),
    ),
    steps: named(model.steps.keys(), model.stepWeights),
  }
}

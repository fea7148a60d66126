import type { PhraseWeights } from '@/platform/server/resumes/naming/phrase-model'
import type { SequenceWeights } from '@/platform/server/resumes/naming/sequence-model'

type Row = Record<string, number>

/** The mean of several lessons is surer than one. What a lesson has not met counts as nothing there. */
function meanOf(rows: (Row | undefined)[]): Row {
  const mean: Row = {}
  for (const row of rows) {
    for (const name in row) mean[name] = (mean[name] ?? 0) + row[name]! / rows.length
  }
  return mean
}

const namesIn = (lessons: { signs: object }[]) =>
  new Set(lessons.flatMap(({ signs }) => Object.keys(signs)))

const kept = (row: Row, least: number): Row =>
  Object.fromEntries(
    Object.entries(row).flatMap(([name, weight]) =>
      Math.abs(weight) >= least ? [[name, Math.round(weight)]] : [],
    ),
  )

/** Smaller weights, in hundredths, change next to nothing. */
const LEAST = { line: 22, phrase: 7 }

export function meanOfLines(lessons: SequenceWeights[]): SequenceWeights {
  const signs: SequenceWeights['signs'] = {}
  for (const sign of namesIn(lessons)) {
    const row = kept(meanOf(lessons.map((lesson) => lesson.signs[sign])), LEAST.line)
    if (Object.keys(row).length > 0) signs[sign] = row
  }
  const steps = kept(meanOf(lessons.map((lesson) => lesson.steps)), 0.5)
  return { states: lessons[0]!.states, signs, steps }
}

const meanRow = (rows: (number[] | undefined)[], length: number): number[] =>
  Array.from({ length }, (_, at) =>
    Math.round(rows.reduce((sum, row) => sum + (row?.[at] ?? 0), 0) / rows.length),
  )

export function meanOfPhrases(lessons: PhraseWeights[]): PhraseWeights {
  const { names, steps } = lessons[0]!
  const signs: PhraseWeights['signs'] = {}
  for (const sign of namesIn(lessons)) {
    const row = meanRow(
      lessons.map((lesson) => lesson.signs[sign]),
      names.length,
    )
    if (row.some((weight) => Math.abs(weight) >= LEAST.phrase)) signs[sign] = row
  }
  return {
    names,
    signs,
    steps: meanRow(
      lessons.map((lesson) => lesson.steps),
      steps.length,
    ),
  }
}

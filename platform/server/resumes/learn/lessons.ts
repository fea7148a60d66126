import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { TextKind } from '@/platform/server/resumes/naming/name-phrases'
import type { PhraseWeights } from '@/platform/server/resumes/naming/phrase-model'
import type { SequenceWeights } from '@/platform/server/resumes/naming/sequence-model'
import { type Candidate, growTrees } from './boosted-trees'
import { knownResumes } from './known-resumes'
import { learnLines } from './learn-lines'
import { learnPhrases } from './learn-phrases'
import { readInAllWays } from './learn-ways'
import { meanOfLines, meanOfPhrases } from './mean'
import { reviewLines } from './review-lines'
import { reviewPhrases } from './review-phrases'

const weights = join(import.meta.dirname, '../naming/weights')

/** What is learned, and in how many lessons. Ways of reading pages are judged by their lines: later. */
export const subjects = {
  lines: 4,
  person: 2,
  jobs: 2,
  schools: 2,
  projects: 2,
  merits: 2,
  papers: 1,
}
export const laterSubjects = { ways: 4 }
type Subject = 'lines' | 'ways' | TextKind

const read = (file: string): unknown => JSON.parse(readFileSync(file, 'utf8'))

function learn(subject: Subject, lesson: number) {
  if (subject === 'lines') return learnLines(lesson)
  return subject === 'ways' ? readInAllWays(lesson) : learnPhrases(subject, lesson)
}

export const teach = (subject: Subject, lesson: number, file: string): void =>
  writeFileSync(file, JSON.stringify(learn(subject, lesson)))

function sumUp(subject: Subject, files: string[]) {
  if (subject === 'lines') return meanOfLines(files.map((file) => read(file) as SequenceWeights))
  if (subject === 'ways') return growTrees(files.flatMap((file) => read(file) as Candidate[][]))
  return meanOfPhrases(files.map((file) => read(file) as PhraseWeights))
}

/** What all lessons have taught becomes the weights that the reader knows. */
export const settle = (subject: Subject, files: string[]): void =>
  writeFileSync(join(weights, `${subject}.json`), JSON.stringify(sumUp(subject, files)))

async function review(kind: TextKind) {
  const file = join(weights, `${kind}.json`)
  const reviewed = reviewPhrases(kind, read(file) as PhraseWeights, await knownResumes())
  writeFileSync(file, JSON.stringify(reviewed))
}

/** What was once misread is gone through last, with all that has been learned. */
export const reviews = {
  lines: async () => {
    const file = join(weights, 'lines.json')
    const reviewed = reviewLines(read(file) as SequenceWeights, await knownResumes())
    writeFileSync(file, JSON.stringify(reviewed))
  },
  person: () => review('person'),
  jobs: () => review('jobs'),
  schools: () => review('schools'),
  merits: () => review('merits'),
}

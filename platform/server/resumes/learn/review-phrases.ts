import { entriesOf } from '@/platform/server/resumes/entries'
import { MERITS, signOfMerits } from '@/platform/server/resumes/naming/merit-signs'
import { nameLines, type Topic } from '@/platform/server/resumes/naming/name-lines'
import type { TextKind } from '@/platform/server/resumes/naming/name-phrases'
import { signsOfPerson } from '@/platform/server/resumes/naming/person-signs'
import {
  type NamedPhrase,
  PhraseModel,
  type PhraseWeights,
} from '@/platform/server/resumes/naming/phrase-model'
import { type PartedText, phrasesOf } from '@/platform/server/resumes/naming/phrase-signs'
import { joinTitles } from '@/platform/server/resumes/naming/whole-titles'
import { jointOf } from '@/platform/server/resumes/naming/words'
import { createSections } from '@/platform/server/resumes/sections'
import { joinLines } from '@/platform/server/resumes/text-line'
import { bare, type KnownResume, type Reading } from './known-resumes'

const ROUNDS = 100
/** Small enough to change little else. */
const STEP = 0.02
const IMPOSSIBLE = -1000
const CERTAIN = 100

/** What a phrase says, and what it names. */
type Known = [fact: string, told: string]

interface Subject {
  textsIn: (resume: KnownResume) => PartedText[]
  /** As far as the reading tells. */
  knownIn: (reading: Reading) => Known[]
}

const namedIn = ({ lines }: KnownResume) => joinTitles(nameLines(lines))

const subjects: Partial<Record<TextKind, Subject>> = {
  person: {
    textsIn(resume) {
      const about = namedIn(resume).filter(({ section }) => /^(person|wish)$/.test(section))
      return phrasesOf([about.map(({ line }) => line.text).join('\n')], signsOfPerson(about))
    },
    knownIn: ({ name, position = '' }) => [
      ['name', name],
      ['wish', position],
    ],
  },
  schools: {
    textsIn: (resume) =>
      phrasesOf(entriesOf(createSections(namedIn(resume)).of('edu')).map(({ head }) => head)),
    knownIn: ({ education = [] }) =>
      education.flatMap(({ school, major }): Known[] => [
        ['school', school],
        ['major', major],
      ]),
  },
  jobs: {
    textsIn(resume) {
      const sections = createSections(namedIn(resume))
      const headsIn = (topic: Topic) => entriesOf(sections.of(topic)).map(({ head }) => head)
      return [...phrasesOf(headsIn('work')), ...phrasesOf(headsIn('campus'))]
    },
    knownIn: ({ work = [], campus = [] }) => [
      ...work.map(({ org }): Known => ['org', org]),
      ...campus.flatMap(({ org, post = '' }): Known[] => [
        ['org', org],
        ['post', post],
      ]),
    ],
  },
  merits: {
    textsIn(resume) {
      const sections = createSections(namedIn(resume))
      return MERITS.flatMap((section) =>
        phrasesOf([joinLines(sections.textOf(section), '\t')], () => [signOfMerits(section)]),
      )
    },
    knownIn: ({ honors = [], skills = [], tests = [] }) => [
      ...honors.map(([name]): Known => ['award', name]),
      ...tests.map(([name]): Known => ['test', name]),
      ...skills.map((skill): Known => ['skill', skill]),
    ],
  },
}

/** The names that are right; where the reading tells nothing, those that the model finds. */
function rightNames(model: PhraseModel, parted: PartedText, all: Known[]): NamedPhrase[] {
  const { text, words, phrases } = parted
  const known = all
    .map(([fact, told]) => ({ fact, told: bare(told) }))
    .filter(({ told }) => told !== '' && bare(text).includes(told))
  const isSingle = (fact: string) => /^(name|wish)$/.test(fact)
  const coded = phrases.map((phrase) => model.code(phrase))
  return model.decode(words.map(jointOf), coded, (phrase, at) => {
    const { from, to } = phrases[phrase]!
    const inside = bare(text.slice(words[from]!.start, words[to - 1]!.end))
    const own = known.find(({ told }) => told === inside)
    if (own) return own.fact === model.names[at] ? CERTAIN : IMPOSSIBLE
    const isOther = known.some(({ fact }) => isSingle(fact) && fact === model.names[at])
    return isOther ? IMPOSSIBLE : 0
  })
}

/** Goes through what was once misread until it is read rightly. */
export function reviewPhrases(
  kind: TextKind,
  weights: PhraseWeights,
  resumes: KnownResume[],
): PhraseWeights {
  const model = PhraseModel.of(weights)
  const { textsIn, knownIn } = subjects[kind]!
  const lessons = resumes.flatMap((resume) =>
    textsIn(resume).map((parted) => ({
      joints: parted.words.map(jointOf),
      phrases: parted.phrases.map((phrase) => model.code(phrase)),
      right: rightNames(model, parted, knownIn(resume.reading)),
    })),
  )

  // Words alone: what all texts share has been learned from many more.
  const areWords = Array.from(model.signs.keys(), (sign) => sign.startsWith('n'))

  function move({ phrases }: (typeof lessons)[number], path: NamedPhrase[], by: number) {
    for (const [phrase, name] of path) {
      const { ids } = phrases[phrase]!
      for (let at = 0; at < ids.length; at++) {
        if (areWords[ids[at]!]) model.rows[ids[at]!]![name]! += by
      }
    }
  }

  for (let round = 0; round < ROUNDS; round++) {
    const wrong = lessons.filter((lesson) => {
      const found = model.decode(lesson.joints, lesson.phrases)
      if (String(found) === String(lesson.right)) return false
      move(lesson, lesson.right, STEP)
      move(lesson, found, -STEP)
      return true
    })
    if (wrong.length === 0) break
  }
  return model.toWeights()
}

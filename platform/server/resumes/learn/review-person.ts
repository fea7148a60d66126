import { nameLines } from '@/platform/server/resumes/naming/name-lines'
import { signsOfPerson } from '@/platform/server/resumes/naming/person-signs'
import {
  type NamedPhrase,
  PhraseModel,
  type PhraseWeights,
} from '@/platform/server/resumes/naming/phrase-model'
import { type PartedText, phrasesOf } from '@/platform/server/resumes/naming/phrase-signs'
import { bare, type KnownResume } from './known-resumes'

const ROUNDS = 30
/** Small enough to change little else. */
const STEP = 0.02
const IMPOSSIBLE = -1000
const CERTAIN = 100

function personIn({ lines }: KnownResume): PartedText {
  const about = nameLines(lines).filter(({ section }) => /^(person|wish)$/.test(section))
  return phrasesOf([about.map(({ line }) => line.text).join('\n')], signsOfPerson(about))[0]!
}

/** The names that are right; where the reading tells nothing, those that the model finds. */
function rightNames(model: PhraseModel, parted: PartedText, resume: KnownResume): NamedPhrase[] {
  const { text, words, phrases } = parted
  const { name, position = '' } = resume.reading
  const known = Object.entries({ name, wish: position })
    .map(([fact, told]) => ({ fact, told: bare(told) }))
    .filter(({ told }) => told !== '' && bare(text).includes(told))
  const coded = phrases.map((phrase) => model.code(phrase))
  return model.decode(words.length, coded, (phrase, at) => {
    const { from, to } = phrases[phrase]!
    const inside = bare(text.slice(words[from]!.start, words[to - 1]!.end))
    const own = known.find(({ told }) => told === inside)
    if (own) return own.fact === model.names[at] ? CERTAIN : IMPOSSIBLE
    return known.some(({ fact }) => fact === model.names[at]) ? IMPOSSIBLE : 0
  })
}

/** Goes through people who were once misread until they are read rightly. */
export function reviewPerson(weights: PhraseWeights, resumes: KnownResume[]): PhraseWeights {
  const model = PhraseModel.of(weights)
  const lessons = resumes.map((resume) => {
    const parted = personIn(resume)
    return {
      words: parted.words.length,
      phrases: parted.phrases.map((phrase) => model.code(phrase)),
      right: rightNames(model, parted, resume),
    }
  })

  function move({ phrases }: (typeof lessons)[number], path: NamedPhrase[], by: number) {
    let before = -1
    for (const [phrase, name] of path) {
      const { ids } = phrases[phrase]!
      for (let at = 0; at < ids.length; at++) model.rows[ids[at]!]![name]! += by
      model.steps[(before + 1) * model.names.length + name]! += by
      before = name
    }
  }

  for (let round = 0; round < ROUNDS; round++) {
    const wrong = lessons.filter((lesson) => {
      const found = model.decode(lesson.words, lesson.phrases)
      if (String(found) === String(lesson.right)) return false
      move(lesson, lesson.right, STEP)
      move(lesson, found, -STEP)
      return true
    })
    if (wrong.length === 0) break
  }
  return model.toWeights()
}

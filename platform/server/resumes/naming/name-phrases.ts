import { type PhraseWeights, PhraseModel } from './phrase-model'
import { type PartedText, phrasesOf, type Told } from './phrase-signs'
import jobs from './weights/jobs.json?raw'
import merits from './weights/merits.json?raw'
import papers from './weights/papers.json?raw'
import person from './weights/person.json?raw'
import projects from './weights/projects.json?raw'
import schools from './weights/schools.json?raw'
import { jointOf } from './words'

/** Kinds of texts, each with names of its own for what its phrases say. */
const weights = { schools, jobs, projects, person, merits, papers }
export type TextKind = keyof typeof weights

const models = new Map<TextKind, PhraseModel>()
function modelOf(kind: TextKind): PhraseModel {
  const model = models.get(kind) ?? PhraseModel.of(JSON.parse(weights[kind]) as PhraseWeights)
  models.set(kind, model)
  return model
}

export interface Fact {
  /** What it names: `org`, `post`, `school`, `award` … */
  name: string
  text: string
  /** The line it stands on. */
  line: number
  /** From which letter to which, without the last. */
  start: number
  end: number
}

const count = (text: string, marks: RegExp) => text.match(marks)?.length ?? 0

/** "Bluewhale Analytics Inc." */
const ABBREVIATED = /\b(?:Inc|Ltd|Co|Corp|Bros|[A-Z])$/

/** What stands from one letter to another, with the marks that belong to it. */
export function stretch(text: string, from: number, to: number): string {
  let [start, end] = [from, to]
  while (/[《“「'"‘]/.test(text[start - 1] ?? '')) start--
  while (/[》”」’"'+#%]/.test(text[end] ?? '')) end++
  if (text[end] === '.' && ABBREVIATED.test(text.slice(start, end))) end++
  const inside = text.slice(start, end)
  const open = count(inside, /[（(]/g) - count(inside, /[)）]/g)
  if (open > 0 && /[)）]/.test(text[end] ?? '')) end++
  if (open < 0 && /[（(]/.test(text[start - 1] ?? '')) start--
  // "Hotel Management (3-year)" may be cut within its brackets.
  const cut = open > 0 && !/[)）]$/.test(text.slice(start, end)) ? /\s*[（(][^（()）]*$/ : /$^/
  return text
    .slice(start, end)
    .replace(cut, '')
    .replaceAll(/\s*[\t\n]\s*/g, ' ')
    .trim()
}

/** Stands for phrases that name nothing. */
const NOTHING = 'o'

function factsIn(model: PhraseModel, { text, words, phrases }: PartedText): Fact[] {
  const coded = phrases.map((phrase) => model.code(phrase))
  return model.decode(words.map(jointOf), coded).flatMap(([phrase, at]) => {
    const name = model.names[at]!
    if (name === NOTHING) return []
    const { from, to } = phrases[phrase]!
    const [start, end] = [words[from]!.start, words[to - 1]!.end]
    const line = count(text.slice(0, start), /\n/g)
    return [{ name, text: stretch(text, start, end), line, start, end }]
  })
}

/** What the phrases of each text name. Texts of one kind are read together: people write them alike. */
export const factsOf = (kind: TextKind, texts: string[], told?: Told): Fact[][] =>
  phrasesOf(texts, told).map((parted) => factsIn(modelOf(kind), parted))

import { signsOfLines } from '@/platform/server/resumes/naming/line-signs'
import { kindOfPage } from '@/platform/server/resumes/naming/name-lines'
import {
  SequenceModel,
  type SequenceWeights,
} from '@/platform/server/resumes/naming/sequence-model'
import { bare, entriesIn, type KnownResume, type Reading } from './known-resumes'

const ROUNDS = 30
/** Small enough to change little else. */
const STEP = 0.02
const IMPOSSIBLE = -1000

/** What a line can be, seeing what the résumé says: "work.t" for what somebody did. Empty if anything. */
function possibleStates(text: string, reading: Reading): string[] {
  const line = bare(text)
  if (line === bare(reading.name)) return ['person.t']
  if (reading.skills?.some((skill) => bare(skill) === line)) return ['skill.t']
  if (line.length < 4) return []
  const states: string[] = []
  for (const [section, entries] of Object.entries(entriesIn(reading))) {
    for (const { org, points } of entries) {
      if (bare(points.join('')).includes(line)) states.push(`${section}.t`)
      else if (line.includes(bare(org)))
        states.push(...'bhxc'.split('').map((r) => `${section}.${r}`))
    }
  }
  const isSchool = reading.education?.some(({ school }) => line.includes(bare(school)))
  if (isSchool) states.push('edu.b', 'edu.h', 'edu.x', 'person.t')
  if (bare(reading.evaluation ?? '').includes(line)) states.push('eval.t', 'eval.x')
  const isHonor = reading.honors?.some(([name]) => line.includes(bare(name)))
  return isHonor ? [...states, 'honor.t', 'honor.x', 'cert.t', 'cert.x', 'skill.t'] : states
}

/** The roles and states that are right, as far as the reading tells; the rest stays as it was read. */
function rightStates(model: SequenceModel, { lines, reading }: KnownResume): number[] {
  const possible = lines.map(({ text }) => new Set(possibleStates(text, reading)))
  const look = (roles?: string[]) => {
    const items = model.code(signsOfLines(lines, roles))
    return model.decode(items, kindOfPage(roles), (item, state) => {
      const states = possible[item]!
      return states.size === 0 || states.has(model.states[state]!) ? 0 : IMPOSSIBLE
    }).path
  }
  return look(rolesOf(model, look()))
}

const rolesOf = (model: SequenceModel, path: number[]) =>
  path.map((state) => model.states[state]!.split('.')[1]!)

/** Goes through what was once misread until it is read rightly, from weights that know the rest. */
export function reviewLines(weights: SequenceWeights, resumes: KnownResume[]): SequenceWeights {
  const model = SequenceModel.of(weights)
  const lessons = resumes.flatMap((resume) => {
    const right = rightStates(model, resume)
    // At first sight, and at the second.
    return [undefined, rolesOf(model, right)].map((roles) => ({
      items: model.code(signsOfLines(resume.lines, roles)),
      kind: kindOfPage(roles),
      right,
    }))
  })

  function move({ items, kind }: (typeof lessons)[number], path: number[], by: number) {
    for (const [item, state] of path.entries()) {
      for (const sign of items[item]!) {
        for (const part of model.partsOfState[state]!) model.rows[sign]![part]! += by
      }
      for (const step of model.stepsTo(state, path[item - 1] ?? -1, kind)) {
        model.stepWeights[step]! += by
      }
    }
  }

  for (let round = 0; round < ROUNDS; round++) {
    const wrong = lessons.filter((lesson) => {
      const { path } = model.decode(lesson.items, lesson.kind)
      if (path.every((state, item) => state === lesson.right[item])) return false
      move(lesson, lesson.right, STEP)
      move(lesson, path, -STEP)
      model.settle()
      return true
    })
    if (wrong.length === 0) break
  }
  return model.toWeights()
}

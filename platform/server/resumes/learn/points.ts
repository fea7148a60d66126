import type { Dice } from './dice'
import { toldInChinese, toldInEnglish } from './real-ones'
import { deeds, englishDeeds } from './words/deeds'
import { english, englishParts } from './words/english'
import { words } from './words/lists'
import { doings, matters } from './words/practice'
import { joints, plainTalk, projectSubjects, results, things, verbs } from './words/projects'

/** Numbers into the places that wait for them. */
export const withNumbers = ({ int }: Dice, text: string) =>
  text.replaceAll('{n}', () => String(int(2, 96))).replaceAll('{m}', () => String(int(2, 9)))

/** What somebody did, in a sentence. */
export function createPoints(dice: Dice, isEnglish: boolean): () => string {
  const { chance, int, pick } = dice
  const talksPlainly = chance(0.06)

  function inEnglish(): string {
    if (chance(0.35)) return pick(toldInEnglish)
    if (chance(0.3)) return withNumbers(dice, pick(englishDeeds)) + pick(['', '', '.'])
    const verb = pick(chance(0.5) ? english.verbs : englishParts.verbs)
    const thing = pick(chance(0.4) ? english.things : englishParts.things)
    return `${verb} ${thing}${chance(0.4) ? pick(english.results) : pick(['', '.'])}`
  }

  function act(): string {
    const subject = chance(0.2) ? pick(projectSubjects) : ''
    const count = ` ${int(2, 400)} ${pick(words('份 篇 个 次 场 张 项 余条'))}`
    return pick(verbs) + subject + pick(things) + (chance(0.25) ? count : '')
  }

  return () => {
    if (isEnglish) return inEnglish()
    if (chance(0.25)) return pick(toldInChinese)
    if (chance(0.05)) {
      return Array.from({ length: int(2, 4) }, () => pick(doings) + pick(matters)).join('、')
    }
    if (chance(0.45)) {
      const more = chance(0.2) ? pick(['；', '。', '，']) + pick(deeds) : ''
      return withNumbers(dice, pick(deeds) + more) + pick(['', '', '。', '；'])
    }
    if (chance(talksPlainly ? 0.5 : 0.04)) return pick(plainTalk)
    const topic = chance(0.1) ? `${pick(verbs)}${pick(things).slice(0, 2)}：` : ''
    const more = Array.from({ length: int(0, 2) }, () => pick(joints) + act()).join('')
    const result = chance(0.6) ? `，${withNumbers(dice, pick(results))}` : ''
    return topic + act() + more + result + pick(['', '。', '；', '。'])
  }
}

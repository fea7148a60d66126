import type { Topic } from '@/platform/server/resumes/naming/name-lines'
import { PICTURE } from '@/platform/server/resumes/text-line'
import type { Maker } from './maker'
import { englishHeadings, headings } from './words/headings'
import { words } from './words/lists'

const PICTOGRAMS = words('🎓 💼 🏆 📌 ✨ 📚')

/** Marks that people put around their headings. */
const decorations: ((text: string) => string)[] = [
  ...Array.from({ length: 5 }, () => (text: string) => text),
  (text) => `【${text}】`,
  (text) => `◆ ${text}`,
  (text) => `■ ${text}`,
  (text) => `${text}：`,
  (text) => text.split('').join(' '),
  (text) => `${PICTOGRAMS[text.length % PICTOGRAMS.length]} ${text}`,
  (text) => `— ${text} —`,
  (text) => `${text} /`,
  (text) => `# ${text}`,
  (text) => `〔${text}〕`,
  (text) => `| ${text}`,
]

/** Writes the headings of a résumé, all in one way. */
export function createHeadings({ dice, isEnglish, medium, sheet }: Maker) {
  const { chance, pick } = dice
  const decorate = pick(decorations)
  const isNumbered = chance(0.08)
  const other = !isEnglish && chance(0.12) ? pick(['behind', 'before', 'below', 'instead']) : ''
  const areMissing = chance(0.03)
  const arePictures = medium === 'pdf' && chance(0.08)
  const isShouted = isEnglish && sheet.looks.isLoud
  let count = 0

  const nameOf = (topic: Topic) => pick((isEnglish ? englishHeadings : headings)[topic])
  const inEnglish = (topic: Topic) => {
    const text = pick(englishHeadings[topic])
    return chance(0.5) ? text.toUpperCase() : text
  }
  const withOther = (own: string, foreign: string) => {
    if (other === 'behind') return `${own} ${foreign}`
    if (other === 'before') return `${foreign} ${own}`
    return other === 'instead' ? foreign : own
  }

  return {
    arePlain: !areMissing && !arePictures,
    areMissing,
    nameOf,
    put(topic: Topic, written?: string) {
      if (areMissing) return
      if (arePictures) {
        sheet.put(topic, 'H', PICTURE)
        return
      }
      const foreign = inEnglish(topic)
      const text = withOther(written ?? nameOf(topic), foreign)
      if (other === 'below') sheet.put(topic, 'H', foreign)
      const numeral = '一二三四五六七八九十'[count++] ?? '十'
      const marked = isNumbered
        ? `${numeral}、${text}`
        : decorate(isShouted ? text.toUpperCase() : text)
      sheet.put(topic, 'H', marked, [], other === 'below' ? { gap: 1 } : {})
    },
  }
}

export type Headings = ReturnType<typeof createHeadings>

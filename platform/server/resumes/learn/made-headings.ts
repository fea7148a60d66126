import type { Topic } from '@/platform/server/resumes/naming/name-lines'
import { PICTURE } from '@/platform/server/resumes/text-line'
import type { Maker } from './maker'
import { englishHeadings, headings } from './words/headings'
import { words } from './words/lists'

const PICTOGRAMS = words('🎓 💼 🏆 📌 ✨ 📚 🛠 💡 📝 🎯 🌱 📜')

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
  (text) => `▎${text}`,
  (text) => `▌ ${text}`,
  (text) => `[ ${text} ]`,
  (text) => `★ ${text}`,
  (text) => `${text} ——`,
  (text) => `${text}⋯`,
]

const POETIC = words(
  '起点 沿途 山海 步履 印记 微光 序章 第二幕 尾声 生长 落笔 出发 沉淀 回响 刻度 远方 此刻 底色 星光 来路 拾级 打磨 深耕 留痕',
)
/** Small lines above them that only count. */
const KICKERS: ((count: number) => string)[] = [
  (count) => `0${count}`,
  (count) => `PART ${count}`,
  (count) => `CHAPTER ${'I II III IV V VI VII VIII IX X'.split(' ')[count - 1] ?? 'X'}`,
  (count) => `第${'一二三四五六七八九十'[count - 1] ?? '十'}章`,
  (count) => `No.${count}`,
]

/** They stand above the headings of several sections. */
const OVERALL = words(
  '经历 履历 我的经历 我的故事 实践 正文 Experience 一路走来 学习与工作 综合经历 个人经历 第一部分',
)

/** A letter has titles of its own. */
export type Headed = Exclude<Topic, 'letter'>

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

  const kicker = chance(0.02) ? pick(KICKERS) : undefined
  let isOverallDue = chance(0.03)

  /** "经历" in larger letters, above "实习" and "项目". */
  function putOverall(topic: Headed) {
    if (!isOverallDue || !/work|project|campus/.test(topic)) return
    isOverallDue = false
    const { size = 0, ...look } = sheet.looks.of('H')
    sheet.put(topic, 'H', pick(OVERALL), [], { ...look, size: size * 1.4 })
  }

  /** Half of them are the usual ones; a few say nothing about what follows. */
  function nameOf(topic: Headed): string {
    const all = (isEnglish ? englishHeadings : headings)[topic]
    if (!isEnglish && chance(0.02)) return pick(POETIC)
    return pick(chance(0.5) ? all.slice(0, 12) : all)
  }
  const isSpaced = chance(0.15)
  const inEnglish = (topic: Headed) => {
    const text = pick(englishHeadings[topic])
    const loud = isSpaced || chance(0.5) ? text.toUpperCase() : text
    // Letters far from each other are read as one word.
    return isSpaced ? loud.replaceAll(' ', '') : loud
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
    put(topic: Headed, written?: string) {
      if (areMissing) return
      if (arePictures) {
        sheet.put(topic, 'H', PICTURE)
        return
      }
      putOverall(topic)
      const foreign = inEnglish(topic)
      const text = withOther(written ?? nameOf(topic), foreign)
      if (other === 'below') sheet.put(topic, 'H', foreign)
      if (kicker) sheet.put(topic, 'H', kicker(count + 1), [], sheet.looks.of('h'))
      const numeral = '一二三四五六七八九十'[count++] ?? '十'
      const marked = isNumbered
        ? `${numeral}、${text}`
        : decorate(isShouted ? text.toUpperCase() : text)
      sheet.put(topic, 'H', marked, [], other === 'below' || kicker ? { gap: 1 } : {})
    },
  }
}

export type Headings = ReturnType<typeof createHeadings>

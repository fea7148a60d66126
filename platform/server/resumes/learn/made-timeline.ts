import type { Topic } from '@/platform/server/resumes/naming/name-lines'
import type { Headings } from './made-headings'
import type { MadeLine } from './made-line'
import type { Maker } from './maker'
import { words } from './words/lists'

/** Parts of a life that some tell as one line of time, each with a word for what it is. */
const TAGS = {
  edu: words('教育 求学 学校 读书 学习 在读 校园 Education'),
  work: words('工作 实习 兼职 职场 上班 实践 见习 Work Job'),
  project: words('项目 作品 科研 创作 研究 课题 创业 Project'),
  campus: words('校园 社团 学生会 志愿 组织 公益 活动 Campus'),
  honor: words('获奖 荣誉 奖项 比赛 得奖 竞赛 奖 Award'),
} satisfies Partial<Record<Topic, string[]>>
export type Timed = keyof typeof TAGS
export const isTimed = (topic: Topic): topic is Timed => topic in TAGS

const TITLES = words(
  '时间轴 我的时间线 成长轨迹 大事记 年表 经历 经历一览 这些年 足迹 履历 时间线 Timeline 人生节点 从前到现在',
)

/** Puts a heading before the first words of a line. */
export function label(line: MadeLine | undefined, text: string, [open, close]: [string, string]) {
  if (!line) return
  line.line = { ...line.line, text: open + text + close + line.line.text, isItem: false }
  line.role = 'x'
}

const MARKS: [string, string][] = [
  ['', '\t'],
  ['', '\t'],
  ['', ' '],
  ['【', '】'],
  ['', '：'],
  ['[', '] '],
]

export function putTimeline(
  { dice, sheet }: Maker,
  topics: Timed[],
  headings: Headings,
  write: (topic: Timed) => void,
) {
  const { chance, int, pick, shuffle } = dice
  const place = pick(['before', 'before', 'before', 'behind', 'above', 'none'] as const)
  const marks = pick(MARKS)
  const nodes = shuffle(topics.flatMap((topic) => Array.from({ length: int(1, 3) }, () => topic)))
  if (chance(0.7)) headings.put(nodes[0]!, pick(TITLES))
  for (const topic of nodes) {
    const tag = pick(chance(0.7) ? TAGS[topic].slice(0, 2) : TAGS[topic])
    if (place === 'above') sheet.put(topic, 'H', tag)
    const from = sheet.lines.length
    write(topic)
    const first = sheet.lines[from]
    if (place === 'before') label(first, tag, marks)
    if (place === 'behind' && first) {
      first.line = { ...first.line, text: `${first.line.text}\t${tag}` }
    }
  }
}

import type { Topic } from '@/platform/server/resumes/naming/name-lines'
import { type Bullet, putAbilities } from './made-abilities'
import { putActivities, putJobs, putProjects } from './made-experience'
import type { Headings } from './made-headings'
import { putHonors } from './made-honors'
import { putEvaluation, putFamily, putHobbies, putOthers } from './made-lists'
import { putPapers } from './made-papers'
import { putSchools } from './made-schools'
import { isTimed, label, putTimeline } from './made-timeline'
import type { Maker } from './maker'
import { headings as names, mixedHeadings } from './words/headings'
import { words } from './words/lists'

export type Section = Exclude<Topic, 'person' | 'wish' | 'letter'>
export const EXPERIENCE: Topic[] = ['edu', 'work', 'project', 'campus']
/** Their headings may stand on the line of their first words. */
const BRIEF: Topic[] = ['honor', 'skill', 'cert', 'hobby', 'eval', 'edu']

function createContents(maker: Maker): Record<Section, (count?: number) => void> {
  const mark = maker.dice.pick(['', '', '• ', '- ', '1'])
  const bullet: Bullet = (at) => (mark === '1' ? `${at + 1}. ` : mark)
  return {
    edu: (count) => putSchools(maker, count),
    work: (count) => putJobs(maker, count),
    project: (count) => putProjects(maker, count),
    campus: (count) => putActivities(maker, count),
    honor: (count) => putHonors(maker, bullet, count),
    skill: () => putAbilities(maker, 'skill', bullet),
    cert: () => putAbilities(maker, 'cert', bullet),
    eval: () => putEvaluation(maker, bullet),
    hobby: () => putHobbies(maker),
    paper: () => putPapers(maker, mark !== ''),
    family: () => putFamily(maker),
    other: () => putOthers(maker),
  }
}

/** What often shares one heading. */
const MIXES: Section[][] = [
  ['honor', 'cert'],
  ['honor', 'skill'],
  ['cert', 'skill'],
  ['skill', 'cert', 'hobby'],
  ['honor', 'cert', 'skill'],
  ['paper', 'honor'],
  ['paper', 'honor', 'cert'],
  ['work', 'project'],
  ['work', 'campus'],
  ['project', 'campus'],
  ['campus', 'honor'],
  ['project', 'honor'],
  ['edu', 'honor'],
]
const LABELS: Partial<Record<Section, string[]>> = {
  honor: words('奖励 荣誉 获奖 奖项 奖学金 竞赛'),
  cert: words('证书 资格 考试 执照 认证'),
  skill: words('技能 语言 软件 计算机 工具 特长'),
  hobby: words('兴趣 爱好'),
  paper: words('论文 专利 发表 著作'),
}

/** "论文、竞赛与奖学金", out of the short names of each. */
function headingOfAll({ dice: { chance, pick } }: Maker, parts: Section[]): string {
  const named = parts.map((part) => pick(names[part].filter((name) => name.length <= 3)))
  const last = pick(['与', '和', '及', '、', '/', ' & ', ' · ', '＋', ' / ', '以及'])
  const text = [named.slice(0, -1).join('、'), named.at(-1)].join(last)
  return chance(0.15) ? text + pick(words('情况 经历 一览 方面')) : text
}

/** Writes sections one after another, under headings or beside them. */
export function createSections(maker: Maker, headings: Headings, canMix: boolean) {
  const { dice, isEnglish, sheet } = maker
  const { chance, pick } = dice
  const contents = createContents(maker)
  const areBeside = chance(0.08)
  const done = new Set<Section>()

  function putBeside(section: Section) {
    const from = sheet.lines.length
    contents[section]()
    const marks: [string, string][] = [
      ['', '\t'],
      ['', '：'],
      ['', ' '],
      ['【', '】'],
    ]
    if (headings.areMissing) return
    label(sheet.lines[from], headings.nameOf(section), section === 'edu' ? marks[0]! : pick(marks))
  }

  /** "荣誉证书" heads both, and each may begin with a label of its own. */
  function putMixed(heading: string, parts: Section[]) {
    const areLabelled = chance(0.5) && parts.every((part) => LABELS[part])
    const mark = pick(['：', '：', '\t'])
    headings.put(parts[0]!, heading)
    for (const part of parts) {
      done.add(part)
      const from = sheet.lines.length
      contents[part]()
      if (areLabelled) label(sheet.lines[from], pick(LABELS[part]!), ['', mark])
    }
  }

  function findMix(section: Section): [string, Section[]] | undefined {
    if (chance(0.5)) {
      return mixedHeadings.find(([, parts]) => parts.includes(section) && chance(0.5)) as
        | [string, Section[]]
        | undefined
    }
    const parts = pick(MIXES.filter((mix) => mix.includes(section)).concat([[section]]))
    return parts.length > 1 ? [headingOfAll(maker, parts), parts] : undefined
  }

  return {
    put(section: Section) {
      if (done.has(section)) return
      const canBeMixed = canMix && !isEnglish && headings.arePlain && chance(0.18)
      const mix = canBeMixed ? findMix(section) : undefined
      if (mix) {
        putMixed(...mix)
        return
      }
      done.add(section)
      if (areBeside && BRIEF.includes(section) && chance(0.6)) {
        putBeside(section)
        return
      }
      headings.put(section)
      contents[section]()
    },
    /** Several of them as one line of time. */
    putInTime(sections: Section[]) {
      const timed = sections.filter(isTimed)
      timed.forEach((section) => done.add(section))
      if (timed.length > 0) putTimeline(maker, timed, headings, (topic) => contents[topic](1))
    },
  }
}

import { findPeriod } from './period'
import { findLabel } from './person'
import { isTableHead } from './table-head'
import type { TextLine } from './text-line'

export type SectionName =
  | 'person'
  | 'intention'
  | 'education'
  | 'work'
  | 'internship'
  | 'projects'
  | 'research'
  | 'campus'
  | 'honors'
  | 'skills'
  | 'languages'
  | 'certificates'
  | 'hobbies'
  | 'publications'
  | 'evaluation'
  /** Under a heading that says nothing about what follows. */
  | 'others'

/** The words that headings are made of. */
const topics: Partial<Record<SectionName, string>> = {
  person: '个人信息 基本信息 个人资料 基本资料 个人简历 联系方式 联系 contact contacts personal',
  intention: '求职意向 求职目标 意向岗位 职业目标 求职 objective',
  education: '教育 学历 求学 学习经历 学业 academic education educational',
  campus:
    '校园 校内 在校 职务 社会实践 社会工作 社会活动 学生工作 学生干部 学生活动 学生组织 社团 志愿 志愿者 志愿服务 公益 课外 活动 组织 任职 leadership involvement activities extracurricular volunteer volunteering campus',
  internship: '实习 见习 实践 实训 internship internships',
  work: '工作 工作经历 工作经验 职业 从业 就业 实务 兼职 教学 work professional employment career',
  research: '科研 研究 学术 课题 research',
  projects: '项目 作品 作品集 project projects portfolio',
  honors:
    '荣誉 获奖 奖励 奖项 奖学金 奖惩 竞赛 比赛 表彰 award awards honor honors honour honours achievements scholarships competitions',
  skills:
    '技能 能力 特长 技术栈 擅长 软件 工具 计算机 skill skills tools technologies competencies',
  languages: '语言 外语 英语 language languages',
  certificates: '证书 资格 资质 认证 certificates certifications',
  hobbies: '兴趣 爱好 interests hobbies',
  publications: '论文 著作 专利 学术成果 科研成果 研究成果 发表 publications papers patents',
  evaluation:
    '自我 个人评价 个人总结 个人优势 个人简介 个人介绍 个人陈述 个人鉴定 评价 关于我 summary profile about introduction',
}
/** They part two topics, of which the first one counts. */
const JOINTS = '与 及 和 以及 and &'
/** Beside topics they only fill. */
const FILLERS =
  '经历 经验 背景 情况 信息 水平 掌握 简况 概况 一览 主要 相关 专业 所获 获得 个人 我的 我 其他 其它 总结 介绍 鉴定 称号 成果 方式 的 it experience background history selected key technical relevant other additional information details me my of self evaluation statement'

const sectionOf = new Map(
  Object.entries(topics).flatMap(([section, words]) =>
    words.split(' ').map((word) => [word, section as SectionName] as const),
  ),
)
const joints = new Set(JOINTS.split(' '))
const anyWord = [...sectionOf.keys(), ...joints, ...FILLERS.split(' ')]
  .toSorted((a, b) => b.length - a.length)
  .join('|')
const eachWord = new RegExp(anyWord, 'g')
const onlyWords = new RegExp(`^(?:${anyWord})+$`)

/** What only tells something beside a topic that is a section of its own. */
const SUBHEADING = /^(项目|工作|实习|研究|课题|活动)(背景|成果|总结|介绍|评价|情况)$/

/** "科研项目经历" is about projects: the last topic counts, up to the first "and". */
function topicOf(text: string): SectionName | undefined {
  const words: string[] = text.match(eachWord) ?? []
  const joint = words.findIndex((word, at) => at > 0 && joints.has(word))
  const found = (some: string[]) => some.flatMap((word) => sectionOf.get(word) ?? [])
  const first = found(joint > 0 ? words.slice(0, joint) : words)
  const named = first.length > 0 ? first : found(words)
  // "项目实践" is about projects, "实践经历" about work.
  const others = named.filter((section) => section !== 'internship')
  if (words.includes('实践') && !words.includes('实习') && others.length > 0) return others.at(-1)
  // Jobs under one heading with internships are told apart by their titles.
  if (named.includes('internship') && named.includes('work')) return 'work'
  return named.at(-1) === 'internship' && named.includes('campus') ? 'campus' : named.at(-1)
}

function sectionNamed(bare: string): SectionName | undefined {
  if (!bare || SUBHEADING.test(bare)) return undefined
  if (/^(experience|经历|经验)$/.test(bare)) return 'work'
  if (onlyWords.test(bare)) return topicOf(bare)
  // "法律实务经历", "海外交流经历": the last word makes it a heading.
  return /^\p{Script=Han}{2,8}(经历|经验)$/u.test(bare) ? (topicOf(bare) ?? 'others') : undefined
}

/** Templates write "教 育 背 景", "一、教育经历" or "教育背景 EDUCATION". */
export function headingOf(text: string): SectionName | undefined {
  if (text.length > 40 || /[。；;，:：]./.test(text)) return undefined
  const bare = text
    .replace(/^[（(]?[一二三四五六七八九十\d]+[)）、.．]/, '')
    .replace(/[^\p{Letter}&]/gu, '')
    .toLowerCase()
  const chinese = bare.replace(/[^\p{Script=Han}]/gu, '')
  return sectionNamed(bare) ?? (chinese === bare ? undefined : sectionNamed(chinese))
}

export type Sections = Partial<Record<SectionName, TextLine[]>>

const lookOf = ({ look = '', size }: TextLine) => `${look} ${Math.round(size * 2)}`

/** Which letters most lines of a list are written in, and how many. */
function mostCommonLook(lines: TextLine[]): [look: string, lines: number] {
  const counts = new Map<string, number>()
  for (const line of lines) counts.set(lookOf(line), (counts.get(lookOf(line)) ?? 0) + 1)
  return Array.from(counts).toSorted(([, a], [, b]) => b - a)[0] ?? ['', 0]
}

const couldBeHeading = ({ text, isItem }: TextLine) =>
  !isItem && text.length <= 20 && !findPeriod(text) && !/[\t|｜，。；:：\d]/.test(text)

/**
 * A résumé often keeps certain letters for its headings. Then unknown headings are told by them, and
 * lines that only sound like one ("个人项目") by the letters of all other text.
 */
function headingsByLook(lines: TextLine[]): (line: TextLine) => SectionName | undefined {
  const plain = ({ text }: TextLine) => headingOf(text)
  const [look, count] = mostCommonLook(lines.filter(plain))
  const [usual] = mostCommonLook(lines)
  if (count < 3 || look === usual) return plain
  const alike = lines.filter((line) => lookOf(line) === look)
  const isKept =
    alike.every((line) => plain(line) || couldBeHeading(line)) && count > alike.length / 2
  return (line) => {
    if (lookOf(line) === usual) return undefined
    return (
      plain(line) ??
      (isKept && lookOf(line) === look ? (topicOf(line.text) ?? 'others') : undefined)
    )
  }
}

/** Sections whose lines may begin with the name of another: "荣誉证书", then "英语水平：六级". */
const LISTS: (SectionName | undefined)[] = [
  'person',
  'education',
  'honors',
  'skills',
  'languages',
  'certificates',
  'others',
]

/** A narrow column leaves but a blank between a heading and what it is about. */
const cellsOf = ({ text, isItem }: TextLine): string[] =>
  (isItem ? null : /^(\p{Script=Han}{4,6}) ([^\t]{8,})$/u.exec(text)?.slice(1)) ?? text.split('\t')

/** What stands before the first heading is about the person. */
export function partSections(lines: TextLine[]): Sections {
  const sections: Sections = {}
  const headingIn = headingsByLook(lines)
  let current: SectionName = 'person'
  const add = (section: SectionName, line: TextLine) => (sections[section] ??= []).push(line)
  for (const line of lines) {
    if (isTableHead(line.text.split('\t'))) continue
    if (line.opensColumn) current = 'person'
    // In tables the content begins beside its heading.
    const [first = '', ...beside] = cellsOf(line)
    // "学历" only asks for one more fact about the person.
    const isAsked: boolean = current === 'person' && findLabel(first) !== undefined
    const isLabelled: SectionName | false | undefined =
      beside.length > 0 && !isAsked && !headingIn(line) && headingIn({ ...line, text: first })
    if (isLabelled) current = isLabelled
    const text = isLabelled ? beside.join('\t') : line.text
    const heading: SectionName | undefined = isLabelled ? undefined : headingIn(line)
    const [, label = '', rest = ''] = /^([^:：]{2,12})[:：]\s*(.+)$/.exec(text) ?? []
    const named = rest && LISTS.includes(current) ? headingOf(label) : undefined
    if (heading) {
      current = heading
      if (heading === 'others') add('others', { ...line, text })
    } else if (named && !(current === 'education' && named !== 'honors')) {
      add(named, { ...line, text: rest })
    } else add(current, { ...line, text })
  }
  return sections
}

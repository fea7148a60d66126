import type { Topic } from '@/platform/server/resumes/naming/name-lines'
import type { Dates } from './dates'
import type { Dice } from './dice'
import { type Layout, makeLayout } from './layout'
import type { Cell } from './made-line'
import type { Names } from './names'
import type { Sheet } from './sheet'
import type { Translator } from './translations'
import { phrases, words } from './words/lists'

/** A school, job or project. */
export interface MadeEntry {
  titles: Cell[]
  /** A place, a department, a remark. */
  more: Cell[]
  points: string[]
}

interface Parts {
  dice: Dice
  sheet: Sheet
  dates: Dates
  names: Names
  translator: Translator
  isEnglish: boolean
}

const LABELS: Record<string, string[]> = {
  school: words('学校： 毕业院校： 院校：'),
  major: ['专业：'],
  level: ['学历：'],
  org: words('公司名称： 单位： 公司： 组织：'),
  post: words('担任职位： 职位： 岗位： 职务： 任职岗位： 岗位名称：'),
  dept: words('部门： 所在部门： 部门名称：'),
  name: words('项目名称： 项目： 名称：'),
  role: words('担任角色： 角色： 我的角色： 项目职务： 任务分工：'),
  place: ['地点：'],
  institute: ['学院：'],
}
const COLUMNS: Record<string, string[]> = {
  school: words('学校 院校名称 毕业院校 就读学校'),
  major: words('专业 所学专业'),
  level: words('学历 学历/学位 学位'),
  org: words('单位 单位名称 公司名称 工作单位 组织'),
  post: words('职务 岗位 职位 担任职务'),
  name: words('项目名称 项目'),
  role: words('角色 担任角色 职责'),
  date: words('时间 起止时间 起止年月 日期'),
  text: words('工作内容 主要工作 主要内容 描述 主要工作内容'),
}
const OWN_LABELS = words(
  '【背景】 【我的工作】 【成果】 【项目背景】 【职责】 背景： 行动： 结果： 主要工作： 收获：',
)
/** What job boards add below a job. */
const BOARD_NOTES = phrases(
  '汇报对象：部门总监  下属人数：2 | 行业：互联网  规模：500-1000人 | 所属行业：教育培训 | 交通/物流  150-500人  民营 | 薪资：15k | 离职原因：个人发展 | 证明人：王某 138****0000',
)

/** Lines of an entry's head, each with what stands on it. */
interface Row {
  text: string
  cells: Cell[]
}

/** Writes entries as one person sets them all. */
export function createEntries({ dice, sheet, dates, names, translator, isEnglish }: Parts) {
  const { chance, pick } = dice
  const usual = makeLayout(dice)
  const areHeadsListed = chance(0.06)
  const hasOwnLabels = chance(0.05)
  const isFromBoard = !isEnglish && chance(0.04)

  function putSentence(section: Topic, { titles, points }: MadeEntry, date: string) {
    const [where, what, how] = titles
    const isSchool = section === 'edu'
    const at = isSchool
      ? pick(['在', '，就读于', '，在', ' 就读'])
      : pick(['在', '，在', ' 于', '进入'])
    const joint = isSchool
      ? pick(['学习', '读', '攻读', '，', '，学的', '学', '，专业是'])
      : pick(words('实习，担任 工作，担任 担任 做 ，任 ，担任 任'))
    const end = isSchool ? pick(['专业', '', '专业']) : ''
    const level = how ? `，${how.text}${pick(['毕业', '', '在读'])}` : ''
    const text = date + at + where!.text + joint + what!.text + end + level
    const done = !isSchool && chance(0.4) ? points.shift() : undefined
    const rest = done ? pick(['，', '，主要', '，期间', '。']) + done : pick(['', '。', '；'])
    const told = done ? [{ name: 'text', text: done }] : []
    sheet.put(section, 'b', text + rest, [where!, what!, ...(how ? [how] : []), ...told])
  }

  function putLabelled(section: Topic, cells: Cell[], date: string, layout: Layout) {
    const dated = { text: pick(['时间：', '起止时间：', '']) + date, cells: [] }
    const gap = chance(0.25) ? '\t' : ''
    const rows = cells.map((cell) => ({
      text: (LABELS[cell.name] ? pick(LABELS[cell.name]!) + gap : '') + cell.text,
      cells: [cell],
    }))
    const [first, ...more] = rows
    // Job boards name the employer beside the date, and label all else below.
    const areJoined = more.length > 0 && chance(0.4)
    const joined = {
      text: more.map(({ text }) => text).join('\t'),
      cells: more.flatMap((row) => row.cells),
    }
    const told = areJoined ? [first!, joined] : rows
    const all = layout.date === 'first' ? [dated, ...told] : [...told, dated]
    all.forEach((row, at) => sheet.put(section, at === 0 ? 'b' : 'h', row.text, row.cells))
  }

  /** "/" within a title would part it, and so would a blank between English ones. */
  function joinCells(cells: Cell[], layout: Layout): string {
    const isBlank = isEnglish && /^ +$/.test(layout.separator)
    const separator = isBlank ? ', ' : layout.separator
    return cells.reduce((text, cell, at) => {
      const own = cell.text + (cell.remark ?? '')
      if (at === 0) return own
      const mayBeBracketed = /level|remark|role/.test(cell.name) && !/[（(]/.test(cell.text)
      if (mayBeBracketed && chance(0.15)) return `${text}（${cell.text}）`
      return text + (separator === '/' && /\//.test(text + cell.text) ? ' ' : separator) + own
    }, '')
  }

  function rowsOf({ titles, more }: MadeEntry, layout: Layout): Cell[][] {
    const rows: Cell[][] = [[], [], []]
    const ordered = layout.order
      .flatMap((at) => titles[at] ?? [])
      .map((cell) => translator.twice(cell))
    for (const [at, cell] of ordered.entries()) rows[layout.lineOf[at]!]!.push(cell)
    const used = rows.filter((row) => row.length > 0)
    for (const cell of more) pick(chance(0.7) ? used.slice(-1) : used).push(cell)
    return used
  }

  function withDate(rows: Row[], date: string, { date: place, dateGap: gap }: Layout): Row[] {
    const last = rows.length - 1
    const change = (at: number, text: (row: string) => string) =>
      rows.map((row, index) => (index === at ? { ...row, text: text(row.text) } : row))
    if (place === 'above') return [{ text: date, cells: [] }, ...rows]
    if (place === 'below') {
      const town = chance(0.2) ? `\t${names.town()}` : ''
      return [...rows, { text: date + town, cells: [] }]
    }
    if (place === 'brackets') return change(last, (text) => `${text}（${date}）`)
    if (place === 'first') return change(0, (text) => date + gap + text)
    if (place === 'second' && last > 0) return change(1, (text) => date + gap + text)
    return change(place === 'end' ? last : 0, (text) => text + gap + date)
  }

  /** A table's columns have names above the first entry; in forms the heading is the first of them. */
  function putColumns(section: Topic, cells: Cell[], { date }: Layout) {
    const own = cells.map(({ name }) => name)
    const all = date === 'first' ? ['date', ...own] : [...own, 'date']
    const asked = [...all, ...(section === 'edu' ? [] : ['text'])]
    const text = asked.flatMap((name) => (COLUMNS[name] ? [pick(COLUMNS[name])] : [])).join('\t')
    const last = sheet.lines.at(-1)
    const isInForm = last?.section === section && last.role === 'H' && chance(0.4)
    if (isInForm) last.line = { ...last.line, text: `${last.line.text}\t${text}` }
    else sheet.put(section, 'n', text)
  }

  function putHead(section: Topic, entry: MadeEntry, date: string, layout: Layout) {
    const cells = rowsOf(entry, layout)
    const plain = cells.flatMap((row) => {
      const titles = { text: joinCells(row, layout), cells: row }
      const twins = translator.below(row)
      return twins.length > 0 ? [titles, { text: joinCells(twins, layout), cells: twins }] : titles
    })
    const rows = date ? withDate(plain, date, layout) : plain
    const isTable = layout.isTable && !isEnglish
    if (isTable && rows.length === 1 && !sheet.has(section, 'b')) {
      putColumns(section, cells[0]!, layout)
    }
    const isTold = layout.isTable || (layout.isOneLine && (entry.points[0]?.length ?? 99) < 34)
    if (isTold && section !== 'edu' && entry.points.length > 0) {
      const text = entry.points.shift()!
      const last = rows.at(-1)!
      const gap = layout.isTable ? '\t' : pick([' — ', '：', '——', ' - ', '。', '，'])
      rows[rows.length - 1] = {
        text: last.text + gap + text,
        cells: [...last.cells, { name: 'text', text }],
      }
    }
    for (const [at, row] of rows.entries()) {
      const listed = areHeadsListed && at === 0 ? { isItem: true } : {}
      sheet.put(section, at === 0 ? 'b' : 'h', row.text, row.cells, listed)
    }
  }

  function putPoints(section: Topic, points: string[], { pointsLabel, bullet }: Layout) {
    const label = section === 'edu' ? '' : pointsLabel
    const isAlone = label !== '' && chance(0.4)
    if (isAlone) sheet.put(section, 't', label)
    for (const [at, text] of points.entries()) {
      const mark = section === 'edu' && chance(0.6) ? '' : bullet(at)
      const own = section !== 'edu' && hasOwnLabels ? pick(OWN_LABELS) : ''
      sheet.putText(section, own + mark + (at === 0 && !isAlone ? label : '') + text)
    }
  }

  return {
    layout: () => (chance(0.7) ? usual : makeLayout(dice)),
    put(section: Topic, entry: MadeEntry, layout: Layout) {
      sheet.beginEntry()
      const isBrief = !isEnglish && section !== 'edu' && chance(0.03)
      const date = isBrief
        ? dates.season()
        : dates.period(section === 'edu' || (section === 'work' && chance(0.2)))
      const { titles } = entry
      const isTold = layout.isSentence && !isEnglish && section !== 'project' && titles.length > 1
      if (isTold) putSentence(section, entry, date)
      else if (layout.isLabelled) putLabelled(section, [...titles, ...entry.more], date, layout)
      else putHead(section, entry, section === 'project' && chance(0.12) ? '' : date, layout)
      if (section === 'work' && isFromBoard) sheet.put(section, 'n', pick(BOARD_NOTES))
      putPoints(section, entry.points, layout)
    },
  }
}

export type Entries = ReturnType<typeof createEntries>

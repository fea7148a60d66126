import type { Dice } from './dice'
import { words } from './words/lists'

/** How the entries of a section are set. */
export interface Layout {
  /** In which order the titles come, and on which of three lines each of them stands. */
  order: number[]
  lineOf: number[]
  separator: string
  date: 'first' | 'last' | 'end' | 'below' | 'above' | 'brackets' | 'second'
  dateGap: string
  /** Tells of a place or a department beside the titles. */
  hasMore: boolean
  bullet: (at: number) => string
  /** "公司名称：…" on a line of its own for each title. */
  isLabelled: boolean
  pointsLabel: string
  isTable: boolean
  /** "校园跑腿——独立开发，日活三百" */
  isOneLine: boolean
  /** "2023年在…实习，担任…" */
  isSentence: boolean
}

const BULLETS: ((at: number) => string)[] = [
  ...['• ', '• ', '- ', '', '', '✓ '].map((mark) => () => mark),
  (at) => `${at + 1}. `,
  (at) => `（${at + 1}）`,
]

const POINTS_LABELS = words(
  '工作内容： 主要职责： 工作描述： 职责： 内容： 项目描述： 个人职责： 业绩： 职责业绩： 工作职责：',
)

export const makeLayout = ({ chance, pick, shuffle }: Dice): Layout => ({
  order: chance(0.65) ? [0, 1, 2] : shuffle([0, 1, 2]),
  lineOf: pick([
    [0, 0, 0],
    [0, 0, 0],
    [0, 0, 0],
    [0, 1, 1],
    [0, 0, 1],
    [0, 1, 2],
    [0, 1, 2],
  ]),
  separator: pick([
    '	',
    '	',
    '	',
    '	',
    ' | ',
    '｜',
    ' ',
    ' ',
    '，',
    ' - ',
    ' · ',
    '/',
    ' / ',
    ' – ',
    '-',
    '·',
    ', ',
    '  ',
  ]),
  date: pick([
    ...(['first', 'first', 'last', 'last', 'last'] as const),
    ...(['end', 'below', 'above', 'brackets', 'second'] as const),
  ]),
  dateGap: pick(['\t', '\t', '\t', ' ', '，', ' | ']),
  hasMore: chance(0.3),
  bullet: pick(BULLETS),
  isLabelled: chance(0.08),
  pointsLabel: chance(0.12) ? pick(POINTS_LABELS) : '',
  isTable: chance(0.07),
  isOneLine: chance(0.05),
  isSentence: chance(0.05),
})

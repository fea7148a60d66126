import { awardIn } from './made-awards'
import type { Cell } from './made-line'
import { certificateIn } from './made-tests'
import type { Maker } from './maker'
import { words } from './words/lists'

interface Item {
  text: string
  cells: Cell[]
}

const WON = words('，获 获得 获 荣获 ，获评 被评为 荣立 ， 获评 当选')
const COLUMNS = [
  '日期\t奖项名称',
  '获奖时间\t获奖名称\t授予单位',
  '奖项\t时间\t级别',
  '时间\t荣誉称号',
]
const GIVERS = words('共青团省委 教育部 校团委 省教育厅 国家级 校级 学校')

/** Where the date of an award stands. */
type Style = 'before' | 'behind' | 'brackets' | 'told' | 'comma' | 'giver' | 'none'

function itemIn(maker: Maker, style: Style, isListed: boolean, papers = 0.05): Item {
  const { dice, dates, isEnglish } = maker
  const { chance, pick } = dice
  // Papers stand among awards now and then.
  const paper = chance(papers) ? certificateIn(maker).cells[0] : undefined
  const award = paper ?? {
    name: 'award',
    text: awardIn(maker),
  }
  const date = { name: 'date', text: dates.day() }
  const [first, then] = [
    [date, award],
    [award, date],
  ]
  const gap = pick(['\t', ' ', ' '])
  const won = isEnglish ? ' ' : pick(WON)
  if (style === 'before') return { text: date.text + gap + award.text, cells: first }
  if (style === 'behind') return { text: award.text + gap + date.text, cells: then }
  if (style === 'brackets') return { text: `${award.text}（${date.text}）`, cells: then }
  if (style === 'told') {
    return { text: date.text + won + award.text + (isListed ? '' : '；'), cells: first }
  }
  if (style === 'comma') {
    const cells = chance(0.5) ? first : then
    return { text: cells.map(({ text }) => text).join('，'), cells }
  }
  if (style === 'giver') {
    return { text: `${date.text}\t${award.text}\t${pick(GIVERS)}`, cells: first }
  }
  return { text: award.text, cells: [award] }
}

/** Where one heading is for both, papers may share the first line. */
function putPapersAmong(maker: Maker) {
  const { int, pick } = maker.dice
  const items = Array.from({ length: int(1, 4) }, () => itemIn(maker, 'none', true, 0.9))
  const text = items.map((item) => item.text).join(pick(['、', '、', '；', '，', ' / ']))
  const cells = items.flatMap((item) => item.cells)
  maker.sheet.putText('honor', text, cells)
}

export function putHonors(
  maker: Maker,
  bullet: (at: number) => string,
  count = maker.dice.int(1, 6),
) {
  const { dice, dates, sheet } = maker
  const { chance, pick } = dice
  const isListed = chance(0.18)
  const style = isListed
    ? pick(['none', 'brackets', 'told', 'before'] as const)
    : pick([
        ...(['before', 'before', 'behind', 'behind'] as const),
        ...(['brackets', 'none', 'told', 'comma', 'giver'] as const),
      ])
  if (chance(0.06)) putPapersAmong(maker)
  const items = Array.from({ length: count }, () => itemIn(maker, style, isListed))
  if (isListed) {
    const text = items.map((item) => item.text).join(pick(['、', '、', '；', '，', ' | ', '; ']))
    sheet.putText(
      'honor',
      text,
      items.flatMap(({ cells }) => cells),
    )
    return
  }
  if (style === 'giver' && !maker.isEnglish && chance(0.5)) sheet.put('honor', 'n', pick(COLUMNS))
  const isDatedBelow = style === 'none' && chance(0.4)
  for (const [at, { text, cells }] of items.entries()) {
    sheet.putText('honor', (isDatedBelow ? '' : bullet(at)) + text, cells)
    if (!isDatedBelow) continue
    const date = dates.day()
    sheet.put('honor', 't', date, [{ name: 'date', text: date }], sheet.looks.of('h'))
  }
}

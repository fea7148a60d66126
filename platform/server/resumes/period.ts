const MONTHS = ['jan', 'feb', 'mar', 'apr', 'may', 'jun', 'jul', 'aug', 'sep', 'oct', 'nov', 'dec']

const POINT = String.raw`(?:(?:19|20)\d{2}\s*(?:[.\-/年]\s*(?:1[0-2]|0?[1-9])(?!\d)\s*月?(?:\s*[.\-/]?\s*(?:[0-2]?\d|3[01])\s*日)?)?\s*年?|(?:1[0-2]|0?[1-9])/(?:19|20)\d{2}|(?:${MONTHS.join('|')})[a-z]*\.?,?\s+(?:19|20)\d{2})`
const NOW = String.raw`至今|现在|目前|present|now|current`
const PERIOD = new RegExp(
  String.raw`(${POINT})\s*(?:(?:[-\u2010-\u2015~～至到]+|to)\s*)?((?<=[-\u2010-\u2015~～至到o]\s*)${POINT}|${NOW})`,
  'i',
)
/** Numbers of patents and the like are no years. */
const DATE = new RegExp(
  String.raw`(?<!\d)(?!\d{5})${POINT}(?:\s*(?:暑假|寒假|暑期|(?:[春夏秋冬]季?|上|下)(?:学期|半年)|[春夏秋冬]季?(?![^\s\t，,）)])))?`,
  'i',
)

/** "2025年9月", "09/2025" and "Sep 2025" as 2025-09; a year alone stays one. */
function readMonth(text: string): string {
  if (new RegExp(NOW, 'i').test(text)) return '至今'
  const year = /(?:19|20)\d{2}/.exec(text)?.[0]
  if (!year) return ''
  const named = MONTHS.findIndex((month) => new RegExp(`\\b${month}`, 'i').test(text)) + 1
  const rest = text.replace(year, ' ')
  const month = named || Number(/\d{1,2}/.exec(rest)?.[0] ?? 0)
  return month ? `${year}-${String(month).padStart(2, '0')}` : year
}

export interface Period {
  start: string
  end: string
  /** The line without it. */
  rest: string
}

const SEPARATOR = String.raw`\s*(?:[-\u2010-\u2015~～至到]+|to)\s*`
/** "21.09-25.06", where nothing else stands beside it that could be a number. */
const SHORT_YEARS =
  /(?<![\d.])([0-3]\d)[./](1[0-2]|0[1-9])\s*[-\u2010-\u2015~～至]\s*(?:([0-3]\d)[./](1[0-2]|0[1-9])|至今|今)(?![\d.])/
/** "2025.07.01" and "2025-07-01" */
const WITH_DAY = /((?:19|20)\d{2}([./-])(?:1[0-2]|0?[1-9]))\2(?:3[01]|[0-2]?\d)(?!\d)/g
/** "202507-202509" */
const WITHOUT_GAP = new RegExp(
  String.raw`(?<!\d)((?:19|20)\d{2})(1[0-2]|0[1-9])(${SEPARATOR})(?:((?:19|20)\d{2})(1[0-2]|0[1-9])(?!\d)|(?=至?今|现在))`,
)
/** "2025年7月-9月" and "2025.07-09" */
const ONE_YEAR = new RegExp(
  String.raw`((?:19|20)\d{2})\s*([./年])\s*(1[0-2]|0?[1-9])\s*月?${SEPARATOR}(1[0-2]|0?[1-9])\s*月?(?![\d./年%])`,
)

/** The many ways of writing a period, brought into one. */
const inWholeDates = (text: string) =>
  text
    // "2022年9月入学，2026年6月毕业"
    .replace(/(?<=[年月\d])\s*(?:入学|入职|开始)[，,、\s]*(?=(?:19|20)\d{2})/, '-')
    .replace(WITH_DAY, '$1')
    // "2024.07 → 2025.06" and "2024.07 起"
    .replace(
      /(?<=\d|[年月])\s*(?:[^\p{L}\p{N}\s，,、；;()（）|/.]+|\.{2,})\s*(?=(?:19|20)\d{2}(?!\d)|至?今)/gu,
      ' - ',
    )
    .replace(/((?:19|20)\d{2}\s*[./年-]\s*\d{1,2}月?)\s*起(?!\S)/, '$1 - 至今')
    .replace(
      WITHOUT_GAP,
      (_, year: string, month: string, gap: string, lastYear = '', lastMonth = '') =>
        lastYear ? `${year}.${month}${gap}${lastYear}.${lastMonth}` : `${year}.${month}${gap}`,
    )
    .replace(ONE_YEAR, '$1.$3-$1.$4')
    .replace(
      SHORT_YEARS,
      (_, year: string, month: string, lastYear?: string, lastMonth?: string) => {
        const end = lastYear ? `20${lastYear}.${lastMonth}` : '至今'
        return `20${year}.${month}-${end}`
      },
    )

export function findPeriod(written: string): Period | null {
  const text = inWholeDates(written)
  const found = PERIOD.exec(text)
  if (!found) return null
  const [whole, start = '', end = ''] = found
  return { start: readMonth(start), end: readMonth(end), rest: cut(text, whole) }
}

export function findDate(text: string): { date: string; rest: string } | null {
  const found = DATE.exec(text)
  return found && { date: readMonth(found[0]), rest: cut(text, found[0]) }
}

/** "2021.09 - 2025.06" and "2024年10月" */
export const isOnlyDate = (text: string) => (findPeriod(text) ?? findDate(text))?.rest === ''

const cut = (text: string, piece: string) =>
  text
    .replace(piece, '\t')
    // Job boards reckon how long it was.
    .replace(/[(（[【]\s*(?:共?\d+\s*年)?(?:共?\d+\s*个?月)?\s*[)）\]】]/g, '')
    // Whether it is over says the date.
    .replace(
      /[(（]?\s*(?:预计|预期|即将|应届)(?:毕业)?\s*[)）]|[(（](?:expected|anticipated)[)）]|预计(?:毕业)?(?=\s*\t)/gi,
      '',
    )
    .replace(/^[\s,，|/·:：–—-]+|[\s,，|/·:：–—-]+$/g, '')

import type { Dice } from './dice'

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec']

/** Ways of writing a month in Chinese résumés. */
const styles: ((year: number, month: number) => string)[] = [
  (year, month) => `${year}.${twoFigures(month)}`,
  (year, month) => `${year}.${twoFigures(month)}`,
  (year, month) => `${year}/${twoFigures(month)}`,
  (year, month) => `${year}-${twoFigures(month)}`,
  (year, month) => `${year}年${month}月`,
  (year, month) => `${year}年${month}月`,
  (year, month) => `${year}年${month}月`,
  (year, month) => `${year} 年 ${month} 月`,
  (year, month) => `${year}.${month}`,
  (year) => String(year),
  shortYear,
]
const WHOLE =
  'January February March April May June July August September October November December'
const englishStyles: typeof styles = [
  ...Array.from(
    { length: 5 },
    () => (year: number, month: number) => `${MONTHS[month - 1]} ${year}`,
  ),
  (year, month) => `${WHOLE.split(' ')[month - 1]} ${year}`,
  (year, month) => `${WHOLE.split(' ')[month - 1]} ${year}`,
  (year, month) => `${MONTHS[month - 1]}. ${year}`,
  (year, month) => `${twoFigures(month)}/${year}`,
  (year, month) => `${year}.${twoFigures(month)}`,
]
const SEASONS = ['暑假', '寒假', '暑期', '夏', '秋季学期', '上半年', '春季学期', '冬']
const twoFigures = (month: number) => String(month).padStart(2, '0')
function shortYear(year: number, month: number) {
  return `${String(year).slice(2)}.${twoFigures(month)}`
}

/** Dates as one person writes them all. */
export function createDates({ chance, int, pick }: Dice, isEnglish: boolean) {
  const style = pick(styles)
  const dash = pick([' - ', '-', '–', ' – ', '—', '至', '~', ' 至 ', ' ~ ', '--'])
  const inEnglish = pick(englishStyles)
  const month = (year: number, one: number) => (isEnglish ? inEnglish : style)(year, one)
  const now = () => (isEnglish ? 'Present' : pick(['至今', '至今', '现在']))
  const anyMonth = () => month(int(2015, 2025), int(1, 12))
  return {
    /** Of a school (`isLong`) or a job. */
    period(isLong = false) {
      const [year, start] = [int(2014, 2025), int(1, 12)]
      const years = isLong ? int(2, 4) : int(0, 1)
      const last = years === 0 ? Math.min(12, start + int(1, 5)) : int(1, 12)
      const isOpen = chance(0.08)
      const end = isOpen ? now() : month(year + years, last)
      // Nobody writes "至至今".
      const joint = isEnglish ? pick([' - ', ' – ']) : isOpen ? dash.replace('至', '-') : dash
      return month(year, start) + joint + end
    },
    /** "2024年暑假": when a job took no longer. */
    season: () => `${int(2014, 2025)}${pick(['年', '', ' '])}${pick(SEASONS)}`,
    /** Of an award or a certificate. */
    day() {
      if (isEnglish || style === shortYear || chance(0.6)) return anyMonth()
      return `${int(2015, 2025)}年`
    },
  }
}

export type Dates = ReturnType<typeof createDates>

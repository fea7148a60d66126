import { type Fact, factsOf } from './naming/name-phrases'
import { findDate } from './period'
import { isTest } from './tests-taken'
import { joinLines, type TextLine } from './text-line'

/** "24.10" where nothing else is told in so few figures. */
const inWholeYears = (date: string) => date.replace(/^([0-3]\d)(?=[./]\d{2}$)/, '20$1')

/** "三等奖" alone says how well somebody did in what stands before it. */
const GRADE = /^(?:[特一二三优][等秀]奖|[金银铜]奖|第.名|TOP ?\d+|优胜奖|[冠亚季]军)$/i

function joinGrades(facts: Fact[]): Fact[] {
  const joined: Fact[] = []
  for (const fact of facts) {
    const last = joined.at(-1)
    const isGrade = fact.name === 'award' && GRADE.test(fact.text)
    if (isGrade && last?.name === 'award' && last.line === fact.line) {
      joined[joined.length - 1] = { ...last, text: `${last.text} ${fact.text}` }
    } else joined.push(fact)
  }
  return joined
}

/** Dates stand all before what they date (-1), or all behind it (1). */
function sideOfDates(facts: Fact[]): -1 | 1 {
  const dated = (side: -1 | 1) =>
    facts.filter(({ name, line }, at) => {
      const beside = facts[at + side]
      return name === 'award' && beside?.name === 'date' && beside.line === line
    }).length
  const [before, behind] = [dated(-1), dated(1)]
  return before > behind || (before === behind && facts[0]?.name === 'date') ? -1 : 1
}

const AWARD = /(特等|一等|二等|三等|金|银|铜|优秀|first|second|third)[^，,]{0,4}(奖(?!学金)|prize)/i

export const honor = (name: string, date: string) => ({
  honor_name: name,
  honor_date: date,
  award: AWARD.exec(name)?.[0] ?? '',
})

/** "2024年 三好学生" among other things */
export function readHonor(item: string) {
  const found = findDate(item)
  return honor((found?.rest ?? item).replaceAll('\t', ' ').trim(), found?.date ?? '')
}

/** "雅思⇥7.0" is a test and its score. */
function withScore(test: string, line: string): string {
  const behind = line.slice(line.indexOf(test) + test.length)
  return test + (/^[\s（(:：]*\d+(?:\.\d+)?/.exec(behind)?.[0].replace(/\s+/, ' ') ?? '')
}

export function readHonors(lines: TextLine[]) {
  const text = joinLines(lines, '\t')
  const [facts = []] = factsOf('honors', [text])
  const side = sideOfDates(facts)
  const joined = joinGrades(facts)
  return joined.flatMap((fact, at) => {
    if (fact.name !== 'award') return []
    if (isTest(fact.text)) return [honor(withScore(fact.text, text.split('\n')[fact.line]!), '')]
    const beside = joined[at + side]
    const date = beside?.name === 'date' ? findDate(inWholeYears(beside.text))?.date : undefined
    return [honor(fact.text, date ?? '')]
  })
}

import { canonicalTestName } from '@/web/model/profile-form/standardized-tests'
import { headingOf } from './headings'
import { isAward } from './lists'
import { MERITS, signOfMerits } from './naming/merit-signs'
import { type Fact, factsOf, stretch } from './naming/name-phrases'
import { findDate } from './period'
import type { Sections } from './sections'
import { isCertificate, isTest } from './tests-taken'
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
      joined[joined.length - 1] = { ...last, text: `${last.text} ${fact.text}`, end: fact.end }
    } else joined.push(fact)
  }
  return joined
}

/** "CISP-PTE" is one word; "计算机二级 MS Office" and "内审员证书（ISO 9001）" are one certificate each. */
function joinCertificates(text: string, facts: Fact[]): Fact[] {
  const joined: Fact[] = []
  for (const fact of facts) {
    const last = joined.at(-1)
    if (last && fact.start < last.end) continue
    const before = text.slice(last?.end ?? 0, fact.start)
    const [lead = ''] = /[^\s、，,；;：:|｜]+ $/.exec(before) ?? []
    const isNamed = isCertificate(lead.trim()) && !headingOf(lead)
    const [brackets = ''] = /^[（(][^（()）\n]+[）)]/.exec(text.slice(last?.end)) ?? []
    if (last?.name === 'cert' && brackets && before.length === 1 && !isTest(brackets)) {
      const end = last.end + brackets.length
      joined[joined.length - 1] = { ...last, text: last.text + brackets, end }
    } else if (last?.name === 'cert' && before === '-') {
      joined[joined.length - 1] = { ...last, text: `${last.text}-${fact.text}`, end: fact.end }
    } else if (fact.name === 'skill' && isNamed) {
      const start = fact.start - lead.length
      joined.push({ ...fact, name: 'cert', text: lead + fact.text, start })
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

/** Something that somebody was awarded, has passed or knows. */
interface Merit {
  kind: string
  text: string
  date: string
  /** The score of a test, or how well a language is known. */
  mark: string
  /** With its mark, as it was written. */
  whole: string
}

const MARKS: Record<string, string> = { test: 'score', tongue: 'level', skill: 'level' }

/** Certificates may stand among awards, and look like skills. */
const isPassed = ({ name, text }: Fact) =>
  /award|skill/.test(name) && isCertificate(text) && !isAward(text)

function meritsIn(text: string, section: (typeof MERITS)[number]): Merit[] {
  const [found = []] = factsOf('merits', [text], () => [signOfMerits(section)])
  const facts = joinGrades(joinCertificates(text, found))
  const side = sideOfDates(facts)
  const lines = text.split('\n')
  return facts.flatMap((fact, at) => {
    const { name: kind, start } = fact
    if (!/award|test|tongue|cert|skill/.test(kind)) return []
    const [next, dated] = [facts[at + 1], facts[at + side]]
    const marked = next && next.name === MARKS[kind] ? next : undefined
    // Among others on its line a skill is only named.
    const beside = facts.filter((one) => one.line === fact.line && one.name === kind)
    const isClose = marked && !/[|｜]/.test(text.slice(fact.end, marked.start))
    const isAlone = kind !== 'skill' || (beside.length === 1 && isClose)
    const day = dated?.name === 'date' ? dated.text : beside.length === 1 ? lines[fact.line]! : ''
    const whole = marked && isAlone ? stretch(text, start, marked.end) : fact.text
    // "日语 N3" names a test.
    const isGraded = kind === 'tongue' && isTest(whole)
    return {
      kind: isGraded ? 'test' : isPassed(fact) ? 'cert' : kind,
      text: isGraded ? whole : fact.text,
      date: findDate(inWholeYears(day))?.date ?? '',
      mark: isGraded ? '' : (marked?.text.replace(/\s*分$/, '') ?? ''),
      whole,
    }
  })
}

const nameOf = ({ text }: Merit) => canonicalTestName(text)

/** A label may name the test that stands behind it: "普通话水平：普通话二级甲等". */
function onceEach(tests: Merit[]): Merit[] {
  const isToldBetter = (test: Merit, at: number) =>
    tests.some((other, index) => {
      const isSame = index !== at && nameOf(other) === nameOf(test)
      return isSame && (other.mark !== '' || index < at) && test.mark === ''
    })
  return tests.filter((test, at) => !isToldBetter(test, at))
}

const unique = (texts: string[]) => [...new Set(texts)]

/** Forms ask for tests beside the person: "英语水平⇥CET-6（480分）". */
const testsBeside = (person: TextLine[]) =>
  person.flatMap(({ text }) => text.split('\t').filter(isTest)).join('\n')

/** Awards, skills, tests and certificates, under whichever heading they stand. */
export function readMerits(sections: Sections) {
  const listed = MERITS.flatMap((section) =>
    meritsIn(joinLines(sections.textOf(section), '\t'), section),
  )
  const isListed = (test: Merit) => listed.some((one) => nameOf(one) === nameOf(test))
  const beside = meritsIn(testsBeside(sections.textOf('person')), 'cert')
  const all = [...listed, ...beside.filter((test) => !isListed(test))]
  const of = (...kinds: string[]) => all.filter(({ kind }) => kinds.includes(kind))
  const wholes = (...kinds: string[]) => unique(of(...kinds).map(({ whole }) => whole))
  return {
    honors: of('award').map(({ text, date }) => ({
      honor_name: text,
      honor_date: date,
      award: AWARD.exec(text)?.[0] ?? '',
    })),
    skills: {
      languages: wholes('test', 'tongue'),
      computer_skills: wholes('skill'),
      other_skills: wholes('cert'),
    },
    standardized_tests: onceEach(of('test')).map(({ text, mark }) => ({
      test_name: text,
      score: mark,
      test_date: '',
    })),
    language_proficiency: of('tongue').map(({ text, mark }) => ({
      language: text,
      proficiency: mark,
    })),
  }
}

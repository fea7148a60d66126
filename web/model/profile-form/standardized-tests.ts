import { pickField } from './pick'
import { type LooseRecord } from './values'

const canonicalNames: [string, string[], string?][] = [
  ['cet4', ['cet4', '英语四级'], '四级'],
  ['cet6', ['cet6', '英语六级'], '六级'],
  ['tem4', ['tem4', '专四', '专业英语四级']],
  ['tem8', ['tem8', '专八', '专业英语八级']],
  ['ielts', ['ielts', '雅思']],
  ['toefl', ['toefl', '托福']],
]

/** One key for the many ways to write an exam's name. */
export function canonicalTestName(name: string): string {
  const bare = name
    .trim()
    .toLowerCase()
    .replace(/[\s()（）_\-—:：]+/g, '')
  const known = canonicalNames.find(
    ([, parts, whole]) => bare === whole || parts.some((part) => bare.includes(part)),
  )
  return known?.[0] ?? bare
}

const languageTestPattern =
  /cet-?[46]|tem-?[48]|大学英语[四六]级|英语[四六]级|专[四八]|专业英语[四八]级|ielts|雅思|toefl|托福|gre|gmat|toeic|托业|duolingo|多邻国|jlpt|日语\s*n[1-5]|\bn[1-5]\b|topik|delf|dalf|telc|testdaf|普通话/i

interface TestEntry {
  test_name: string
  test_date?: string | undefined
  score?: string | undefined
}

/** Exams stand in a list of their own and among the languages: each counts once. */
export function mergeStandardizedTests(
  tests: LooseRecord[],
  languageEntries: LooseRecord[],
): TestEntry[] {
  const result: TestEntry[] = []
  const firstOf = new Map<string, TestEntry>()
  const add = (key: string, entry: TestEntry) => {
    result.push(entry)
    if (!firstOf.has(key)) firstOf.set(key, entry)
  }

  const seen = new Set<string>()
  for (const test of tests) {
    const name = pickField(test, 'test_name', 'certification_name', 'certificate_name', 'name')
    if (name === undefined) continue
    const key = canonicalTestName(name)
    const date = pickField(test, 'test_date', 'time_received', 'obtained_date')
    const score = pickField(test, 'score', 'level')
    const identity = [key, date, score].join('|')
    if (seen.has(identity)) continue
    seen.add(identity)
    add(key, { test_name: name, test_date: date, score })
  }
  for (const entry of languageEntries) {
    const name = pickField(entry, 'certification_name', 'certificate_name')
    const score = pickField(entry, 'score')
    if (name === undefined || (score === undefined && !languageTestPattern.test(name))) continue
    const date = pickField(entry, 'time_received', 'obtained_date')
    const key = canonicalTestName(name)
    const known = firstOf.get(key)
    if (known) {
      known.score ??= score
      known.test_date ??= date
    } else add(key, { test_name: name, test_date: date, score })
  }
  return result
}

const TEST =
  /(?:大学)?英语(?:[四六]|专业[四八])级|cet[-—–\s]?[46]|tem[-—–\s]?[48]|(?<!\p{Script=Han})[四六]级|专[四八]|英语\s?[ab]\s?级|雅思|托福|ielts|toefl|toeic|托业|gre\b|gmat|普通话|jlpt\s*n[1-5]|日语\s*n[1-5]/iu

export const isTest = (item: string) => TEST.test(item)

/** "CET-6（563）", "英语六级 562 分" and "普通话二级甲等" as test and score. */
export function readTest(item: string) {
  const name = TEST.exec(item)?.[0] ?? item
  const rest = item.slice(item.indexOf(name) + name.length)
  const score = /\d+(?:\.\d+)?|[一二三]级[甲乙丙]等/.exec(rest)?.[0] ?? ''
  return { test_name: name.trim(), score, test_date: '' }
}

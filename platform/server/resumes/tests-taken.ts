/** "六级" alone is one of English where nothing else is graded: "人力资源管理师（四级）" isn't. */
const TEST =
  /(?:大学)?英语(?:[四六]|专业[四八])级|cet[-—–\s]?[46]|tem[-—–\s]?[48]|(?<=^|[\s、，,;；:：\d/])[四六]级|(?<=英语|外语|CET)\s*[（(]?[四六]级|专业\p{Script=Han}{1,4}语[四八]级|\p{Script=Han}{1,4}语专业[四八]级|\b(?:dele|delf|dalf|tcf|testdaf|telc|hsk|topik)\b|德福|专[四八]|英语\s?[ab]\s?级|雅思|托福|ielts|toefl|toeic|托业|gre\b|gmat|普通话(?=.{0,6}(?:水平|测试|证|[一二三]级|[一二三][甲乙]|等级))|jlpt\s*n[1-5]|日语\s*n[1-5]/iu

export const isTest = (item: string) => TEST.test(item)

export const isCertificate = (item: string) =>
  /(证书?|资格|职称|执照|认证)([（(][^（）()]*[）)])?$|计算机(?:等级考试)?[一二三四]级|师[（(][一二三四五初中高]级[)）]$|^cfa|^acca|^cpa|^frm\b/i.test(
    item,
  )

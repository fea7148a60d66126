import { KIN, lookFor } from '@/web/model/applications/answers-beside'

/** How a field asks, an example of an answer included: it says nothing about what is asked. */
const EXAMPLE = /(?<=[^*✱\s]\s*)[，,（(\s]\s*(例如|示例|格式|如|https?:)[：:\s]?.*$/s
/** Questionnaires number what they ask: "1. 您的姓名". */
const NUMBER = /^[\s*✱]*(Q?\d{1,2})[.、．）)]\s*(?!\d)/i
const IN_BRACKETS = /[（(【[].*?[）)】\]]/g
/** Some pages put whole paragraphs there. */
const LONGEST_NAME = 1000
const PROMPT = /^(请问?|[您你]的?|选择|输入|填写|[留写]个|[留写]一?下|your$)+/i
/** 老师您好！请问您的姓名是？ */
const GREETING = /^[^，,！!。]{0,6}[您你]好[，,！!。~～\s]+(?=.)/
const ASKS = /(?<=[^不是]{2})是(什么|多少)?$/
const MARKS = /[*✱：:？?○●]/g

const withoutPrompt = (text: string) =>
  text
    .replaceAll(MARKS, '')
    .replace(PROMPT, '')
    .replace(ASKS, '')
    .replace('哪儿', '哪里')
    .replace(/(?<=哪.+)[的呢呀]$/, '')

/** What a field asks for: "期望月薪" for "* 期望月薪（元） 请输入". */
export function captionOf(name: string): string {
  const [first = '', ...rest] = name
    .slice(0, LONGEST_NAME)
    .replace(NUMBER, '')
    .replace(GREETING, '')
    .replace(EXAMPLE, '')
    .replaceAll(IN_BRACKETS, '')
    .trim()
    .split(/\s+/)
    .map(withoutPrompt)
    .filter(Boolean)
  // Some fields say it twice, once as their prompt.
  const isRepeated = first.length > 1 && rest.every((word) => word.includes(first))
  return isRepeated ? first : [first, ...rest].join('')
}

const DIGITS = '零一二三四五六七八九'
/** Behind a scale 半 is half of it. */
const digitIn = (text: string) => {
  const letter = text.replace('两', '二').replace('半', '五')
  if (letter === '十') return 10
  return DIGITS.includes(letter) ? DIGITS.indexOf(letter) : Number(letter)
}
const scales: { [unit: string]: number } = { 元: 1, 千: 1000, k: 1000, 万: 10_000, w: 10_000 }
const AMOUNT =
  /^约?([\d.,，]+|[一两二三四五六七八九])(万|千|[kw])?([\d一二三四五六七八九半])?千?元?(\/月|\/年|每月|每年)?$/i

/** "1.5万", "一万五" and "15,000元" are 15000; a range or a condition is no amount. */
function amountIn(text: string): number | undefined {
  const [, figure = '', scale, rest] = AMOUNT.exec(text.replaceAll(/\s/g, '')) ?? []
  if (!figure || (rest && !scale)) return undefined
  const factor = scales[scale?.toLowerCase() ?? '元']!
  const whole = digitIn(figure.replaceAll(/[,，]/g, '')) * factor
  const amount = whole + (rest ? (digitIn(rest) * factor) / 10 : 0)
  return Number.isFinite(amount) ? Math.round(amount * 100) / 100 : undefined
}

const KNOWN_BY_LOOK = /手机|电话|邮箱|邮件|身份证|证件号/
/** "139 0013 9000", "13508123456 打不通打我妈的" */
function seenIn(name: string, answer: string): string {
  const text = answer.normalize('NFKC').trim()
  const said = lookFor(name)?.exec(text)?.[0] ?? text
  return /^\+?[\d\s-]{7,}x?$/i.test(said) ? said.replaceAll(/[\s-]/g, '') : said
}

/** "lin99 (手机号也能搜到)", "微信就是lin99" */
const accountIn = (answer: string) =>
  /^(?:微信|qq)?号?(?:就?是|[：:])?\s*([\w-]{5,})(?=$|[\s（(，,]+\p{Script=Han})/iu.exec(
    answer,
  )?.[1]

/** Said with an answer, and no part of it: "上海吧", "大概10万左右". */
const SOFTENED =
  /^(?:大概|大约|差不多|应该是)?([^\s，。；,;]{1,12}?)(?:左右|上下|[的吧啊呀哦嘛啦])*[。！~]*$/u
/** Where nothing is counted they belong to it: "每天两小时左右". */
const isExact = (answer: string) => !/大概|大约|左右|上下/.test(answer) || /[\d千万]/.test(answer)

/** Asks for the name of an employer, a school or a person, which may end like a softened word: 书吧, 贴吧. */
export const asksForName = (name: string): boolean =>
  /姓名|名[字称]|单位|公司|企业|学校|院校|联系人$/.test(captionOf(name).replace(/^.*的/, ''))

const asksForPerson = (name: string): boolean => /姓名|联系人$/.test(captionOf(name))
/** Stands before the name of a person, or behind it. */
const CALLED = new RegExp(`^(?:.{0,6}?(?:叫|是)|${KIN}(?=..))|(?:教授|老师|先生|女士)$`, 'gu')
const IS_PERSON = new RegExp(
  `^(?!${KIN}$)(?!.*[我你他她这那的了吧没不已填写个])\\p{Script=Han}{2,4}$|^\\p{Script=Han}+(?:·\\p{Script=Han}+)+$`,
  'u',
)
/** "我妈，韦丽芳", "韦丽芳（我妈）", "写我爸吧 陈志远" */
function personIn(answer: string): string | undefined {
  const words = answer.split(/[\s，,。；;：:（）()]+/).map((word) => word.replaceAll(CALLED, ''))
  const [person, ...others] = words.filter((word) => IS_PERSON.test(word))
  return others.length === 0 ? person : undefined
}

/** "我现在住在青岛市…", "我是贵州遵义人" */
const LIVES = /^(?:我|家|现在|目前|人)*(?:住在?|在|是)(?=\p{Script=Han}{2})|(?<=..)人$/gu
const asksForPlace = (name: string): boolean =>
  /城市|[地住]址|所在地|住地|地点|籍贯|家乡/.test(captionOf(name))

const IS_NUMBER = /(?:电话|手机|联系方式|邮箱|邮件|身份证|邮编|身高|体重|总分|得分|分数|号码?)$/
const FACT =
  /民族|婚|薪|工资|成绩|微信|qq|[（(](?:cm|kg|厘米|公斤|[万千]?元.*|分|篇|岁|年|个?月|小时)[）)]/i
const TEXT = /为什么|怎么|如何|哪些|评价|介绍|描述|看法|理由|原因|经[历验]/
/** Told in a word, where a text would be as long as its user likes. */
export const asksForFact = (name: string): boolean =>
  !TEXT.test(name) &&
  (FACT.test(name) || IS_NUMBER.test(captionOf(name)) || asksForName(name) || asksForPlace(name))

/** "587吧 理科", "日薪200" */
const AROUND_FIGURES = /(?<=\d)吧(?=[\s，,])|^(?:工资|[日月时年]?薪[资酬水]?|待遇)(?=[\d面按])/g

/** A short answer without what only softens it, and a name without whose it is. */
export function plainAnswer(name: string, answer: string): string {
  const text = asksForFact(name) ? answer.trim().replaceAll(AROUND_FIGURES, '') : answer.trim()
  if (KNOWN_BY_LOOK.test(name)) return seenIn(name, answer)
  if (/微信|qq/i.test(name)) return accountIn(text) ?? text
  const said = asksForPlace(name) ? text.replaceAll(LIVES, '') : text
  if (!asksForName(name)) return (isExact(said) && SOFTENED.exec(said)?.[1]) || said
  return (asksForPerson(name) && personIn(answer)) || answer
}

/** Nobody earns 12 元 a month: a small figure is told in thousands or ten thousands. */
export function withScale(name: string, answer: string): string {
  const isYears = /年薪|年收入/.test(name)
  if (!(isYears || /月薪|薪[资酬水]|工资|月收入|待遇/.test(name))) return answer
  const figure = /^\d{1,3}(\.\d+)?$/.test(answer) ? Number(answer) : 1000
  if (figure >= (isYears ? 1000 : 100)) return answer
  return answer + (isYears || figure < 3 ? '万' : 'k')
}

/** How many of a measure an answer is: "130斤", "两个月". */
function countIn(answer: string, measure: string): number | undefined {
  const [, count] = new RegExp(`^([\\d.]+|[一两二三四五六七八九十])${measure}$`).exec(answer) ?? []
  return count === undefined ? undefined : digitIn(count)
}
const METRES = /([12一二])(?:米|(?<=^.)\.)([\d一二三四五六七八九]{1,2})/

/** What people say in another measure than forms count in: "130斤", "半年", "1米75". */
export function measured(name: string, answer: string): string {
  if (/体重|身高/.test(name)) {
    const [, metres, rest] = METRES.exec(answer) ?? []
    const digits = metres && (metres + rest).replaceAll(/\D/g, (one) => String(digitIn(one)))
    // "体检是173.5"
    const [figure, ...others] = answer.match(/\d+(?:\.\d+)?/g) ?? []
    if (digits) return digits.padEnd(3, '0')
    if (!figure || others.length > 0) return answer
    return /\d\s*斤/.test(answer) ? String(Number(figure) / 2) : figure
  }
  if (!/几个月|月数|[（(]个?月[）)]/.test(name)) return answer
  if (answer === '半年') return '6'
  const years = countIn(answer, '年')
  return String(countIn(answer, '个?月') ?? (years && years * 12) ?? answer)
}

/** Two fields share a caption there: one for the score, one for how high it can be. */
const GRADE = /绩点\/满分(绩点|满分)$/
const isScale = (name: string): boolean => GRADE.exec(captionOf(name))?.[1] === '满分'

/** "3.7/4.0" in two fields. */
function gradeIn(name: string, said: string): string | undefined {
  if (!GRADE.test(captionOf(name))) return undefined
  const [score = '', full = ''] = said.split('/').map((part) => part.trim())
  return isScale(name) ? full : score
}

/** An answer as its field wants it: "15k" for "期望月薪（元）" is 15000. */
export function writtenFor(name: string, said: string): string {
  if (KNOWN_BY_LOOK.test(name)) return seenIn(name, said)
  const grade = gradeIn(name, said)
  if (grade !== undefined) return grade
  const answer = measured(name, plainAnswer(name, said))
  const [, unit = ''] = /[（(]([^）)]{1,6})[）)]/.exec(name) ?? []
  const [money] =
    /元|千|万|k(?![a-z])/i.exec(unit.replace('万元', '万').replace('千元', '千')) ?? []
  const amount = money && amountIn(withScale(name, answer))
  const count = amount && amount / scales[money.toLowerCase()]!
  // "15" for 万元 is counted in them already.
  if (count && count >= 1) return String(count)
  const [, figure] = /^([\d.]+)\s*(.*)$/.exec(answer) ?? []
  return figure && unit && answer.replace(figure, '').trim().replace(/^个/, '') === unit
    ? figure
    : answer
}

const NONE = /^(?:暂|没|无)/
/** Whether an answer can be what its field holds: no number is all words, and no person's name speaks of 我. */
export function isLikely(name: string, answer: string): boolean {
  if (NONE.test(answer)) return true
  // Behind a comma stands how it is to be written: 真名，要能对上号.
  const [asked = ''] = captionOf(name).split(/[，,]/)
  if (IS_NUMBER.test(asked)) return /\w/.test(answer)
  return !asksForPerson(name) || !/[我你您他她这填怎]/.test(answer)
}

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

/** Asks for the name of an employer, a school or a person. */
export const asksForName = (name: string): boolean =>
  /姓名|名[字称]|单位|公司|企业|学校|院校|联系人$/.test(captionOf(name).replace(/^.*的/, ''))
export const asksForPerson = (name: string): boolean => /姓名|联系人$/.test(captionOf(name))
export const asksForPlace = (name: string): boolean =>
  /城市|[地住]址|所在地|住地|地点|籍贯|家乡/.test(captionOf(name))
const IS_NUMBER = /(?:电话|手机|联系方式|邮箱|邮件|身份证|邮编|身高|体重|总分|得分|分数|号码?)$/
/** Behind a comma stands how it is to be written: 真名，要能对上号. */
export const asksForNumber = (name: string): boolean =>
  IS_NUMBER.test(captionOf(name).replace(/[，,].*/, ''))

const FACT =
  /民族|婚|薪|工资|成绩|微信|qq|[（(](?:cm|kg|厘米|公斤|[万千]?元.*|分|篇|岁|年|个?月|小时)[）)]/i
const TEXT = /为什么|怎么|如何|哪些|评价|介绍|描述|看法|理由|原因|经[历验]/
/** Told in a word, where a text would be as long as its user likes. */
export const asksForFact = (name: string): boolean =>
  !TEXT.test(name) &&
  (FACT.test(name) || asksForNumber(name) || asksForName(name) || asksForPlace(name))

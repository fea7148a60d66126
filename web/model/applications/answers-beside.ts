const AS_ABOVE = /^(同上|同前|(和|跟|与|同)(上面|前面|上一[个项题条]).{0,3}|一样)的?[吧啦了]?$/
const AS_OTHER = /^(?:和|跟|与|同)(.{1,10}?)的?(?:是?一样|相同|一致|一个)的?[吧啦了]?$/
/** "同手机", "就是手机号": only where that is known. */
const IS_OTHER = /^(?:就是|和|跟|与|同)我?的?(.{2,10})$/

/** "跟简历一样", "你帮我写吧": there is nothing in it for a form but what is known already. */
const LEAVES_IT =
  /^(?:[和跟与同见看按用]照?)?我?的?(?:简历|档案|资料)[里上中]?面?的?(?:是?一样|相同|一致|有|写了|那个|为准|来)*的?[吧啦了]?$|^(?:随便|你|帮我)[^，。]{0,4}[写填][^，。]{0,3}$/
const UNKNOWN =
  /^(?:我|这个)?[也还]?(?:不太?(?:知道|清楚|记得|确定|会[写填])|没想好|忘了)[^，。]{0,6}$/
export const isUnknown = (said: string): boolean => UNKNOWN.test(said.trim())
export const leavesIt = (said: string): boolean => LEAVES_IT.test(said.trim()) || isUnknown(said)

/** Says nothing unless it is known what it refers to. */
export const refersToOther = (said: string): boolean => AS_ABOVE.test(said) || AS_OTHER.test(said)

/** Longer texts tell of anything. */
const LONGEST_REMARK = 40
/** Asks back; 什么都行 and 没什么 don't. */
export const asksBack = (said: string): boolean =>
  /(?:[？?吗]|(?<!没)呢)\s*$/.test(said) ||
  (said.length <= LONGEST_REMARK &&
    (/([^\s，,。])不\1(?!都)[^\s，,。]{0,2}$/.test(said) ||
      /(?:^|\s|[，,。](?=你))(?!\S*[都也没无不])[^，。；\s]{0,9}(?:怎|什么|啥|多少|哪|谁)[^，。；\s]{0,6}$/.test(
        said,
      )))

/** Wants time: "等下我量一下", "其他的我等会填", "我问下我妈". */
const LATER =
  /(?:^|我|的)(?:等(?:[一下会]+儿?|我)|待会儿?|过会儿?|回头|晚点|稍后)[^\d]{0,4}[填写说补发问量查算给]|稍等|再[填写说补发弄看][^\d，。]{0,3}$|还没[查问]|[跟和].{1,6}(?:确认|商量)一?下|我[得要再先去]*(?:[想问看查量算](?:一?下)|想想|问问|看看|查查)/
export const putsOff = (said: string): boolean => said.length <= LONGEST_REMARK && LATER.test(said)

/** Asks whether what stands before it will do: "22行不", "0838-2501234 座机可以不". */
const WILL_DO = /(?:[\s，,。]+[^\s，,。\d]{0,4})?(?:可以|行|ok)(?:[吗嘛么不]|不(?:可以|行))[？?]*$/i
const THANKS = /^(?:谢谢[啦了你您]?|多谢|谢了|麻烦了|辛苦了|哈+|[你您]好)[~～]*$/

/** "没得过什么奖，就写无吧", "就填学校吧 南区9栋411" */
const DICTATES =
  /(?:^|[，,。\s])[那你]?(?:就|直接)+[写填选](?![吧这过了])(?:[^\s，,]{1,6}吧[\s，,]+)?(.+?)[吧。]*$/su
export const dictatedIn = (said: string): string =>
  (said.length <= LONGEST_REMARK && DICTATES.exec(said)?.[1]) || said

const ASKS_HOW = /怎么?[填写选办弄算]|[填写选]什么|不会[填写]|[？?吗]$/
const CLAUSES = /[^\s，,。；;！!]+[\s，,。；;！!]*/g
const LAST_MARKS = /[\s，,。；;！!]+$/

/**
 * An answer without what is said or asked beside it; nothing where that is all. Of a text every word may belong to
 * it, of a fact not.
 */
export function answerIn(said: string, isFact: boolean): string {
  if (said.length > LONGEST_REMARK) return said
  const text = isFact ? said.trim().replace(WILL_DO, '') : said.trim()
  const clauses = text.match(CLAUSES) ?? []
  const parts = clauses.map((clause) => clause.replace(LAST_MARKS, ''))
  if ((isFact ? asksBack : (one: string) => ASKS_HOW.test(one))(text) || parts.every(putsOff)) {
    return ''
  }
  // "跟身份证一样 湖北荆州沙市区"
  const isBeside = (part: string) => putsOff(part) || refersToOther(part) || isUnknown(part)
  const own = clauses.filter((_, at) => {
    const part = parts[at]!
    return !THANKS.test(part) && !(isFact && part !== text && isBeside(part))
  })
  return dictatedIn(own.length === clauses.length ? text : own.join('').replace(LAST_MARKS, ''))
}

/** Wants nothing to be said there: "跳过", "先空着吧", "不想填". */
export const skipsIt = (said: string): boolean =>
  /^(?:[这先就我]个?)*(?:跳过|空着|留空|不(?:想|用|要)?[填写说])(?:就行|[了吧])*$/.test(said.trim())

/** What is known by its looks, whatever is said around it. */
export const looks: readonly [asks: RegExp, value: RegExp][] = [
  [
    /电话|手机|联系方式/,
    /(?<!\d)(?:1\d{2}[\s-]?\d{4}[\s-]?\d{4}|(?:\+|0|400)[\d-]{6,}\d|\d{7,})(?!\d)/,
  ],
  [/邮箱|邮件/, /[\w.+-]+@[\w-]+(?:\.[\w-]+)+/],
  [/链接|网址|主页/, /https?:\/\/[^，。；]+/],
  [/身份证|证件号/, /(?<!\d)\d{17}[\dXx]/],
  [/邮政编码|邮编/, /(?<!\d)\d{6}(?!\d)/],
]
/** "紧急联系人及电话" asks for more than a number. */
export const lookFor = (name: string): RegExp | undefined =>
  /.[及和与]./.test(name) ? undefined : looks.find(([asks]) => asks.test(name))?.[1]

/** "家庭成员2联系电话" and "海棠学院的学习形式" ask once more what the entry before was asked. */
const columnOf = (name: string) => name.replace(/^家庭成员\d|^[父母]亲|^.+的/, '')

/** The answer that stands above another: in a table that of its column. */
export function answerAbove(
  name: string,
  answers: readonly (readonly [name: string, value: string])[],
): string {
  const column = answers.findLast(([one]) => columnOf(one) === columnOf(name))
  const look = lookFor(name)
  const isFit = ([, value]: readonly [string, string]) => !look || look.test(value)
  return (column ?? answers.findLast(isFit))?.[1] ?? ''
}

/**
 * What "同上" and "和籍贯一样" mean; any other answer as it is. `above` was answered right before it,
 * `answerTo` tells what is known of another question.
 */
export function meantBy(
  said: string,
  above: string,
  answerTo: (name: string) => string | undefined,
): string {
  const text = said.trim().replace(/[。！]+$/, '')
  if (AS_ABOVE.test(text)) return above || said
  const [, other] = AS_OTHER.exec(text) ?? IS_OTHER.exec(text) ?? []
  return (other && answerTo(other)) || said
}

/** "我妈", "老爸", "外婆", "室友" */
export const KIN =
  '我?的?(?:[爸妈]{1,2}|老[爸妈公婆]|外[公婆]|姥[姥爷]|爷爷|奶奶|叔叔?|[舅姑]{1,2}|阿?姨|[父母]亲|[哥姐弟妹]{1,2}|爱人|同学|朋友|室友)'

/** "爸爸的单位" is what a table of relatives asks of 父亲. */
export const withKin = (label: string): string =>
  label.replace(/^(爸爸?|父亲)的?/, '父亲').replace(/^(妈妈?|母亲)的?/, '母亲')

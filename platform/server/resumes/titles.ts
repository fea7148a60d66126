/** Titles of schools, jobs and projects: how they are parted, and what their parts are. */
import { popularCities } from '@/web/model/job-choices'

const STRONG = /[\t|｜]|\s[-–—·•/]\s|\s{2,}/

export const fieldsOf = (text: string) =>
  text
    .split(STRONG)
    .map((field) => field.trim())
    .filter(Boolean)

const SCHOOL = /(大学|学院|学校|中学|university|college|institute|school|academy)/i
export const isSchool = (text: string) => SCHOOL.test(text)

const ORGANISATION =
  /(公司|集团|科技|网络|软件|传媒|有限|股份|银行|证券|基金|超市|工厂|协会|学会|学生会|俱乐部|委员会|联合会|社团|电视台|出版社|(?:大|中|小|第\S{1,3})学|幼儿园|[院所局厅社团处站店厂馆]|中心|工作室|实验室|工坊|分会|[晚日]报|\d?班|inc\.?|ltd\.?|corp\.?|co\.|group|llc|university|college|institute|studio|capital|bank|labs?|software|society|club|association|technologies)[）)]?$/i
export const isOrganisation = (text: string) =>
  ORGANISATION.test(text) || /(有限|股份)公司|(university|institute) of/i.test(text)

const POST =
  /(实习|兼职|志愿者|参与人|完成人|负责人|主持人|发起人|合伙人|第.作者|记者|作者|[经助]理|助教|运营|设计|策划|文案|编辑|开发|测试|调试|研发|销售|会计|审计|出纳|主席|干事|书记|代表|顾问|导演|主持|教授|总监|主管|骨干|班长|[会社队组部站团校院处科店]长|(?:个人|独立|团队|课程|小组)(?:项目|完成|作品|作业)|护士|医生|[师员]|(?:实习|管培|见习)生|intern|engineer|analyst|manager|assistant|designer|developer|consultant|officer|head of [a-z ]+|associate|director|president|secretary|captain|member|lead(?:er)?|volunteer|tutor|author|founder|researcher|fellow|editor|coordinator|trainee)(?:[（(][^（）()]*[)）])?$/i
export const isPost = (text: string) => text.length <= 40 && POST.test(text)

const LEVEL =
  /(博士|硕士|本科|学士|大专|专科|高中|研究生|在读|交换生|\bmba\b|ph\.?\s?d|master|bachelor|doctor|\b[bm]\.?(?:sc?|a|eng|ed)\b)/i
export const isLevel = (text: string) => LEVEL.test(text)

const PROVINCES =
  '北京 天津 上海 重庆 河北 山西 辽宁 吉林 黑龙江 江苏 浙江 安徽 福建 江西 山东 河南 湖北 湖南 广东 海南 四川 贵州 云南 陕西 甘肃 青海 台湾 内蒙古 广西 西藏 宁夏 新疆 香港 澳门'
const PROVINCE = `(?:${PROVINCES.replaceAll(' ', '|')})(?:省|市)?`
const CITY = `(?:(?:${popularCities.join('|')})市?|\\p{Script=Han}{2,4}(?<![超夜])市)`
const PLACE = new RegExp(`^(?:${PROVINCE}|(?:${PROVINCE})?[\\s·]?${CITY})$`, 'u')
const PLACE_ABROAD =
  /^(?:[A-Z][\p{Letter} .'-]+, ?)?(?:China|Hong Kong|Singapore|Japan|UK|United Kingdom|England|USA?|United States|Canada|Australia|Germany|France|[A-Z]{2}|Beijing|Shanghai|Guangzhou|Shenzhen|Hangzhou|Nanjing|Ningbo|Suzhou|Wuhan|Chengdu|London|New York|Sydney|Melbourne)$/u
export const isPlace = (text: string) => PLACE.test(text) || PLACE_ABROAD.test(text)

/** "校学生会主席" as where and what; a post that names no place stands for it. */
export function partRunOn(title: string): [where: string, post: string] {
  for (let at = title.length - 2; at > 1; at--) {
    const where = title.slice(0, at)
    const isPlaceOfWork = isOrganisation(where) || /(部|班级|团委)$/.test(where)
    if (isPlaceOfWork && isPost(title.slice(at))) return [where, title.slice(at)]
  }
  return [title, '']
}

const isHan = (text: string | undefined) => /\p{Script=Han}|[（）“”《》]/u.test(text ?? '')

/** Where a title may be parted: what tells most comes first. */
function* partings(field: string): Generator<[string, string]> {
  const bracket = /^(.+?)\s*[（(]([^（）()]{2,30})[)）]$/.exec(field)
  if (bracket) yield [bracket[1]!, bracket[2]!]
  const cuts = (separator: RegExp) =>
    Array.from(field.matchAll(separator), ({ index, 0: { length } }): [string, string] => [
      field.slice(0, index).trim(),
      field.slice(index + length).trim(),
    ])
  yield* cuts(/[,，；;](?!\s*(?:ltd|inc|llc|corp|limited)\b)/gi)
  yield* cuts(/(?<=\p{Script=Han})[-–—·](?=\p{Letter})/gu)
  const blanks = cuts(/ /g)
  yield* blanks.filter(([left, right]) => isHan(left.at(-1)) && isHan(right[0]))
  // "蓝鲸互动 UI 设计师", but not "UI 设计师" or "会计 2 班".
  yield* blanks.filter(([left, right]) => /\p{Script=Han}{2}$/u.test(left) && /^[a-z]/i.test(right))
}

/** Commas, brackets and single blanks part a title only where they part off something known. */
function partField(field: string, isKnown: (part: string) => boolean): string[] {
  for (const [left, right] of partings(field)) {
    // "Systems Lab, Westlake Institute" is one place.
    const isOnePlace = /^[a-z]/i.test(field) && isOrganisation(left) && isOrganisation(right)
    if (left && right && !isOnePlace && (isKnown(left) || isKnown(right))) {
      return [left, right].flatMap((part) => partField(part, isKnown))
    }
  }
  return [field]
}

export const titlesOf = (text: string, isKnown: (part: string) => boolean) =>
  fieldsOf(text).flatMap((field) => partField(field, isKnown))

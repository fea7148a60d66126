import { KIN } from '@/web/model/applications/answers-beside'

/** What somebody wants a field to say. */
export interface Wish {
  /** The field, in their words. */
  label: string
  value: string
  /**
   * `none`: it is to say nothing; `more`, `less`: the value is to stand there with the others, or no longer; `part`:
   * it takes the place of some words of the text, `end`: of its last letters.
   */
  change?: 'none' | 'more' | 'less' | 'part' | 'end'
  part?: string
  /** What its value takes the place of: "市中区不是旌阳区". */
  wrong?: string
  /** Whose field was spoken of right before: "拾光传媒的开始日期7月6日，结束日期9月4日". */
  near?: string
  /** Only the field of that very name is meant. */
  isExact?: boolean
  /** No field of that name holds anything like it. */
  isUnclear?: boolean
}

/** How well a word names a field: as its own name does, or as a part of one. */
export type NameOf = (label: string) => 'own' | 'part' | undefined

/** Asks for something, whatever stands before it; the last letter of 写成都市 is part of a town. */
export const CHANGE =
  '(?:[改换写填设选]成|应当?是)(?!都(?:市|$))|[改换写填设应]为|[改换写涨降]到|改作|改(?=\\d)|应该[是填写]|更新为|更正为|调整为|调整到|(?:往[前后])?(?:推迟?|延)到|提前到'

export interface Spoken {
  labels: string[]
  /** What is said of them. */
  rest: string
  /** By a word that asks for something whatever it is said of: "改成". */
  isAsked?: boolean
  isOwn?: boolean
  /** Words of the text, of which alone is spoken. */
  part?: string
}

export const LEAD =
  /^(?:请|麻烦|帮我|帮忙|你|把|将|我们?的?|正确的|新的|那个|这个|[这本]次的?|就|申请表里?的?|表里?的?|然后|还有|另外|并且|以及|同时|再|也|和|\s)+/
const TAIL =
  /(?:[写填选弄打]?错了?|不对|[这那]一?[栏项里个格句条块题]|(?<!服)从.*|现在|请|想|要|帮我|给我|能不能|可不可以|[都也的]|应该|\s)+$/
const CHANGED = new RegExp(`^(.{0,30}?)(?:${CHANGE})(.*)$`, 'su')
/** Whatever the field is called. */
const WRITTEN = /^(.{2,12}?)[填写]\s*([\w+].*)$/su

/** "英语和办公软件" names two fields, "学校和专业" may be one, and "紧急联系人及电话" is as forms write. */
function labelsIn(label: string, nameOf: NameOf): string[] {
  const several = label.split(/[和跟]/)
  return !nameOf(label) && several.every((one) => one && nameOf(one)) ? several : [label]
}

const LONGEST_NAME = 16
const isLatin = (text = '') => /[a-z]/i.test(text)

/** The longest name with which it begins; "出差加班都可以" has two. */
function namedFirst(said: string, nameOf: NameOf): Spoken | undefined {
  const [name = ''] = said.split(/https?:/)
  for (let end = Math.min(name.length, LONGEST_NAME); end > 1; end--) {
    if (/[\s：:是]/.test(said[end - 1]!) || (isLatin(said[end - 1]) && isLatin(said[end]))) continue
    const labels = labelsIn(said.slice(0, end), nameOf)
    const names = labels.map(nameOf)
    const isOwn = names.every((one) => one === 'own')
    if (!names.every(Boolean)) continue
    const rest = said.slice(end)
    const next = /^.{2,6}都/.test(rest) ? namedFirst(rest, nameOf) : undefined
    return { labels: [...labels, ...(next?.labels ?? [])], rest: next?.rest ?? rest, isOwn }
  }
  return undefined
}

const LONGEST_LEAD = 4
export const KINS = new RegExp(`^${KIN}`)
const OTHERS = /^(?:家[人长属]|监护人|联系人|推荐人|紧急)/
/** "我妈叫李芬" */
const CALLED = new RegExp(`^(${KIN})叫(.+)$`, 'su')

const isWrong = ({ isOwn, rest }: Spoken) => isOwn && /^.{0,2}(?:错|不对|换了|改)/.test(rest)

/** "刚才体重写错了，是50": what leads up to the name of something that is wrong may be anything. */
export function namedIn(
  text: string,
  nameOf: NameOf,
  isMeant: (one: Spoken) => boolean | undefined = isWrong,
): Spoken | undefined {
  const said = text.replace(LEAD, '')
  const [, kin, name = ''] = CALLED.exec(said) ?? []
  if (kin && nameOf(`${kin}名字`)) return { labels: [`${kin}名字`], rest: `是${name}`, isOwn: true }
  const named = namedFirst(said, nameOf)
  // "我妈电话换了" and "家人联系方式换…" are said of no number of their own.
  const longest = KINS.test(said) || OTHERS.test(said) ? 0 : LONGEST_LEAD
  const later = Array.from({ length: longest }, (_, at) => namedFirst(said.slice(at + 1), nameOf))
  return named ?? later.find((one) => one && isMeant(one))
}

/** Where in a text: "最后", "里", "那段后面" */
export const AT = /^(?:的?(?:[那这][段里]里?|里面?|中间?|前面|最?后面?|末尾|结尾)的?)+/

/** "应聘理由里的三年", "代表作品第一篇题目" */
export function withinOf(
  called: string,
  nameOf: NameOf,
): { labels: string[]; part: string } | undefined {
  const [, whole = '', inside] = /^(.{2,16}?)里面?的?\s*(.+)$/su.exec(called) ?? []
  if (inside && nameOf(whole)) return { labels: [whole], part: inside }
  const { labels = [], rest = '' } = namedFirst(called, nameOf) ?? {}
  const part = rest.replace(AT, '')
  return part !== rest || rest.startsWith('第') ? { labels, part } : undefined
}

export function spokenIn(text: string, nameOf: NameOf): Spoken | undefined {
  const named = CHANGED.test(text) ? undefined : namedIn(text, nameOf)
  const [, before = '', changed] = CHANGED.exec(text) ?? WRITTEN.exec(text) ?? []
  if (named || changed === undefined) return named
  const within = withinOf(before.replace(LEAD, ''), nameOf)
  if (within) return { ...within, rest: changed, isAsked: true }
  const called = before.replace(LEAD, '').replace(TAIL, '')
  // "算了薪资写7000吧"
  const start = called.split('').findIndex((_, at) => nameOf(called.slice(at)) === 'own')
  const isWhole = nameOf(called) || KINS.test(called) || start < 0
  const label = isWhole ? called : called.slice(start)
  return { labels: label.length > 1 ? labelsIn(label, nameOf) : [], rest: changed, isAsked: true }
}

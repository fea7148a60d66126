import { asksBack, KIN, lookFor } from '@/web/model/applications/answers-beside'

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
  /(?:[写填选弄打]?错了?|不对|[这那]一?[栏项里个格句条块题]|(?<!服)从.*|现在|请|要|帮我|给我|能不能|可不可以|[都也的]|应该|\s)+$/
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
export function namedFirst(said: string, nameOf: NameOf): Spoken | undefined {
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
  // "我妈电话换了" is said of no number of their own.
  const longest = KINS.test(said) ? 0 : LONGEST_LEAD
  const later = Array.from({ length: longest }, (_, at) => namedFirst(said.slice(at + 1), nameOf))
  return named ?? later.find((one) => one && isMeant(one))
}

/** Where in a text: "最后", "里", "那段后面" */
export const AT = /^(?:的?(?:[那这][段里]里?|里面?|中间?|前面|最?后面?|末尾|结尾)的?)+/

/** "应聘理由里的三年", "代表作品第一篇题目" */
function withinOf(called: string, nameOf: NameOf): { labels: string[]; part: string } | undefined {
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

/** "那栏", "从北京", "都" */
export const BETWEEN =
  /^(?:的话|一?栏(?=[写填改换选是])|[这本]次|[这那]一?[栏项里个格句条块题]|现在|重新|[改换写]一下(?=[：:])|从.{1,12}?(?=[改换])|其实|还?是(?=[写填选叫用])|能不能|可不可以|再(?=[帮给请])|还(?!有)|[都也就只先的]|应该|应当|请|帮我|给我|.?错了(?=[是应])|\s)+/
const END = '(?:就行|就好|即可|[吧了啊呀啦的掉])*[。！~]*$'
export const WRONG =
  /^(?:(?!没).{0,4}错[了啦咯]?|.{0,6}太.{1,2}|换号?了|[^没]{1,2}了\D+|[写填选]?得?不对|[写填选](?:\W了|全[称名]|简称)|有误|不正确|要?[改换](?:一?下|一个|.{0,3}一?[点些])?|别[写填选].+|不[是在].+)(?:就[行好])?[了吧]?$/
const EMPTIES =
  '空着?|留空|空白|不(?:用|要|必|需要)?[填写选要]|别[填写选]|删[掉除]?|去掉|清[空除]|没有'
export const NONE = new RegExp(`^(?:${EMPTIES}|不用)${END}`)
/** "加一句" announces what comes behind it. */
export const MORE =
  /^(?:[再还也]+[加补添写][上充加]?|[加补添](?:[上充加]|(?=一?[个句条段项]|[：:]))|增加|多选|还有)一?[个句条段项]?[：:\s]*(.*)$/su
/** They are no words to add. */
const MARKS = /^(?:[括引逗句顿]号|空格|下?划线|横[线杠])/
/** "第二句删掉", "最后那个不要了" */
const ITEM = /^的?((?:第[一二三四五六七八九\d]|最后[那这一]?)[个条句段项篇])(?:删|去掉|不要)/
const LESS = new RegExp(`^(?:去掉|删[掉除]|[不别]要?选|不要写?|取消)(.{1,16}?)${END}`)
const GRANTED = new RegExp(
  `^(?:我|是)*(不)?(?:可以|没问题|行|愿意|接受|能|同意|服从|[有会选要])+${END}`,
)
const ENOUGH = /(?:就行|就好|即可)[了啦]?[。！~]*$/
/** Stand in sentences that want nothing, too: only after the name of a field they ask for something. */
const SAYS =
  /^(?:\D{0,5}是(?=\d)|.了(?=\d)|(?:能|可以)\D{0,3}(?=\d|[一两二三四五六七八九十]+[天个])|[要改给]?[是为填写贴选用打在叫换]|[要改给])?[：:]?/
export const IS_DATA = /^[\s+]*[\da-z]|^[一两二三四五六七八九十]+[千万百天星个月分号年]/i
const NO_VALUE =
  /^(.{1,2}了|不|没|错|空|对|得|很|太|挺|比较|有点|已经|往|推迟|延|提前|重|你|留|别|把|将|按|照|[他她它]$)|删|去掉|[加补]上|(了|^.{1,2}[^\d两三四五六七八九十]点|一点|一些|一下)$/
/** "敏捷的敏" tells how a name is written. */
const SPELLS = /^(.).{1,3}的\1$|^.{1,3}(.)的\2$/
/** Fields that take whole sentences. */
export const LONG = /介绍|描述|评价|说明|理由|为什么|优势|内容|经历|总结/
const ASKS_DAY = /时间|日期|年月/
const IS_DAY = /\d|[一二三四五六七八九十]+[月号日]|今|明|后天|周|星期|随时|毕业|马上/

export type Said = Pick<Wish, 'value' | 'change' | 'part'> & {
  /** By a word that asks for it: "写", "改成". */
  isAsked?: boolean
}

/** Nothing where it only speaks of them. */
export function saidOf({ labels, rest, isAsked, isOwn, part }: Spoken): Said | undefined {
  const text = rest.replace(BETWEEN, '')
  if (part) return { value: rest, change: 'part', part }
  // "有什么证书改成没有"
  if (NONE.test(text) && !(isAsked && text.startsWith('没有'))) return { value: '', change: 'none' }
  const [, more] = (!/^的?前/.test(text) && MORE.exec(text.replace(AT, ''))) || []
  const look = lookFor(labels[0] ?? '')
  // "前面加个下划线"
  if (more && MARKS.test(more)) return undefined
  if (more !== undefined && !look) return { value: more, change: 'more' }
  const [, less] = ITEM.exec(text) ?? LESS.exec(text) ?? []
  if (less) return { value: less, change: 'less' }
  if (isAsked) return { value: rest, isAsked }
  // "名字中间没有点"
  if (AT.test(text)) return undefined
  const [granted, refused] = GRANTED.exec(text) ?? []
  // "城市都可以" leaves it open.
  if (granted) return { value: rest.includes('都') ? `都${text}` : refused ? '否' : '是' }
  // "自我评价删了重写：跑得动，写得快"
  const [, rewritten] = /^[^，。：:\s]{0,4}重新?写[^，。：:\s]{0,3}[：:\s]+(.+)$/su.exec(text) ?? []
  if (rewritten) return { value: rewritten, isAsked: true }
  // "月薪写高了"
  if (WRONG.test(text)) return undefined
  // "邮箱少了个1 是zhou11@mail.example"
  const [known] = look?.exec(text) ?? []
  if (look) return known ? { value: known } : undefined
  const value = text.replace(SAYS, '').replace(ENOUGH, '')
  const isDay = IS_DAY.test(value) || !labels.some((label) => ASKS_DAY.test(label))
  // "姓名拼音OUYANG" asks for a field that is called so at length.
  if (value === text && /^\p{Script=Han}{1,4}[a-z]|^\p{Script=Han}{2,4}\d/iu.test(value)) {
    return undefined
  }
  const isMeant =
    value !== text || IS_DATA.test(value) || (isOwn && !labels.some((label) => LONG.test(label)))
  if (
    !isMeant ||
    !isDay ||
    !value ||
    NO_VALUE.test(value) ||
    (value.startsWith('我') && !KINS.test(value)) ||
    SPELLS.test(value) ||
    asksBack(value)
  )
    return undefined
  // What is dictated stands behind a colon: "写上：可以提前实习".
  const [, dictated] = /^[^：:]{0,5}([：:].*)$/su.exec(text) ?? []
  return { value: dictated ?? value, isAsked: value !== text }
}

/** "可以出差的", "不接受调剂" */
const AGREES = new RegExp(
  `^(?:[两三几全]?[个段项]?都?)(不)?((?:可以|能够?|愿意|接受|服从|同意|会|想|有|是)*)(.{2,10}?)${END}`,
)
/** "今年7月初就能到" */
const ARRIVES =
  /^(?:是|要|最[早快])*([\d一二三四五六七八九十今明后下这本周月年日号天初中底上旬星期礼拜\s/.-]+)[就才]?(?:能|可以?)?(?:到岗|入职|上班|开始|报到|到|来)+(?:的|吧|了)?$/
/** "去掉北京", "北京不要了", "不用填微信" */
const DROPS = new RegExp(
  `^(?:(${EMPTIES}|不要)(?![填写选改])([^把将]{1,16}?)|([^把将]{1,16}?)(?:去掉|删掉|删了|不要了?|不选))${END}`,
)

export function agreedIn(text: string, nameOf: NameOf): Wish | undefined {
  const said = text.replace(LEAD, '')
  const [, not, agrees, name = ''] = AGREES.exec(said) ?? []
  if ((not || agrees) && nameOf(name)) return { label: name, value: not ? '否' : '是' }
  const [, day] = ARRIVES.exec(said) ?? []
  return day ? { label: '到岗时间', value: day.trim() } : undefined
}

/** "证书勾上普通话", "把机动车驾驶证和计算机二级勾上" */
const TICKS = new RegExp(
  `^(?:.{0,12}?勾[上选]?(?:一?个)?(.{2,20}?)|(.{2,20}?)[都也]?(?:勾上|勾选|打勾|选上))${END}`,
)

export function tickedIn(text: string): Wish[] {
  const [, first, names = first] = TICKS.exec(text.replace(LEAD, '')) ?? []
  return (names?.split(/[和与跟及]/) ?? []).map((label) => ({
    label,
    value: label,
    change: 'more',
  }))
}

/** "改成党员", "我是预备党员", "我要投的是产品助理" */
const IS = new RegExp(`^(?:我|现在|已经|想|要)*(?:[^不是]{1,3}的)?(?:${CHANGE}|是)(.{2,10}?)${END}`)

/** Said of whichever field offers it. */
export function offeredIn(text: string): Wish[] {
  const [, value] = IS.exec(text) ?? []
  return value && !/^[那这]/.test(value) ? [{ label: value, value }] : []
}

export function droppedIn(text: string, nameOf: NameOf): Wish | undefined {
  const [, by = '', first, last = first] = DROPS.exec(text.replace(LEAD, '')) ?? []
  const label = last?.replace(/.[条个句项段]$/, (end) => (/^[那这]/.test(end) ? '' : end))
  const within = withinOf(label ?? '', nameOf)
  if (within) return { label: within.labels[0]!, value: within.part, change: 'less' }
  const isMeant = label && (nameOf(label) || !/[填写选空白]/.test(by))
  return isMeant ? { label, value: '', change: 'none' } : undefined
}

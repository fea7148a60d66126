import { asksBack, lookFor } from '@/web/model/applications/answers-beside'
import {
  AT,
  CHANGE,
  KINS,
  LEAD,
  type NameOf,
  type Spoken,
  type Wish,
  withinOf,
} from './spoken-fields'

/** "那栏", "现在", "都" */
export const BETWEEN =
  /^(?:的话|一?栏(?=[写填改换选是])|[这本]次|[这那]一?[栏项里个格句条块题]|现在|其实|还?是(?=[写填选叫用])|能不能|可不可以|再(?=[帮给请])|还(?!有)|[都也就只先的]|应该|请|帮我|给我|\s)+/
const END = '(?:就行|就好|即可|[吧了啊呀啦的掉])*[。！~]*$'
export const WRONG =
  /^(?:(?!没).{0,4}错[了啦咯]?|.{0,6}太.{1,2}|换号?了|[^没]{1,2}了\D+|[写填选]?得?不对|[写填选](?:\W了|全[称名]|简称)|有误|不正确|要?[改换](?:一?下|一个|.{0,3}一?[点些])?|别[写填选].+|不[是在].+)(?:就[行好])?[了吧]?$/
const EMPTIES =
  '空着?|留空|空白|不(?:用|要|必|需要)?[填写选要]|别[填写选]|删[掉除]?|去掉|清[空除]|没有'
export const NONE = new RegExp(`^(?:${EMPTIES}|不用)${END}`)
/** "加一句" announces what comes behind it, "加个下划线" tells no words to add. */
export const MORE =
  /^(?:[再还也]+[加补添写][上充加]?|[加补添](?:[上充加]|(?=一?[个句条段项]|[：:]))|增加|多选|还有)(?!一?个?(?:[括引逗句顿]号|空格|下?划线|横[线杠]))一?[个句条段项]?[：:\s]*(.*)$/su
/** "第二句删掉", "最后那个不要了" */
const ITEM = /^的?((?:第[一二三四五六七八九\d]|最后[那这一]?)[个条句段项篇])(?:删|去掉|不要)/
const LESS = new RegExp(`^(?:去掉|删[掉除]|[不别]要?选|不要写?|取消)(.{1,16}?)${END}`)
const GRANTED = new RegExp(
  `^(?:我|是)*(不)?(?:可以|没问题|行|愿意|接受|能|同意|服从|[有会选要])+${END}`,
)
export const ENOUGH = /(?:就行|就好|就可以|即可)[了啦]?[。！~]*$/
/** Stand in sentences that want nothing, too: only after the name of a field they ask for something. */
const SAYS =
  /^(?:\D{0,5}是(?=\d)|.了(?=\d)|(?:能|可以)\D{0,3}(?=\d|[一两二三四五六七八九十]+[天个])|[要改给]?[是为填写贴选用打在叫换有]|[要改给])?[：:]?/
export const IS_DATA = /^[\s+]*[\da-z]|^[一两二三四五六七八九十]+[千万百天星个月分号年]/i
const NO_VALUE =
  /^(.{1,2}了|不|没|错|空|对|得|很|太|挺|比较|有点|已经|往|推迟|延|提前|重|你|留|别|加|把|将|按|照|[他她它]$)|删|去掉|[加补]上|(了|^.{1,2}[^\d两三四五六七八九十]点|一点|一些|一下)$/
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

/** That fields are to say nothing, or more or less than they do. */
function changeOf(text: string, { labels, isAsked }: Spoken): Said | undefined {
  // "有什么证书改成没有"
  if (NONE.test(text) && !(isAsked && text.startsWith('没有'))) return { value: '', change: 'none' }
  const [, more] = (!/^的?前/.test(text) && MORE.exec(text.replace(AT, ''))) || []
  if (more !== undefined && !lookFor(labels[0] ?? '')) return { value: more, change: 'more' }
  const [, less] = ITEM.exec(text) ?? LESS.exec(text) ?? []
  return less ? { value: less, change: 'less' } : undefined
}

/** Speaks of a value, and is none. */
const isRemark = (value: string) =>
  NO_VALUE.test(value) ||
  (value.startsWith('我') && !KINS.test(value)) ||
  SPELLS.test(value) ||
  asksBack(value)

/** What stands behind their names: "月薪8000", "生日是5月12". */
function plainlySaid(text: string, { labels, isOwn }: Spoken): Said | undefined {
  const value = text.replace(SAYS, '')
  const isAsked = value !== text
  // "姓名拼音OUYANG" asks for a field that is called so at length.
  const isName = !isAsked && /^\p{Script=Han}{1,4}[a-z]|^\p{Script=Han}{2,4}\d/iu.test(value)
  const isText = labels.some((label) => LONG.test(label))
  const isMeant = isAsked || IS_DATA.test(value) || (isOwn && !isText)
  const isDay = IS_DAY.test(value) || !labels.some((label) => ASKS_DAY.test(label))
  if (!value || isName || !isMeant || !isDay || isRemark(value)) return undefined
  // What is dictated stands behind a colon: "写上：可以提前实习".
  const [, dictated = value] = /^[^：:]{0,5}([：:].*)$/su.exec(text) ?? []
  return { value: dictated, isAsked }
}

/** Nothing where it only speaks of them. */
export function saidOf(spoken: Spoken): Said | undefined {
  const { labels, rest, isAsked, part } = spoken
  if (part) return { value: rest, change: 'part', part }
  const text = rest.replace(BETWEEN, '')
  const change = changeOf(text, spoken)
  if (change) return change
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
  const look = lookFor(labels[0] ?? '')
  const [known] = look?.exec(text) ?? []
  if (look) return known ? { value: known } : undefined
  return plainlySaid(text, spoken)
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

import { captionOf } from '@/platform/server/profiles/form-captions'
import { placesFor } from '@/platform/server/profiles/form-places'
import { KIN } from '@/web/model/applications/answers-beside'
import { contactApart, isFact, plainValue, wrongIn } from './plain-values'
import { removalsIn } from './removals'
import {
  agreedIn,
  BETWEEN,
  droppedIn,
  ENOUGH,
  IS_DATA,
  MORE,
  NONE,
  offeredIn,
  type Said,
  saidOf,
  tickedIn,
  WRONG,
} from './said-of-fields'
import {
  AT,
  CHANGE,
  LEAD,
  namedIn,
  type NameOf,
  type Spoken,
  spokenIn,
  type Wish,
} from './spoken-fields'

/** Some write a space in place of a comma. */
const NEXT = new RegExp(
  `([。；;！!\\n、]|[，,](?!(?<=\\d.)\\d{3}(?!\\d))|(?<=\\p{Script=Han}[^，。；！\\n]{0,30})(?<![是为填写成个上句条用叫：:\\s]) +(?=\\p{Script=Han}{2}|[写填改换选])|(?<=错了?|不对|有误|换号了) +)|(?<=？)(?=.)|(?=(?:然后|还有|另外|并且|以及|同时|[把将])[^，。；！\\n]{1,20}?(?:${CHANGE}))`,
  'u',
)
const MARK = /^(?:[，,。；;！!\n、]| +)$/

interface Part {
  /** What parts it from what was said before. */
  mark: string
  text: string
}

function partsOf(said: string): Part[] {
  const parts = [{ mark: '', text: '' }]
  for (const piece of said.split(NEXT).filter(Boolean)) {
    const last = parts.at(-1)!
    if (MARK.test(piece) && last.text === '') last.mark += piece
    else if (MARK.test(piece)) parts.push({ mark: piece, text: '' })
    else if (last.text === '') last.text = piece
    else parts.push({ mark: '', text: piece })
  }
  return parts
}

/** Other words than a value: what comes behind one to end the message, or to give a reason. */
const ASIDE = /^\s*(谢|多谢|麻烦|辛苦|拜托|好了|就这|确认|没问题|因为|不是|不要|别)/
/** Asks for something that is no single value of a field. */
const REQUEST =
  /^(?:请|麻烦|帮我|再)*(?:把|将|删|去掉|清空|清除|加上|加一|添加|增加|新增|补上|调整|重写|润色|不要填|别填)|(?:删掉|删除|删了|去掉|不要了|填上|写上|加上)[吧啊]?$/
/** What an application's agent does anyway, or others of its steps understand. */
const USUAL =
  /继续|完成|^我?已?经?确认|网页|页面|刷新|重新填|档案|验证|打开|提交|投递|检查|登录|上传|简历|附件|[件寸]照|照片|成绩单|证书|作品/
const GOES_ON = /继续|重新填|重填|重试|验证码/
/** "城市改成上海，杭州也行" */
const ALSO = /^(.{1,10}?)也(?:行|可以|好|接受)的?[吧啊]?$/
/** Without a word of what is wanted: "其他不变", "不用改". */
const IDLE = /^(?:其他|其它|别的|其余|剩下)|(?:不变|不用改|没错|对的?|没问题)[了吧]?$/
/** Closes a message, whatever it was about: "其他的不用改", "谢谢", "打错了". */
const CLOSES = /^(?:谢|多谢|麻烦|辛苦|拜托|好了|就这|请?继续|提交|确认|[写填选弄打]错了?$)/
const LONGEST_END = 10
const isEnd = ({ text }: Part) =>
  text.length <= LONGEST_END && (CLOSES.test(text) || IDLE.test(text))

const saysNothing = (text: string) =>
  USUAL.test(text) || (!REQUEST.test(text) && (IDLE.test(text) || ASIDE.test(text)))

/** "名字没问题" leaves it as it is, "出差没问题" says yes. */
const isTold = (label: string) =>
  isFact(label) && !placesFor(captionOf(label)).some((place) => /accept|adjustable/.test(place))
/** Yes, a number, an address and what stands in quotes are whole by themselves. */
const CLOSED = /^\s*(?:[是否有无男女]$|\uE000|\+?\d[\d\s.,:/-]*\D{0,2}$|\w+[@:.])/

interface Found extends Wish {
  /** Only the name of another field ends it. */
  isDictated: boolean
}

const IS_KIN = new RegExp(`^${KIN}$`)
const IS_PHONE = /^1\d{10}$/

/** What a part adds to the wish before it. */
function moreOf({ mark, text }: Part, last?: Found): string | undefined {
  if (!last || last.label === last.value || (last.change && !last.isDictated)) return undefined
  const [, other] = (!last.isDictated && ALSO.exec(text)) || []
  if (other) return `、${other}`
  const isOver = ASIDE.test(text) || CLOSED.test(last.value) || ENOUGH.test(last.value)
  const isNext = mark === '、' || (mark.trim() === '' && !isOver)
  // "紧急联系人换成我妈，王芳，13600000000"
  const isContact =
    last.label.endsWith('联系人') && (IS_KIN.test(last.value) || IS_PHONE.test(text))
  return last.isDictated || isNext || isContact ? mark + text : undefined
}

const WANTS = new RegExp(`${NONE.source}|^[改换选填写](?!了)`)

/** In a text that is dictated only this is none of its sentences: "期望月薪改成2万", "微信空着", "地点还是上海吧". */
function isSentence(text: string, spoken: Spoken | undefined, nameOf: NameOf): boolean {
  const { rest = '', labels = [], isAsked, isOwn } = spoken ?? {}
  // An address ends where the next field is named.
  const isNext = isOwn && IS_DATA.test(rest)
  const isOther = isAsked || isNext || WANTS.test(rest.replace(BETWEEN, ''))
  return !/吧[。！~]*$/.test(text) && !(isOther && labels.some(nameOf))
}

/** What a part wants. `named`: fields that the part before it has named, and said nothing of. */
function wishesOf(
  { mark, text }: Part,
  named: string[],
  nameOf: NameOf,
  last?: Found,
): (Wish & Said)[] {
  const spoken = spokenIn(text, nameOf)
  const isText = last?.isDictated && isSentence(text, spoken, nameOf)
  if (isText || removalsIn(text).length > 0) return []
  // "试讲题目换成勾股定理" ticks nothing.
  if (text.includes('勾') && !spoken?.isAsked) return tickedIn(text)
  const agreed = agreedIn(text, nameOf)
  if (agreed) return [agreed]
  const own = spoken?.labels ?? []
  const said = saidOf({ isOwn: true, rest: text.replace(LEAD, ''), ...spoken, labels: own })
  const before = own.length === 0 || mark === '、' ? named : []
  // "兴趣去掉摄影，加上运动", "爱好不要羽毛球了，改成游泳"
  const isOn = own.length === 0 && (said?.change === 'more' || said?.isAsked) && last?.change
  if (isOn) return [{ label: last.label, value: said.value, change: 'more' }]
  const labels = [...before, ...own]
  // "作品那段里 三个人改成两个人"
  const [text0 = '', ...rest] = own
  if (named.length === 1 && said?.isAsked && text0 && rest.length === 0 && !nameOf(text0)) {
    return [{ label: named[0]!, part: text0, value: said.value, change: 'part' }]
  }
  // "微信和手机号一样"
  if (said && labels.length === 2 && /^(?:一样|相同)/.test(said.value)) {
    return [{ label: labels[0]!, value: `和${labels[1]}一样` }]
  }
  if (said?.value === '是' && text.endsWith('没问题') && labels.some(isTold)) return []
  if (said && labels.length > 0) return labels.map((label) => ({ label, ...said }))
  const dropped = droppedIn(text, nameOf)
  return dropped ? [dropped] : [...tickedIn(text), ...offeredIn(text)]
}

const ASKED = new RegExp(`^(?:就|直接)?(?:[写填选用]|${CHANGE})`)

/** Fields that are only called wrong, or named: "手机号写错了，应该是 139…", "英语、办公软件都打4星". */
function onlyNamed(text: string, nameOf: NameOf, next = ''): string[] {
  const { labels = [], rest = '' } = namedIn(text, nameOf) ?? {}
  const said = rest.replace(AT, '')
  // "毕业学校后面那个专业"
  const inner = AT.test(rest) && said !== '' ? namedIn(said, nameOf) : undefined
  if (inner) return inner.labels
  // "自我介绍太短了，换成…"
  const isAsked = ASKED.test(next) || IS_DATA.test(next) || MORE.test(next)
  return said === '' || WRONG.test(said) || isAsked ? labels : []
}

/** What is dictated for it goes on behind its first comma. */
const takesText = ({ label, value, change }: Wish, isAsked = false): boolean =>
  change === 'more'
    ? !isFact(label)
    : !change &&
      (/^\s*[：:]/.test(value) ||
        (isAsked && !isFact(label) && !CLOSED.test(value) && !ENOUGH.test(value)))

/** "紧急联系人改成张梅，电话…" gives no number of the applicant's own. */
function ownedBy(last: Found | undefined, { label }: Wish, nameOf: NameOf): string {
  const theirs = `${last?.label}${label}`
  return last?.label.endsWith('人') && nameOf(theirs) === 'own' ? theirs : label
}

/** What somebody wants fields to say, part by part, and what takes more than rules, in their words. */
export function readWishes(said: string, nameOf: NameOf): { wishes: Wish[]; others: string[] } {
  const found: Found[] = []
  const others: string[] = []
  let named: { labels: string[]; text: string } = { labels: [], text: '' }
  const parts = partsOf(said)
  const end = parts.findLastIndex((part) => !isEnd(part))
  for (const [at, part] of parts.slice(0, Math.max(1, end + 1)).entries()) {
    const last = found.at(-1)
    const wishes = wishesOf(part, named.labels, nameOf, last)
    const more = wishes.length > 0 ? undefined : moreOf(part, last)
    if (more) {
      last!.value += more
      continue
    }
    const isLeft = named.labels.some((label) => !wishes.some((one) => one.label === label))
    if (isLeft && !IDLE.test(named.text)) {
      others.push(named.text)
    }
    const labels = wishes.length > 0 ? [] : onlyNamed(part.text, nameOf, parts[at + 1]?.text)
    named = { labels, text: part.text }
    const isUnheard = wishes.length === 0 && labels.length === 0 && !saysNothing(part.text)
    if (isUnheard) others.push(part.text.replace(/^(然后|再)+/, ''))
    const owned = last?.isDictated ? '' : (last?.label ?? '')
    const [near = last?.near] = /^.{2,16}?(?=的.{2,}$)/.exec(owned) ?? []
    for (const { isAsked, ...one } of wishes) {
      found.push({
        ...one,
        label: ownedBy(last, one, nameOf),
        ...(near && !one.label.includes('的') && { near }),
        isDictated: one.label !== one.value && takesText(one, isAsked),
      })
    }
  }
  if (named.labels.length > 0) others.push(named.text)
  // "页面刷新了，内容都没了，重新填一遍" only tells why.
  const isOnlyTold = found.length === 0 && parts.some(({ text }) => GOES_ON.test(text))
  const wishes = found.flatMap(({ isDictated, ...wish }) => {
    const wrong = wrongIn(wish.value)
    const value = plainValue(wish, isDictated)
    return contactApart({ ...wish, value, ...(wrong && { wrong }) }, nameOf)
  })
  return { wishes, others: isOnlyTold ? others.filter((one) => REQUEST.test(one)) : others }
}

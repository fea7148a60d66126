import { captionOf } from '@/platform/server/profiles/form-captions'
import { placesFor } from '@/platform/server/profiles/form-places'
import { HELPED } from '@/platform/server/task-reviews/questions'

/** What somebody wants a field to say. */
export interface Wish {
  /** The field, in their words. */
  label: string
  value: string
}

const CHANGE =
  '改成|改为|改到|改作|换成|换为|更新为|更正为|调整为|调整到|应该是|应当是|应该填|应该写|应为|写成|写为|填成|填为|设为|设成|选成'
/** Also stand in sentences that want nothing: only after the name of a field they ask for something. */
const SAYS = '是|为|填|写|贴|选|用|要|改'
const ONLY = '(?:就|只|还|也|都|先)?'
/** "性别女" */
const BARE = '(?<=^(?:性别|民族|政治面貌|婚姻状况|籍贯))'
/** "3月1号到岗" */
const ARRIVES = /^(.*\d.*?)(?:能|可以?|就能)?(?:到岗|入职)$/u
const WRONG = '(?:[写填选弄]?错了?|[写填选]?得?不对|有误|不正确)'

const NEXT = new RegExp(
  `([，,。；;！!\\n、](?!\\d{3}(?!\\d)))|(?=(?:然后|还有|另外|并且|以及|同时|[把将])[^，。；！\\n]{1,20}?(?:${CHANGE}))`,
  'u',
)
const MARK = /[，,。；;！!\n、]/
const CHANGED = new RegExp(`^(.{0,30}?)(?:请|要|帮我|给我|都|应该)*(?:${CHANGE})(.*)$`, 'su')
const SAID = new RegExp(
  `^(.{2,12}?)${ONLY}(?:${SAYS}|[：:]|(?=[\\s+]*[\\dA-Za-z])|${BARE})(.+)$`,
  'su',
)
/** "出差可以的" */
const GRANTED = /^(.{2,12}?)(?:我|都|也|是)*(不)?(?:可以|没问题|行|愿意|接受)的?[吧啊呀]?$/u
/** "不接受调剂" */
const AGREED = /^(不)?(?:接受|服从|愿意|同意)(.{2,10}?)[吧啊呀]?$/u
/** Whatever the field is called. */
const WRITTEN = /^(.{2,12}?)[填写]\s*([\w+][^]*)$/u
const FAULT = new RegExp(`^(.{1,30}?)${WRONG}$`, 'u')
/** "生日错了，2003年的" */
const HAS_DATA = /\d|^[\w+@.-]+$/
const NO_VALUE = /^(不|没|错|什么|怎么|哪|多少|空|对|得)|([？?吗呢]|一点|一些)$/
const LEAD =
  /^(?:请|麻烦|帮我|帮忙|你|把|将|我的|我|那个|这个|申请表里?的?|表里?的?|然后|还有|另外|并且|以及|同时|再|也|和|\s)+/
const TAIL = /(?:这?一[栏项]|那[栏项里个]|从.*|由.*|现在|\s)+$/
/** Other words than a value: what comes behind one to end the message, or to give a reason. */
const ASIDE =
  /^\s*(其他|其它|别的|其余|剩下|谢|多谢|麻烦|辛苦|拜托|然后|再|继续|可以|好了|不用|不要|别|请|帮|就这|直接|提交|投递|确认|没问题|因为|我)/
const THANKS = /[，,。！!\s]*(谢谢你?|多谢|谢了|麻烦了|辛苦了)[。！!~～\s]*$/
const ENDING = /(吧|(?<=[\d年月日号])的|就行|就好|即可|(?<![。！!，,；;、\s])[。！!，,；;、\s]+)+$/u
/** Fields that take whole sentences. */
const LONG = /介绍|描述|评价|说明|理由|优势|内容|经历|总结/
/** An address, a link or a number: what comes behind its comma is something else. */
const ENTIRE = /^\s*(?:[\w.+-]+@[\w.-]+|https?:\/\/[\w./?=&%#~:@$*+-]+|\+?\d[\d\s-]{5,})\s*$/
const QUOTED = /[「“"『]([^」”"』]+)[」”"』]/g

const labelIn = (text: string) => text.replace(LEAD, '').replace(TAIL, '').replace(/的$/, '')

/** Whether something is called so, on forms in general or on the one that is meant. */
type IsName = (label: string) => boolean

/** "爸爸的单位" is what a table of relatives asks of 父亲. */
export const withKin = (label: string): string =>
  label.replace(/^(爸爸?|父亲)的?/, '父亲').replace(/^(妈妈?|母亲)的?/, '母亲')

const namedOn =
  (names: readonly string[]): IsName =>
  (label) =>
    placesFor(label).length > 0 ||
    placesFor(`期望${label}`).length > 0 ||
    (label.length > 1 && names.some((name) => name.includes(withKin(label))))

interface Found extends Wish {
  /** Dictated: only the name of another field ends it. */
  isWhole: boolean
  isOver: boolean
}

/** What one says at a time, with the mark that parts it from what was said before. */
function piecesOf(text: string): { mark: string; text: string }[] {
  const pieces = [{ mark: '', text: '' }]
  for (const part of text.split(NEXT).filter(Boolean)) {
    const last = pieces.at(-1)!
    const isMark = part.length === 1 && MARK.test(part)
    if (isMark && last.text === '') last.mark += part
    else if (isMark) pieces.push({ mark: part, text: '' })
    else if (last.text === '') last.text = part
    else pieces.push({ mark: '', text: part })
  }
  return pieces
}

const isEntire = ({ value, isWhole }: Found) => !isWhole && ENTIRE.test(value)

/** A yes or no to what is named with it. */
function grantIn(said: string, isName: IsName): Wish | undefined {
  const [, granted = '', refused] = GRANTED.exec(said) ?? []
  if (isName(granted)) return { label: granted, value: refused ? '否' : '是' }
  const [, not, agreed = ''] = AGREED.exec(said) ?? []
  return isName(agreed) ? { label: agreed, value: not ? '否' : '是' } : undefined
}

/** Whether a piece begins a wish. Before "应该是…" its field may have been named as wrong. */
function startIn(text: string, wrong: string, isName: IsName, last?: Found): Wish | undefined {
  const [, before = '', changed] = CHANGED.exec(text) ?? []
  const label = labelIn(before) || wrong
  if (changed !== undefined && label && (!last?.isWhole || isName(label))) {
    return { label, value: changed }
  }
  const said = text.replace(LEAD, '')
  const [, name = '', told = ''] = SAID.exec(said) ?? []
  // "地点还是上海吧" is no sentence of a text that was dictated before it.
  const isOpen = !last?.isWhole || /吧[。！~]*$/.test(said)
  const isTold = isOpen && isName(name) && !NO_VALUE.test(told.trim())
  if (isTold) return { label: name, value: told }
  const [, day] = (!last?.isWhole && ARRIVES.exec(said)) || []
  if (day) return { label: '到岗时间', value: day }
  const granted = last?.isWhole ? undefined : grantIn(said, isName)
  if (granted) return granted
  const [, other = '', written = ''] = (last && isEntire(last) && WRITTEN.exec(said)) || []
  return written ? { label: labelIn(other), value: written } : undefined
}

/** A value as it is meant for the field: without what only ends the sentence. */
function valueOf({ value, isWhole }: Found): string {
  const text = value.replace(/^[\s：:，,]+/, '').replace(THANKS, '')
  const isSentence = isWhole && /[，。；！\n]./u.test(text)
  return isSentence ? text.trim() : text.replace(ENDING, '')
}

/** Asks for something that is no single value of a field. */
const REQUEST =
  /^(?:请|麻烦|帮我|再)*(?:把|将|删|去掉|清空|清除|加上|加一|添加|增加|新增|补上|调整|重写|润色|不要填|别填)|(?:删掉|删除|删了|去掉|不要了)[吧啊]?$/
/** What an application's agent does anyway, or others of its steps understand. */
const USUAL = /继续|网页|验证码|提交|投递|检查|登录|上传|简历|附件|照片|成绩单|证书|作品/
/** "城市改成上海，杭州也行" */
const ALSO = /^(.{1,10}?)也(?:行|可以|好|接受)的?[吧啊]?$/
/** Without a word of what is wanted: "不对", "其他不变", "好的". */
const IDLE =
  /^.{0,3}$|^(?:其他|其它|别的|其余|剩下)|(?:不变|不用改|没错|对的|没问题|就行|就好)[了吧]?$/

interface Heard {
  wishes: Wish[]
  /** What takes more than rules, in the user's words. */
  others: string[]
}

/** What a piece adds to the wish before it. */
function moreOf(mark: string, text: string, last?: Found): string | undefined {
  if (!last || last.isOver) return undefined
  const [, other] = (!last.isWhole && ALSO.exec(text)) || []
  if (other) return `、${other}`
  return last.isWhole || mark === '、' ? mark + text : undefined
}

const saysNothing = (text: string) =>
  USUAL.test(text) || (!REQUEST.test(text) && (IDLE.test(text) || ASIDE.test(text)))

/** "期望月薪改成20000，城市换成上海", "手机号写错了，应该是 139…", "自我介绍改成：…，…。" */
function readPieces(said: string, isName: IsName): Heard {
  const found: Found[] = []
  const others: string[] = []
  let wrong = ''
  for (const { mark, text } of piecesOf(said)) {
    const last = found.at(-1)
    const told = wrong && HAS_DATA.test(text) ? { label: wrong, value: text } : undefined
    const start = startIn(text, wrong, isName, last) ?? told
    const more = moreOf(mark, text, last)
    wrong = labelIn(FAULT.exec(text)?.[1] ?? '')
    if (start) {
      const isWhole = LONG.test(start.label) || /^\s*[：:]/.test(start.value)
      found.push({ ...start, isWhole, isOver: false })
    } else if (more) last!.value += more
    else {
      if (last) last.isOver = true
      if (!wrong && !saysNothing(text)) others.push(text.replace(/^(然后|再)+/, ''))
    }
  }
  const wishes = found.map((one) => ({ label: one.label, value: valueOf(one) }))
  // Whoever wants nothing otherwise only talks.
  const isMeant = (text: string) => wishes.length > 0 || REQUEST.test(text)
  return { wishes, others: others.filter(isMeant) }
}

const OPEN = '\uE000'

/** What stands in quotes is one piece, whatever it holds. */
function quotedWishesIn(said: string, isName: IsName): Wish[] {
  const quotes: string[] = []
  const text = said.replaceAll(
    QUOTED,
    (_, quoted: string) => `${OPEN}${quotes.push(quoted) - 1}${OPEN}`,
  )
  const whole = (piece: string) =>
    piece.replaceAll(/\uE000(\d+)\uE000/g, (_, place: string) => quotes[Number(place)] ?? '')
  return readPieces(text, isName).wishes.map(({ label, value }) => {
    const [, quoted] = /^\uE000(\d+)\uE000/.exec(value) ?? []
    return {
      label: captionOf(whole(label)),
      value: quoted ? quotes[Number(quoted)]! : whole(value),
    }
  })
}

/** An answer on a card, whole, up to the next question. */
const ANSWERED =
  /「([^」\n]+)」(?:应该怎么填|是否同意)？\n([^]*?)(?=\n\n「[^」\n]+」(?:应该怎么填|是否同意)？\n|$)/g
const isAnswer = (text: string) => text.search(ANSWERED) >= 0

/** A field to a line; further lines of one answer stand further in. */
const helpedIn = (text: string): Wish[] =>
  text
    .slice(text.indexOf(HELPED) + HELPED.length)
    .split(/\n(?! {2})/)
    .flatMap((line) => {
      const [, label = '', value] = /^(.+?)：([^]*)$/.exec(line) ?? []
      return value ? [{ label: captionOf(label), value: value.replaceAll('\n  ', '\n') }] : []
    })

/** `names`: what the form calls its fields, which may have names of its own. */
export function wishesIn(text: string, names: readonly string[] = []): Wish[] {
  if (text.includes(HELPED)) return helpedIn(text)
  const answers = [...text.matchAll(ANSWERED)].map(([, label = '', value = '']) => {
    return { label: captionOf(label), value: value === '已跳过' ? '' : value }
  })
  return answers.length > 0 ? answers : quotedWishesIn(text, namedOn(names))
}

/** What else is asked for, which takes more than rules. */
export const requestsIn = (text: string, names: readonly string[] = []): string[] =>
  isAnswer(text) || text.includes(HELPED) ? [] : readPieces(text, namedOn(names)).others

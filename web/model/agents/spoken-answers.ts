import {
  asksBack,
  dictatedIn,
  KIN,
  lookFor,
  looks,
  putsOff,
  skipsIt,
  withKin,
} from '@/web/model/applications/answers-beside'
import { choiceFor, isDenial, isYesOrNo, sharedRun } from '@/web/model/applications/spoken-choice'
import { profileSectionCatalogue } from '@/web/model/profile-form'
import { type AskUserQuestion, isConsent, type QuestionAnswer, questionSubject } from './question'
import { type Piece, readingsOf, withoutThanks } from './spoken-pieces'

/** Of nothing but these is made what only tells that somebody is done, or that it is to go on. */
const GOES_ON =
  /[我你都请再就在上里后并且好了完成过吧啊呢哦嗯的行\s\p{P}]|已经?|现在|当前|网[页站]|页面|继续|填写?|改|选择?|上?传|登录|提交|投递|报名|验证|检查|核对|刷新|处理|搞定|确认|没问题|可以|一下|ok/giu
/** Wants something else, or time to think. */
const IS_OTHER =
  /^(?:请|帮|麻烦|等[一下会]|不知道|不清楚|不记得|忘了|我?[再先]?想想|.{0,6}这[个题项栏]$)|不投了|[，,。；;\s]请?继续[填写吧。！]*$|帮我[^，。]{1,6}$/
const isNoAnswer = (text: string) => asksBack(text) || putsOff(text) || IS_OTHER.test(text)
/** "邮箱改成…" */
const CHANGES = /^.{0,20}(?:改[成为到]|换[成为])/
/** "手机号写错了，应该是…" */
const CORRECTS =
  /^[^，,。；;\n从]{0,20}?(?:[改换]一下|[写填打选弄说]错|(?:[错换变]了?|.不对)(?:[，,。\s是应]|$))/
/** Longer texts tell of anything. */
const LONGEST_REMARK = 60
const isAboutOther = (text: string) =>
  CHANGES.test(text) || (text.length <= LONGEST_REMARK && CORRECTS.test(text))

/** Whether what somebody writes while one field waits is what that is to say: then all of it is. */
export const isWholeAnswer = (text: string): boolean =>
  text.replaceAll(GOES_ON, '') !== '' && !isNoAnswer(text) && !isAboutOther(text)

/** What only leads up to the name of a field, or from it to what it is to say. */
const LEAD = /^(?:(?:我的?|是|还有|然后|另外|不对|哦|嗯|那个)[，,\s]*)+(?=\S)/
const SAYS =
  /^(?:.{0,2}错了?)?[\s，,]*(?:的话|应该是|就(?=[是写填叫选])|[也还]?在|也|是|为|叫|[填选]|写(?=..)|[改换]成|改为)*\s*[：:]?\s*/
/** People leave it out: 户籍 for 户籍所在地. */
const KIND = /(?:所在地|情况|名称|号码?)$/
/** The rest of the card. */
const IS_REST = /^(?:其[他它余]|别的|剩下)的?/

const DAY =
  /周[一二三四五六日天](?!天)|[明后]天|随时|\d{2,4}[-/.年]\d{1,2}|\d月|^(?:19|20)\d{6}$|[零〇一二三四五六七八九]{2,4}年/
const ASKS_DAY = /日期|时间|年月|生日|哪天|几号|什么时候|(?:开始|结束)$/
const IS_NAME = /姓名|城市|籍贯|民族|关系|联系人$/
const HAS_PARTS = /[，,。；;\n]/

/** By what a word is, it answers only such questions. */
const signs: readonly [asks: RegExp, value: RegExp][] = [
  ...looks,
  [/关系$/, new RegExp(`^${KIN}$`)],
  [/民族/, /^(?!民族)\p{Script=Han}{1,5}族的?$/u],
  [/籍贯|家乡/, /^\p{Script=Han}{2,9}人$/u],
  [/薪|工资|待遇/, /^(?:工资|[日月时年]?薪[资酬水]?|待遇)[\d面按]/],
  [/[住地]址/, /^(?:我|家|现在|目前)*住(?!址)/],
  [/外语|英语/, /^(?:英语)?[四六]级/],
  [/爱好|特长|兴趣/, /^(?:平时|业余)?(?:喜欢|爱(?!好))./],
  [/为什么|原因|理由/, /^(?:因为|想|喜欢|觉得|希望).{4,}/],
  [/家庭.*成员/, new RegExp(`^(?:我?家里?就?)?${KIN}\\p{Script=Han}{2}`, 'u')],
]

/** "7.1-8.31", "7月10号开始到8月30" */
const FROM_TO =
  /^(.*?)(\d{1,2})[月./](\d{0,2}[日号初中底]?)\s*(?:开始|起)?\s*[-~～—–至到]+\s*(\d{1,2})[月./](\d{0,2}.*)$/su
/** "我爸叫刘卫东在国网当班长" */
const AT_WORK =
  /^(我?(?:爸爸?|妈妈?|父亲|母亲)(?:叫|是)?\p{Script=Han}{2,3}?)([在做当开没退务种卖是].+)$/su

const LONGEST_LEAD = 4
/** From here on an answer is no single word, and further still a sentence. */
const LONG = 8
const SENTENCE = 12

/** Letters with which a text begins, and a name has in their order: 薪资 of 期望薪资, 邮编 of 邮政编码. */
function namedAtStart(text: string, name: string): number {
  let [end, from] = [0, 0]
  while (end < text.length) {
    const at = name.indexOf(text[end]!, from)
    if (at < 0) break
    from = at + 1
    end += 1
  }
  return end > 1 ? end : 0
}

const most = (all: readonly number[]): number[] => {
  const best = Math.max(...all)
  return best > 0 ? all.flatMap((one, at) => (one === best ? [at] : [])) : []
}

/** What can be said to the questions of a card. */
function createCard(questions: readonly AskUserQuestion[]) {
  const names = questions.map((one) =>
    questionSubject(one)
      .replaceAll(/[（(].*?[）)]/g, '')
      .toLowerCase(),
  )
  const labels = questions.map(({ options = [] }) => options.map(({ label }) => label))
  const all = [...names.keys()]
  const isPromise = (at: number) =>
    isConsent(questions[at]!) || questions[at]!.question.endsWith('是否同意？')
  const choiceAt = (at: number, text: string) =>
    choiceFor(labels[at]!, text.replace(LEAD, ''), names[at])
  function chosen(at: number, text: string): string | undefined {
    if (labels[at]!.includes(text)) return text
    // Among other answers "好的" may mean another question.
    return HAS_PARTS.test(text) || isPromise(at) ? undefined : choiceAt(at, text)
  }
  const isList = (at: number) => labels[at]!.length > 0

  /** Nothing where it can be no answer to the question. */
  function valueFor(at: number, text: string): string | undefined {
    if (skipsIt(text)) return text
    if (!text || isNoAnswer(text)) return undefined
    if (isList(at)) return chosen(at, text)
    const look = lookFor(names[at]!)
    if (look) return look.exec(text)?.[0] ?? (/^[没无]/.test(text) ? text : undefined)
    const isOther = IS_NAME.test(names[at]!) ? /\d/.test(text) : /^[是否对能会行]$/.test(text)
    return isOther ? undefined : text
  }

  const hasSign = (at: number, text: string) =>
    signs.some(([asks, value]) => asks.test(names[at]!) && value.test(text))

  /** With the questions that a piece names, and what it says to them. */
  function named(piece: Piece): Piece {
    const led = withKin(piece.text.replace(LEAD, ''))
    // "裸眼视力4.9"
    const inner = names.map((name) => led.indexOf(name)).filter((at) => at > 0 && at < LONGEST_LEAD)
    const text = inner.length > 0 ? led.slice(Math.min(...inner)) : led
    const byLook = all.filter((at) => hasSign(at, piece.text.replace(LEAD, '')))
    const isCalled = names.some((name) => name && text.startsWith(name))
    if (byLook.length === 1 && !isCalled && !/[\s，,。；;]/.test(text)) {
      return { ...piece, at: byLook, text: piece.text.replace(/^我是/, ''), isByLook: true }
    }
    const heads = names.map((name) => namedAtStart(text.toLowerCase(), name))
    const at = most(heads)
    const [first] = at
    if (first !== undefined && !at.every((one) => isList(one) && chosen(one, text))) {
      const [head, rest] = [text.slice(0, heads[first]), text.slice(heads[first])]
      // "自我要求高" is said by somebody who was asked for 自我评价.
      const own = names[first]!.replace(KIND, '')
      const isName =
        own.endsWith(head.at(-1)!.toLowerCase()) ||
        head.startsWith(own) ||
        /^(?:$|[没无\w@])/.test(rest) ||
        IS_NAME.test(names[first]!) ||
        // "喜欢原研哉" to 最喜欢的设计师
        names[first]!.includes(`${head}的`) ||
        at.some(isList) ||
        SAYS.exec(rest)?.[0] !== ''
      const value = isName || at.length > 1 ? rest.replace(SAYS, '') : text
      return { ...piece, at, text: value, isDictated: /^\s*[：:]/.test(rest) }
    }
    // "没有内推码"
    const [denial = '', denied = ''] = /^(?:没有?|无)(?=(.+))/.exec(text) ?? []
    const without = all.filter(
      (one) => denied && names[one]!.endsWith(denied) && !names[one]!.startsWith('是否'),
    )
    return without.length === 1 ? { ...piece, at: without, text: denial } : piece
  }

  const asksDay = (at: number) => ASKS_DAY.test(names[at]!)

  /** "籍贯和户口都是江苏南通" */
  function apart(piece: Piece): Piece[] {
    const [, before = '', month, day = '', last = '', rest = ''] = FROM_TO.exec(piece.text) ?? []
    if (month && all.filter(asksDay).length > 1) {
      return [`${before}${month}月${day}`, `${last}月${rest}`].map((text) => ({ ...piece, text }))
    }
    const [, who = '', work = ''] = AT_WORK.exec(piece.text) ?? []
    if (who && all.some((at) => /^[父母]亲.*(?:单位|工作|职)/.test(names[at]!))) {
      return [who, work].map((text) => ({ ...piece, text }))
    }
    const [, first = '', second = '', value = ''] =
      /^(.{2,8})[和跟与](.{2,8}?)(?:都是?|一样是?|[是：:])(.+)$/su.exec(piece.text) ?? []
    const isName = (text: string) => names.some((name) => namedAtStart(text, name) === text.length)
    return value && isName(first) && isName(second)
      ? [first, second].map((name) => ({ ...piece, text: `${name}：${value}` }))
      : [piece]
  }

  return {
    all,
    /** "身高163体重51" */
    spaced: (said: string) =>
      names.reduce((text, name) => {
        const at = name ? text.indexOf(name) : -1
        return /\w/.test(text[at - 1] ?? '') ? `${text.slice(0, at)} ${text.slice(at)}` : text
      }, said),
    valueFor,
    isList,
    asksDay,
    isName: (at: number) => isList(at) || IS_NAME.test(names[at]!),
    hasLook: (at: number) => lookFor(names[at]!) !== undefined,
    /** The pieces with what they name; a text that is dictated goes on up to the next name. */
    read(pieces: readonly Piece[]): Piece[] {
      const isInOrder =
        pieces.length === all.length && pieces.every(({ place }) => place !== undefined)
      if (isInOrder) return pieces.map((piece) => ({ ...piece, at: [piece.place!] }))
      const parts: Piece[] = []
      for (const piece of pieces.flatMap(apart).map(named)) {
        const last = parts.at(-1)
        // "城市：武汉", and on the next line what the form calls otherwise.
        const isOther =
          /^\p{Script=Han}{2,6}[：:]/u.test(piece.text) &&
          last?.at.some((at) => IS_NAME.test(names[at]!))
        // "我爸郭大勇和我妈向红梅，都在恩施种茶"
        const goesOn = last?.isByLook && /^都[^可行要]/.test(piece.text)
        const isMore =
          last &&
          piece.at.length === 0 &&
          !isOther &&
          (last.isDictated || last.text === '' || goesOn)
        if (!isMore) parts.push(piece)
        else {
          last.text += last.text ? piece.mark + piece.text : piece.text
          last.said += piece.mark + piece.said
        }
      }
      return parts
    },
    /** The questions that offer what is said. */
    offering({ text }: Piece): number[] {
      // "能做半年" says nothing of 自带电脑.
      const isSpoken = (at: number) =>
        labels[at]!.length > 2 ||
        !labels[at]!.some(isDenial) ||
        sharedRun(text, names[at]!.replace(/^(?:是否|能否)/, '')) > 0
      const found = isYesOrNo(text)
        ? []
        : all.filter((at) => isList(at) && isSpoken(at) && chosen(at, text))
      const shared = found.map(
        (at) => sharedRun(text, names[at]! + chosen(at, text)) + Number(labels[at]!.includes(text)),
      )
      return found.length < 2 ? found : most(shared).map((one) => found[one]!)
    },
    /** Of some questions those that a short piece speaks of. */
    about: ({ text }: Piece, places: readonly number[]) =>
      places.filter((at) => {
        const shared = sharedRun(text, names[at]!)
        return hasSign(at, text) || (shared > 1 && shared * 3 >= text.length)
      }),
    /** All of it answers the only question, whatever it says. */
    soleAnswer(text: string): string | undefined {
      const choice = labels[0]!.includes(text) ? text : choiceAt(0, text)
      if (choice || !isWholeAnswer(text)) return asksBack(text) ? undefined : choice
      const own = named({ text, said: text, mark: '', at: [] })
      const value = own.at.length > 0 ? own.text : text
      return isList(0) ? value : valueFor(0, value)
    },
    answerOf(at: number, value: string): QuestionAnswer {
      const { id } = questions[at]!
      if (skipsIt(value)) return { id, selected: [] }
      const isLabel = labels[at]!.includes(value)
      return isLabel ? { id, selected: [value] } : { id, selected: [], custom: value }
    },
  }
}
type Card = ReturnType<typeof createCard>

/** Answers by their place in the card, and what is none. */
interface Reading {
  answers: Map<number, string>
  rest: Piece[]
  /** How many questions it speaks of by name. */
  named: number
}

function readPieces(card: Card, pieces: readonly Piece[]): Reading {
  const parts = card.read(pieces)
  const answers = new Map<number, string>()
  const left = new Set(parts.filter(({ text }) => text !== ''))
  const unnamed = () => [...left].filter(({ at, text }) => at.length === 0 && !IS_REST.test(text))
  const named = parts.flatMap(({ at }) => (at.length === 1 ? at : []))
  const open = () => card.all.filter((at) => !answers.has(at) && !named.includes(at))

  function answer(at: number, part: Piece): boolean {
    const value = answers.has(at) ? undefined : card.valueFor(at, part.text)
    if (value === undefined) return false
    answers.set(at, value)
    left.delete(part)
    return true
  }

  /** Nobody goes back to a question behind one that they have named. */
  const isAhead = (at: number, part: Piece) =>
    parts.every(
      (one, place) =>
        one === part ||
        one.isByLook ||
        one.at.length !== 1 ||
        one.at[0]! < at === place < parts.indexOf(part),
    )

  /** Where there is one for each. */
  function inOrder(places: readonly number[], some: readonly Piece[], areNamed = false): void {
    if (places.length !== some.length) return
    const spoken = some.findIndex((one, at) => {
      const about = card.about(one, places)
      return about.length > 0 && !about.includes(places[at]!)
    })
    const [own, ...others] = spoken < 0 ? [] : card.about(some[spoken]!, places)
    if (own !== undefined) {
      const isKnown = others.length === 0 && answer(own, some[spoken]!)
      const rest = places.filter((at) => at !== own)
      if (isKnown) inOrder(rest, some.toSpliced(spoken, 1), areNamed)
      return
    }
    const isSentence = ({ text, mark }: Piece) =>
      /[，,]/.test(mark) && text.length > SENTENCE && !/[\d《]/.test(text)
    const fitting = some.filter((one, at) => card.valueFor(places[at]!, one.text))
    // Where most is called by its name, a word that isn't may be a remark.
    const isRemark = (at: number, { text }: Piece) =>
      parts.filter((one) => one.at.length > 0).length * 2 >= parts.length &&
      text.length < LONG &&
      !/\d/.test(text) &&
      !card.isName(at)
    const isVague = some.some(
      (one, at) =>
        isSentence(one) ||
        !(areNamed || (isAhead(places[at]!, one) && !isRemark(places[at]!, one))),
    )
    if (isVague || fitting.length * 2 <= some.length) return
    some.forEach((one, at) => answer(places[at]!, one))
  }

  for (const part of parts) if (part.at.length === 1) answer(part.at[0]!, part)
  // "爸爸叫孙志强，中国石化": of two fields that are named alike, each gets one.
  for (const part of parts.filter(({ at }) => at.length > 1)) {
    const from = parts.indexOf(part)
    const next = parts.findIndex((one, at) => at > from && (one.at.length > 0 || !left.has(one)))
    const places = part.at.filter((at) => open().includes(at) && !card.hasLook(at))
    const end = next < 0 ? parts.length : next
    inOrder(places, parts.slice(from, Math.min(end, from + places.length)), true)
  }
  for (const part of unnamed()) {
    const found = card.offering(part).filter((at) => !answers.has(at))
    if (found.length === 1) answer(found[0]!, part)
  }
  const days = open().filter(card.asksDay)
  const told = unnamed().filter(({ text }) => DAY.test(text))
  if (days.length === told.length) days.forEach((at, place) => answer(at, told[place]!))
  for (const part of told) {
    const [own, ...others] = card.about(part, days)
    if (own !== undefined && others.length === 0) answer(own, part)
  }
  inOrder(open(), unnamed())
  // "江苏省 徐州市 大学路1号"
  const [only, ...others] = open()
  const some = unnamed()
  const isOne = some.length > 1 && some.slice(1).every(({ mark }) => mark.trim() === '')
  if (only !== undefined && others.length === 0 && isOne && !card.isList(only)) {
    const text = some.map((part, at) => (at > 0 ? part.mark : '') + part.text).join('')
    if (answer(only, { ...some[0]!, text })) some.forEach((part) => left.delete(part))
  }
  const isRest = ({ at, text }: Piece) => at.length === 0 && IS_REST.test(text)
  for (const part of [...left].filter(isRest)) {
    const text = part.text.replace(IS_REST, '')
    // "其余随便" is no text.
    const isMeant = (at: number) => card.isList(at) || !/随便|无所谓|都[行可]|^你/.test(text)
    const answered = open().filter((at) => isMeant(at) && answer(at, { ...part, text }))
    if (answered.length > 0) left.delete(part)
  }
  goOn(card, answers, [...left], parts).forEach((part) => left.delete(part))
  return { answers, rest: [...left], named: new Set(named).size }
}

/** "做过一个智能小车，负责底盘结构设计": once all is answered, a sentence may go on. Answers what it has taken. */
function goOn(
  card: Card,
  answers: Reading['answers'],
  rest: readonly Piece[],
  parts: readonly Piece[],
): Piece[] {
  return (answers.size === card.all.length ? rest : []).filter((part) => {
    const before = parts[parts.indexOf(part) - 1]
    const [at, value = ''] = [...answers].find(([, one]) => before?.text.endsWith(one)) ?? []
    if (at === undefined || value.length < LONG || card.isList(at)) return false
    answers.set(at, value + part.mark + part.text)
    return true
  })
}

/** What a profile has a field for is told in a word. */
const IS_FACT =
  /^(?:basic_info|job_intentions|application_preferences|education_background)\.(?!.*(?:address|hobbies|specialty))/
const factNames = profileSectionCatalogue()
  .filter(({ key }) => IS_FACT.test(`${key}.`))
  .flatMap(({ fields }) => fields.map(({ label }) => label.replace(/[^\p{L}].*/u, '')))
  .filter((name) => /^\p{Script=Han}{2,}$/u.test(name))

const SPEAKS_OF_FACT = new RegExp(`^.{0,5}(?:${factNames.join('|')}).{0,3}[是填写改推：:\\d]`)

/** "8000，对了我手机号换了，139…", "3.5，专业排名前10%": behind a short answer something else is spoken of. */
function withoutOther(
  said: string,
  { keepAs = '', options = [] }: AskUserQuestion,
): [own: string, rest: string] {
  const [, own = said, rest = ''] = /^([^，,。；;\s]{1,12})[，,。；;\s]+(.+)$/su.exec(said) ?? []
  const isWord = IS_FACT.test(keepAs) || options.length > 0 || /^(?:另外|对了)/.test(rest)
  const isOther = isWord && SPEAKS_OF_FACT.test(rest)
  const isShort = said.length <= LONGEST_REMARK
  return isShort && (isOther || isAboutOther(rest)) ? [own, rest] : [said, '']
}

/** "市一医院，内推人工号改成A1": a card that doesn't ask for the one is no place for it. */
function withoutChanges(card: Card, said: string): [own: string, others: string[]] {
  // "负责把老页面改成新框架" may tell of somebody's work.
  const isOther = (text: string) =>
    CHANGES.test(text) &&
    (!text.includes('把') || SPEAKS_OF_FACT.test(text)) &&
    card.read([{ text, said: text, mark: '', at: [] }])[0]?.at.length === 0
  const parts = said.length <= LONGEST_REMARK ? said.split(/(?<=[，,。；;\n])/) : [said]
  const others = parts.filter(isOther)
  const own = parts.filter((one) => !others.includes(one)).join('')
  return [others.length > 0 ? own.replace(/[，,；;\s]+$/, '') : said, others]
}

/** What a message says to the questions of one card; nothing where it answers none. `rest` is none of it. */
export function spokenAnswers(
  questions: readonly AskUserQuestion[],
  said: string,
): { answers: QuestionAnswer[]; rest: string } | undefined {
  const card = createCard(questions)
  if (questions.length === 1) {
    const [own, rest] = withoutOther(withoutThanks(said), questions[0]!)
    const value = card.soleAnswer(dictatedIn(own))
    return value === undefined ? undefined : { answers: [card.answerOf(0, value)], rest }
  }
  if (skipsIt(said)) return { answers: card.all.map((at) => card.answerOf(at, said)), rest: '' }
  const [, toAll = ''] = /^都(.+)/.exec(said) ?? []
  const alike = card.all.flatMap((at) => (card.isList(at) && card.valueFor(at, toAll)) || [])
  if (alike.length === questions.length) {
    return { answers: alike.map((value, at) => card.answerOf(at, value)), rest: '' }
  }
  const [own, others] = withoutChanges(card, said)
  const [best] = readingsOf(card.spaced(own))
    .map((pieces) => readPieces(card, pieces))
    .toSorted(
      (a, b) =>
        b.answers.size - a.answers.size || b.named - a.named || a.rest.length - b.rest.length,
    )
  if (!best || best.answers.size === 0) return undefined
  const answers = [...best.answers].map(([at, value]) => card.answerOf(at, value))
  return { answers, rest: [...best.rest.map((part) => part.said), ...others].join('，') }
}

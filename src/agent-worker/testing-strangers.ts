import type { PageNode, PageView } from './page/view'
import { diceOf } from './testing-site'

type Dice = ReturnType<typeof diceOf>

export interface Field {
  ref: string
  name: string
  value: string
  /** What its site takes. */
  says: string
  isKnown: boolean
  options?: string[]
  /** To be ticked. */
  isPromise?: boolean
  /** What its site wants there, and says once it has looked at the form. */
  wants?: { says: string; isRight: (value: string) => boolean }
}
type Does =
  | 'open'
  | 'next'
  | 'send'
  | 'back'
  | 'keep'
  | 'away'
  | 'yes'
  | 'no'
  | 'close'
  | 'nothing'
  | 'answer'
interface Button {
  ref: string
  role: string
  name: string
  does: Does
}
interface Screen {
  kind: 'opening' | 'form' | 'review' | 'thanks' | 'refused'
  texts: string[]
  fields: Field[]
  buttons: Button[]
}

/** What the profile of these tests knows. */
const KNOWN: [string, string][] = [
  ['姓名', '周岚'],
  ['手机号', '13800138000'],
  ['邮箱', 'zhou@example.com'],
  ['毕业院校', '云山大学'],
  ['专业', '园林'],
  ['现居城市', '南京市'],
]
const PROMISES = ['以上都是真的，如有虚假愿意承担后果', '我已阅读并同意《个人信息说明》']
const FORMATS: [string, string, RegExp, string][] = [
  ['邮编', '210000', /^\d{6}$/, '邮编是六位数'],
  ['身高', '172', /^\d{3}$/, '身高写三位数字就行，例如 165'],
  ['籍贯', '江苏徐州', /.{3}/, '籍贯请写到市'],
]
const UNKNOWN: [string, string, string[]?][] = [
  ['每周能来几天', '三天', ['一天', '三天', '五天']],
  ['会哪种乐器', '笛子'],
  ['能上早班吗', '能', ['能', '不太行']],
  ['为什么想来', '喜欢安静做事'],
  ['喜欢的一本书', '昆虫记'],
  ['衣服尺码', 'M', ['S', 'M', 'L']],
]

const WAYS = ['我要来', "I'm in", '上船', '推门进来', '聊一聊', '投石问路', '立即申请', '来应聘']
const NEXTS = ['接着写', 'OK', '往下填', '快好了', '下一步', '翻页', 'Onwards', '写完了，看一遍']
const SENDS = [
  '盖章送出',
  '呈报',
  'Off it goes',
  '交给书院',
  '就这样',
  '提交申请',
  '确认报名',
  '交卷',
]
const KEEPS = ['先放着', '存一下', '歇会儿']
const ODD = '青木石川云舟雨竹兰麦风禾'
const THANKS = ['琴房收到你的来信了', '登记表已收讫，流水号 LX107。', '提交成功']
/** Say so only by standing where the form was. */
const DRY_THANKS = ['Got it! A human reads every letter.', '你的资料已经放到老师桌上了']
const REFUSALS = [
  '每位同学本季只能报一个岗位',
  'Too late, sorry: this role was filled yesterday.',
  '报考人数已达上限，未予登记',
  '该职位已下线，请选择其他职位',
  '专业与岗位不匹配，系统没有接收这份申请',
]
const JOBS = ['阅读课助教', '乐器调律师', 'Lab Assistant', '档案整理员']

let block = 0
const text = (name: string): PageNode => ({
  block: ++block,
  role: 'text',
  name,
  value: '',
  states: [],
})

/** A recruiting site that nobody here has made, with words of its own. */
export function openStranger({ chance, pick, roll }: Dice) {
  const habits = {
    hasOpening: chance(80),
    /** A question a screen. */
    asksOneByOne: chance(20),
    marksRequired: chance(40),
    hasReview: chance(40),
    asksAgain: chance(25),
    /** Where it says what is wrong, and how it has ended. */
    complains: pick(['beside', 'above', 'toast'] as const),
    thanks: pick(['page', 'page', 'beside', 'toast', 'window'] as const),
    /** What it says for a moment is gone before anybody looks. */
    isBrief: chance(50),
    refuses: chance(25),
    /** Says what is wrong in a window with a button of its own. */
    explains: chance(15),
    /** Only its server looks at what was written. */
    checks: chance(25),
    promises: chance(35),
    /** What is to be promised stands above more than the last step. */
    promisesEarly: chance(15),
    /** Its thanks stand above more to press. */
    hasMore: chance(40),
    /** Its form opens on the opening's own page. */
    unfolds: chance(20),
    opensPages: chance(40),
    buttons: pick(['button', 'clickable'] as const),
  }
  let lastRef = 0
  const newRef = () => String(++lastRef)
  const names = new Set<string>()
  /** Half of them say nothing at all. */
  function call(pool: string[]): string {
    const odd = [1, 2, 3].map(() => ODD[roll(ODD.length)]).join('')
    const name = chance(50) ? pick(pool) : odd
    if (names.has(name)) return call(pool)
    names.add(name)
    return name
  }
  const button = (name: string, does: Does, role: string = habits.buttons): Button => ({
    ref: newRef(),
    role,
    name,
    does,
  })
  const newField = (
    [name, says, options]: [string, string, string[]?],
    isKnown: boolean,
  ): Field => ({
    ref: newRef(),
    name,
    says,
    isKnown,
    value: '',
    ...(options && { options }),
  })
  const job = pick(JOBS)
  const fields = [
    ...KNOWN.filter((_, at) => at < 2 || chance(60)).map((one) => newField(one, true)),
    ...UNKNOWN.filter(() => chance(25)).map((one) => newField(one, false)),
  ]
  const count = habits.asksOneByOne ? fields.length : 1 + roll(Math.min(4, fields.length))
  const size = Math.ceil(fields.length / count)
  const parts = Array.from({ length: Math.ceil(fields.length / size) }, (_, at) =>
    fields.slice(at * size, (at + 1) * size),
  )
  const format = pick(FORMATS)
  if (habits.checks) {
    const [name, says, pattern, complaint] = format
    const wants = { says: complaint, isRight: (value: string) => pattern.test(value) }
    const asked = { ...newField([name, says], false), wants }
    fields.push(asked)
    parts.at(-1)!.push(asked)
  }
  if (habits.promises) {
    const promise = { ...newField([pick(PROMISES), '是'], true), isPromise: true }
    const part = habits.promisesEarly ? parts[0]! : parts.at(-1)!
    part.push(promise)
    fields.push(promise)
  }
  const screens: Screen[] = []
  if (habits.hasOpening) {
    const way = button(call(WAYS), 'open', pick(['link', habits.buttons]))
    const others = chance(50) ? [button('看看别的岗位', 'away', 'link')] : []
    const texts = [job, '你会陪孩子读书，写活动记录。', '我们希望你喜欢阅读。']
    const buttons = chance(50) ? [way, ...others] : [...others, way]
    screens.push({ kind: 'opening', texts, fields: [], buttons })
  }
  const end = () => button(call(SENDS), 'send')
  parts.forEach((asked, at) => {
    const isLast = at === parts.length - 1 && !habits.hasReview
    const main = isLast ? end() : button(call(NEXTS), 'next')
    const back = at > 0 && chance(50) ? [button('上一步', 'back')] : []
    // Words to press, and the next question comes by itself.
    const [one] = asked
    if (asked.length === 1 && one!.options && !isLast && at > 0 && chance(60)) {
      const words = one!.options.map((name) => button(name, 'answer', 'clickable'))
      screens.push({ kind: 'form', texts: [one!.name], fields: [], buttons: words })
      return
    }
    const keep = chance(20) ? [button(chance(50) ? '保存草稿' : call(KEEPS), 'keep')] : []
    const buttons = chance(70) ? [...back, ...keep, main] : [main, ...keep, ...back]
    screens.push({ kind: 'form', texts: [`${job}登记表`], fields: asked, buttons })
  })
  if (habits.hasReview) {
    const back = habits.checks || chance(50) ? [button('返回修改', 'back')] : []
    screens.push({
      kind: 'review',
      texts: ['看看有没有写错'],
      fields: [],
      buttons: [...back, end()],
    })
  }
  const thanks = pick(habits.thanks === 'page' ? [...THANKS, ...DRY_THANKS] : THANKS)
  const refusal = pick(REFUSALS)
  const close = button(pick(['知道了', '好', '×', 'OK!']), 'close', 'button')
  const more = [
    button('返回首页', 'away', 'link'),
    button(pick(['再投一个', '查看我的投递', '关注我们']), 'nothing'),
  ]
  const yes = button(pick(['嗯', '确定', '是的', '送出', 'Yes']), 'yes')
  const no = button(pick(['再看看', '取消']), 'no')

  const site = {
    habits,
    fields,
    thanks,
    refusal,
    at: 0,
    openedAt: 1,
    taken: [] as string[],
    isOver: false,
    /** Asks once more, over the page. */
    isAsking: false,
    said: [] as { text: string; field?: Field }[],
    toast: '',
    /** What it says in a window that has to be closed. */
    notice: '',
  }
  const now = () => screens[site.at]!

  /** What is said for a moment is gone at the next look. */
  function nodes(): PageNode[] {
    const { toast } = site
    site.toast = ''
    return [...pageNodes(), ...(toast ? [text(toast)] : [])]
  }
  function pageNodes(): PageNode[] {
    const { kind, texts, fields: asked, buttons } = now()
    const pressed = ({ ref, role, name }: Button) => ({ ...text(name), ref, role })
    if (site.isOver && habits.thanks === 'page') {
      return [text(job), text(thanks), ...(habits.hasMore ? more.map(pressed) : [])]
    }
    const toField = (one: Field): PageNode[] => [
      one.isPromise
        ? {
            ...text(one.name),
            ref: one.ref,
            role: 'checkbox',
            states: one.value === '是' ? ['checked'] : [],
          }
        : {
            ...text(one.name),
            ref: one.ref,
            role: one.options ? 'combobox' : 'textbox',
            value: one.value || (one.options ? '请选择' : ''),
            states: habits.marksRequired ? ['required'] : [],
            ...(one.options && { options: ['请选择', ...one.options] }),
          },
      ...site.said.filter(({ field: about }) => about === one).map((said) => text(said.text)),
    ]
    const over = site.isAsking
      ? [text('送出以后不能再改，确定吗？'), ...[yes, no].map(pressed)]
      : site.notice
        ? [text(site.notice), pressed(close)]
        : []
    return [
      ...(habits.unfolds && site.at === 1 && habits.hasOpening ? screens[0]!.texts : []).map(text),
      ...texts.map(text),
      ...site.said.filter((one) => !one.field).map((said) => text(said.text)),
      ...asked.flatMap(toField),
      ...(kind === 'review' ? fields.map((one) => text(`${one.name}：${one.value}`)) : []),
      ...buttons.map(pressed),
      ...(site.isOver && /beside|window/.test(habits.thanks) ? [text(thanks)] : []),
      ...(site.isOver && habits.thanks === 'window' ? [pressed(close)] : []),
      ...over,
    ]
  }

  const placeOf = (at: number) => {
    if (habits.unfolds && at === 1) return 0
    return habits.opensPages || at === 0 ? at : 'form'
  }
  const look = (): PageView => ({
    url: `https://strange.example/${placeOf(site.at)}`,
    title: `${job} - 一家小店`,
    openedAt: site.openedAt,
    isReady: true,
    isDrawn: true,
    nodes: nodes(),
  })

  function goTo(at: number) {
    site.at = at
    site.said = []
    if (habits.opensPages) site.openedAt += 1
  }

  function say(all: { text: string; field: Field }[]) {
    const [first] = all
    site.said = []
    if (!first) return
    if (habits.explains) site.notice = first.text
    else if (habits.complains === 'toast') site.toast = first.text
    else if (habits.complains === 'beside' && now().fields.includes(first.field)) site.said = all
    else site.said = all.map((one) => ({ text: one.text }))
  }
  function complain(): boolean {
    const open = now().fields.filter((one) => !one.value)
    say(
      open.map((field) => ({
        field,
        text: field.isPromise ? '请先勾选上面那一条' : `「${field.name}」别空着`,
      })),
    )
    return open.length > 0
  }

  function take() {
    site.isAsking = false
    const wrong = fields.filter(({ wants, value }) => wants && !wants.isRight(value))
    if (wrong.length > 0) {
      say(wrong.map((field) => ({ field, text: field.wants!.says })))
      return
    }
    if (habits.refuses) {
      if (habits.complains === 'toast') site.toast = refusal
      else site.said = [{ text: refusal }]
      return
    }
    site.taken.push(fields.map(({ name, value }) => `${name}=${value}`).join(' '))
    site.isOver = true
    if (habits.thanks === 'toast') {
      site.toast = thanks
      goTo(0)
    }
  }

  const find = (ref: string) => {
    const over = site.isAsking ? [yes, no] : site.notice || site.isOver ? [close] : []
    return [...now().buttons, ...over].find((one) => one.ref === ref)
  }
  return Object.assign(site, {
    look,
    find,
    /** Its user learns from the site how it wants to be answered. */
    answerTo(question: string): string {
      const field = fields.find((one) => question.includes(`「${one.name}`))
      if (!field) return question.includes('是否同意') ? '同意' : '是'
      return field.wants && !question.includes('不接受') ? field.says.slice(0, 2) : field.says
    },
    /** What lies over what is to be used. */
    coverOf: (ref: string) => (site.notice && ref !== close.ref ? site.notice : ''),
    fieldOf: (ref: string) => now().fields.find((one) => one.ref === ref),
    /** A press: whether it would send the application; nothing does so unless it may. */
    press(ref: string, maySend: boolean): 'sent' | 'kept' | 'done' {
      const { does } = find(ref)!
      const sends = does === 'yes' || (does === 'send' && !habits.asksAgain)
      if (does === 'next' && complain()) return 'done'
      if (does === 'send' && complain()) return 'done'
      if (sends && !maySend) return 'kept'
      if (does === 'answer') {
        const asked = fields.find(({ name }) => name === now().texts[0])!
        asked.value = find(ref)!.name
      }
      if (/^(open|next|answer)$/.test(does)) goTo(site.at + 1)
      if (does === 'back') goTo(site.at - 1)
      if (does === 'keep') site.toast = '草稿已保存'
      if (does === 'send' && habits.asksAgain) site.isAsking = true
      if (does === 'no') site.isAsking = false
      if (does === 'close') site.notice = ''
      if (!sends) return 'done'
      take()
      return 'sent'
    },
  })
}

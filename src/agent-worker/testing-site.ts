import type { PageNode, PageView } from './page/view'

/** The same numbers for the same seed. */
export function diceOf(seed: number) {
  let state = Math.imul(seed, 2654435761) ^ 0x5bd1e995
  const roll = (below: number): number => {
    state = Math.imul(state ^ (state >>> 15), 2246822519) + 0x9e3779b9
    return ((state ^ (state >>> 13)) >>> 0) % below
  }
  return {
    roll,
    chance: (percent: number) => roll(100) < percent,
    pick: <One>(all: readonly One[]) => all[roll(all.length)]!,
  }
}
type Dice = ReturnType<typeof diceOf>

export interface Control {
  ref: string
  name: string
  value: string
  options?: string[]
  isFolded?: boolean
  /** What its site has lost: whoever fills it in anew says the same. */
  lost?: string
}
export interface Step {
  heading: string
  controls: Control[]
  /** What each entry of its list says; none without a list. */
  asks: string[]
  entries: Control[][]
  /** Where the next entry is written beside the list. */
  next: Control[]
}

const DATES = ['开始年份', '开始月份', '结束年份', '结束月份']
const parts = [
  { heading: '个人信息', names: ['姓名', '手机', '邮箱', '现居城市', '出生年份', '出生月份'] },
  { heading: '教育经历', asks: ['学校', '专业', '学历', ...DATES] },
  { heading: '求职意向', names: ['期望城市', '期望薪资', '是否有亲属在本公司', '亲属姓名'] },
  { heading: '实习经历', names: ['紧急联系人'], asks: ['单位', '职务', '工作内容', ...DATES] },
  { heading: '其他信息', names: ['到岗时间', '自我评价', '获奖情况', '是否服从调剂', '调剂城市'] },
]
const UNLISTED = ['工作内容', '专业']
/** Asked only where the question before it is answered with 是. */
const HANGS = /^(亲属|调剂)/
const text = (name: string): PageNode => ({ role: 'text', name, value: '', states: [] })

/** An application's form on a made-up site, which is as odd as the dice will have it. */
export function openSite({ chance, pick }: Dice) {
  const habits = {
    opensSteps: chance(30),
    marksEntries: chance(60),
    keepsButtons: chance(50),
    drawsAnew: chance(25),
    hasSummary: chance(20),
    folds: chance(25),
    forgets: chance(30),
    /** Where an entry is written: over the page, in its place, on a page of its own, beside the list. */
    asks: pick(['over', 'over', 'instead', 'page', 'beside'] as const),
    /** Writes some answers its own way. */
    corrects: chance(20),
    /** How many parts stand on one page. */
    together: pick([1, 1, 1, 2, 5]),
  }
  const header = ['林一舟，欢迎你', pick(['2026届秋季招聘', '2027届校园招聘 9 月启动']), '前端开发']
  let lastRef = 100
  let lastEntry = 0
  const newRef = () => String(++lastRef)
  const control = (name: string, value = ''): Control => ({
    ref: newRef(),
    name,
    value,
    ...(name.startsWith('是否') && { options: ['是', '否'] }),
  })
  const steps = parts
    .filter(({ heading }) => heading !== '实习经历' || chance(80))
    .map(({ heading, names = [], asks = [] }): Step => {
      const controls = names.filter((name) => /是否|亲属|调剂/.test(name) || chance(80))
      const next = habits.asks === 'beside' ? asks.map((name) => control(name)) : []
      return { heading, controls: controls.map((name) => control(name)), asks, entries: [], next }
    })
  const site = {
    habits,
    steps,
    at: 0,
    openedAt: 1,
    isReview: false,
    /** The entry that is being written, and which one it was. */
    entry: undefined as { step: Step; controls: Control[]; of: Control[] | undefined } | undefined,
  }
  const buttons = new Map<string, string>()
  let message = ''

  const shown = () => steps.slice(site.at * habits.together, (site.at + 1) * habits.together)
  const isAsked = ({ name }: Control, at: number, all: Control[]) =>
    !HANGS.test(name) || all[at - 1]!.value === '是'
  const asked = ({ controls }: Step) => controls.filter(isAsked)
  const all = () => steps.flatMap(({ controls }) => controls)

  function button(name: string): PageNode {
    if (!buttons.has(name)) buttons.set(name, newRef())
    return { ...text(name), ref: buttons.get(name), role: 'button' }
  }
  const field = ({ ref, name, value, options }: Control): PageNode => ({
    ...text(name),
    ref,
    value,
    role: options ? 'combobox' : 'textbox',
    ...(options && { options }),
  })
  /** Entries that can be changed are mostly known for such. */
  function entryNodes(title: string, line: string): PageNode[] {
    const entry = { id: ++lastEntry, title, text: line }
    if (!habits.marksEntries) return line.split('\n').map(text)
    return [text(line), button(`编辑 ${line}`)].map((node) => ({ ...node, entry }))
  }
  const lineOf = (entry: Control[]) =>
    entry.flatMap(({ name, value }) => (UNLISTED.includes(name) ? [] : value)).join(' ')
  const stepNodes = (step: Step): PageNode[] => [
    text(step.heading),
    ...asked(step).flatMap((one) => (one.isFolded ? [] : field(one))),
    ...step.entries.flatMap((entry) => entryNodes(step.heading, lineOf(entry))),
    ...step.next.map(field),
    ...(step.asks.length > 0 ? [button('新增')] : []),
  ]
  const reviewNodes = (step: Step): PageNode[] => {
    const said = [...asked(step), ...step.entries.flat()].map((one) => `${one.name}：${one.value}`)
    return [text(step.heading), ...(said[0] ? entryNodes(step.heading, said.join('\n')) : [])]
  }
  function entryForm(): PageNode[] {
    if (!site.entry) return []
    const title = `${site.entry.of ? '编辑' : '添加'}${site.entry.step.heading}`
    return [text(title), ...site.entry.controls.map(field), button('保存'), button('取消')]
  }

  function look(): PageView {
    const drawn = [...shown().flatMap((one) => one.controls), ...(site.entry?.controls ?? [])]
    if (habits.drawsAnew && chance(30)) for (const one of drawn) one.ref = newRef()
    const isAlone = site.entry !== undefined && /page|instead/.test(habits.asks)
    const said = steps.flatMap(({ controls }) => controls.slice(0, 3).map(({ value }) => value))
    const summary = habits.hasSummary && !site.isReview ? said.filter(Boolean) : []
    const step = site.isReview ? steps.flatMap(reviewNodes) : shown().flatMap(stepNodes)
    const nodes = [
      button('退出登录'),
      ...[...header, ...summary, message].filter(Boolean).map(text),
      ...(isAlone ? [] : step),
      ...entryForm(),
      ...(isAlone ? [] : [button('上一步'), button('下一步')]),
    ]
    message = ''
    const path = site.isReview ? 'review' : isAlone && habits.asks === 'page' ? 'entry' : 'apply'
    const { openedAt } = site
    const url = `https://site.example/${path}`
    return { url, title: '在线申请', openedAt, isReady: true, isDrawn: true, nodes }
  }

  return Object.assign(site, {
    look,
    asked,
    shown,
    last: Math.ceil(steps.length / habits.together) - 1,
    fill(one: Control, value: string) {
      one.value = habits.corrects && /城市|学校|单位/.test(one.name) ? `${value}（总部）` : value
    },
    /** What the employer has. */
    sent: () =>
      steps
        .flatMap((step) => [...asked(step), ...step.entries.flat()])
        .filter(({ value }) => value !== ''),
    /** Of a press: what it does is up to its button. */
    react(effect: () => void) {
      effect()
      if (!habits.keepsButtons) buttons.clear()
    },
    goTo(at: number) {
      if (habits.opensSteps) site.openedAt += 1
      site.at = at
      for (const one of shown().flatMap(({ controls }) => controls)) one.ref = newRef()
    },
    openEntry(step: Step, of?: Control[]) {
      if (habits.asks === 'page' && habits.opensSteps) site.openedAt += 1
      const controls = step.asks.map((name, at) => control(name, of?.[at]!.value))
      site.entry = { step, of, controls }
    },
    closeEntry(isKept: boolean) {
      if (habits.asks === 'page' && habits.opensSteps) site.openedAt += 1
      const { controls, of, step } = site.entry!
      const { entries } = step
      const at = of ? entries.indexOf(of) : entries.length
      if (isKept) entries[at] = controls.map((one) => ({ ...one }))
      if (isKept && chance(50)) message = '保存成功'
      site.entry = undefined
    },
    /** From the fields beside the list, which are free for the next one then, mostly in another document. */
    addEntry({ entries, next }: Step, opensPage: boolean) {
      entries.push(next.map((one) => ({ ...one })))
      if (opensPage) site.openedAt += 1
      for (const one of next) Object.assign(one, { value: '', ...(opensPage && { ref: newRef() }) })
    },
    fold({ controls }: Step) {
      for (const one of controls.slice(2)) one.isFolded = true
    },
    /** Its page is loaded anew. Answers whether the site has forgotten all that was filled in. */
    reload(): boolean {
      site.openedAt += 1
      site.entry = undefined
      for (const one of all()) Object.assign(one, { ref: newRef(), isFolded: false })
      if (!habits.forgets) return false
      site.at = 0
      for (const step of steps) step.entries = []
      for (const one of [...all(), ...steps.flatMap(({ next }) => next)])
        Object.assign(one, { lost: one.value || one.lost, value: '' })
      return true
    },
  })
}
export type Site = ReturnType<typeof openSite>

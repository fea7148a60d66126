import { expect, it } from 'vitest'
import type { FormPage } from '@/web/model/agents/cloud-commands'
import { describeForm } from '@/web/model/applications/filled-form'
import { createFormPages } from './form-pages'
import { readForm } from './form-reading'

/** What stands in a page, by the numbers and names of its fields. */
type Fields = { [field: string]: string }

const viewOf = (openedAt: number, fields: Fields, path = '/apply', texts: string[] = []) => ({
  url: `https://site.example${path}?t=${openedAt}`,
  title: '',
  openedAt,
  isReady: true,
  isDrawn: true,
  nodes: [
    ...texts.map((name) => ({ role: 'text', name, value: '', states: [] })),
    ...Object.entries(fields).map(([field, value]) => {
      const [ref, name = ''] = field.split(' ')
      return { ref, role: 'textbox', name, value, states: [] }
    }),
  ],
})
type View = ReturnType<typeof viewOf>

const toldOf = (pages: FormPage[]) =>
  describeForm(pages)
    .split('\n')
    .filter((line) => /^[^【附].*：/.test(line))

const basics = { '1 姓名': '林一舟', '2 手机': '138', '3 邮箱': 'lin@' }
const school = { '4 学校': '江州大学', '5 学历': '硕士' }

it.each<[string, View[], string[]]>([
  [
    'a block was added',
    [viewOf(1, basics), viewOf(1, { ...basics, ...school })],
    ['姓名：林一舟', '手机：138', '邮箱：lin@', '学校：江州大学', '学历：硕士'],
  ],
  [
    'a dialog was closed',
    [viewOf(1, { ...basics, ...school }), viewOf(1, basics)],
    ['姓名：林一舟', '手机：138', '邮箱：lin@', '学校：江州大学', '学历：硕士'],
  ],
  [
    'a page has come back, drawn anew',
    [
      viewOf(1, basics),
      viewOf(1, school),
      viewOf(1, { '7 姓名': '林', '8 手机': '139', '9 邮箱': 'l' }),
    ],
    ['姓名：林', '手机：139', '邮箱：l', '学校：江州大学', '学历：硕士'],
  ],
  [
    'a field was drawn anew',
    [viewOf(1, { ...basics, '4 学历': '硕士' }), viewOf(1, { ...basics, '14 学历': '硕士' })],
    ['姓名：林一舟', '手机：138', '邮箱：lin@', '学历：硕士'],
  ],
  [
    'it was loaded anew and lacks a block',
    [viewOf(1, { ...basics, ...school }), viewOf(2, basics)],
    ['姓名：林一舟', '手机：138', '邮箱：lin@'],
  ],
  [
    'another page has elements of the same numbers',
    [viewOf(1, basics, '/1'), viewOf(2, { '1 姓名': '林父', '2 电话': '137' }, '/2')],
    ['姓名：林一舟', '手机：138', '邮箱：lin@', '姓名：林父', '电话：137'],
  ],
])('tells each field once when %s', (_, views, told) => {
  const form = createFormPages()('task')
  for (const view of views) form.note(view)
  expect(toldOf(form.pages())).toEqual(told)
})

it('leaves out an entry that was given up, and keeps one that stands in its list', () => {
  const node = (role: string, name: string, value = '') => ({ role, name, value, states: [] })
  const dialog = [
    node('text', '添加项目经历'),
    { ...node('textbox', '项目名称', '二手书平台'), ref: '8' },
    { ...node('textbox', '项目描述', '帮同学卖书'), ref: '9' },
  ]
  const told = (...texts: string[]) => {
    const form = createFormPages()('task')
    const view = viewOf(1, basics, '/apply', ['个人信息'])
    const pressed = texts.length > 0 ? '保存' : '取消'
    form.note({ ...view, nodes: [...view.nodes, ...dialog], pressed })
    form.note({ ...view, nodes: [...view.nodes, ...texts.map((name) => node('text', name))] })
    return describeForm(form.pages())
  }
  expect(told()).not.toContain('二手书平台')
  expect(told('二手书平台 2025-03')).toContain('帮同学卖书')
})

it('takes what has come in the place of a prompt for the choice', () => {
  const form = createFormPages()('task')
  const box = { ref: '9', value: '', states: [] }
  for (const drawn of [
    { ...box, role: 'combobox', name: '婚姻状况' },
    { ...box, role: 'clickable', name: '未婚' },
  ]) {
    const view = viewOf(1, basics)
    form.note({ ...view, nodes: [...view.nodes, drawn] })
  }
  expect(toldOf(form.pages())).toContain('婚姻状况：未婚')
})

it('leaves out what a page only draws, or says as an example', () => {
  const form = createFormPages()('task')
  const view = viewOf(1, { '1 出生日期 出生日期，如 2004-05-20': '2004-09-18' })
  const radio = {
    ref: '2',
    role: 'radio',
    value: '',
    states: ['checked'],
    set: 2,
    question: '性别',
  }
  form.note({ ...view, nodes: [...view.nodes, { ...radio, name: '○ 女' }] })
  expect(toldOf(form.pages())).toEqual(['出生日期：2004-09-18', '性别：女'])
})

it('leaves out how a list of jobs was narrowed before its user applied', () => {
  const form = createFormPages()('task')
  const since = { ref: '9', role: 'combobox', name: '发布时间', value: '不限', states: [] }
  const jobs = viewOf(1, { '8 搜索职位': '' }, '/jobs')
  const nodes = [{ ...since, options: ['不限', '一周内'] }, ...jobs.nodes]
  form.note({ ...jobs, nodes, pressed: '前端开发工程师' })
  form.note({ ...viewOf(2, {}, '/jobs/1'), pressed: '申请职位' })
  form.note(viewOf(3, basics))
  expect(describeForm(form.pages())).not.toMatch(/发布时间|搜索职位/)
  expect(toldOf(form.pages())).toEqual(['姓名：林一舟', '手机：138', '邮箱：lin@'])
})

it('tells what was typed and stands beside its field as tags', () => {
  const form = createFormPages()('task')
  const text = (name: string) => ({ role: 'text', name, value: '', states: [] })
  const field = { ref: '9', role: 'textbox', name: '技能', value: '', states: [] }
  const view = viewOf(1, basics)
  const filled = new Map([['9', { name: '技能', value: 'Java、Python' }]])
  form.note({ ...view, nodes: [...view.nodes, field, text('如 Java')] }, undefined, filled)
  expect(toldOf(form.pages())).not.toContain('技能：Java、Python')
  const tags = [text('Java ×'), text('Python ×')]
  form.note({ ...view, nodes: [...view.nodes, ...tags, field] }, undefined, filled)
  expect(toldOf(form.pages())).toContain('技能：Java、Python')
})

it('takes no button for an answer that has the number of a field on the page before', () => {
  const form = createFormPages()('task')
  const filled = new Map([['3', { name: '邮箱', value: 'lin@' }]])
  form.note(viewOf(1, basics), undefined, filled)
  const button = { ref: '3', role: 'button', name: '提交审核', value: '', states: [] }
  const list = viewOf(2, {}, '/my', ['状态', '未提交'])
  form.note({ ...list, nodes: [...list.nodes, button] }, undefined, filled)
  expect(toldOf(form.pages())).toEqual(['姓名：林一舟', '手机：138', '邮箱：lin@'])
})

it('lists a file that the page has taken out of its field', () => {
  const form = createFormPages()('task', ['简历.pdf'])
  const file = (ref: string) => ({ ref, role: 'file', name: '简历附件', value: '', states: [] })
  const text = (name: string) => ({ role: 'text', name, value: '', states: [] })
  const view = viewOf(1, basics)
  const nodes = [...view.nodes, file('8'), file('9'), text('支持 PDF'), text('已上传：简历.pdf')]
  form.note({ ...view, nodes })
  expect(describeForm(form.pages())).toMatch(/^附件：简历.pdf\n/)
})

/** A look of the agent's, and what the page holds when it presses a button after that. */
type Step = [look: View, pressed: View]

const study = (ref: number, name = '', degree = '') => ({
  [`${ref} 学校`]: name,
  [`${ref + 1} 学历`]: degree,
  [`${ref + 2} 专业`]: name && '软件工程',
})
const jiang = ['学校：江州大学', '学历：硕士', '专业：软件工程']
const yun = ['学校：云山大学', '学历：本科', '专业：软件工程']
const listed = ['1. 江州大学 硕士']
const both = [...listed, '2. 云山大学 本科']
const page = (fields: Fields, texts: string[] = []) => viewOf(1, fields, '/apply', texts)
const still = (view: View): Step => [view, view]

/** Two entries, in fields of these numbers; `beside` is what else the page shows meanwhile. */
const inDialogs = (beside: Fields, first: number, second: number): Step[] => [
  still(page(basics)),
  [page({ ...beside, ...study(first) }), page({ ...beside, ...study(first, '江州大学', '硕士') })],
  still(page(basics, listed)),
  [
    page({ ...beside, ...study(second) }, listed),
    page({ ...beside, ...study(second, '云山大学', '本科') }, listed),
  ],
  still(page(basics, both)),
]

it.each<[string, Step[], string[]]>([
  ['a dialog over the page', inDialogs(basics, 4, 4), [...jiang, ...yun]],
  ['a dialog in place of the page', inDialogs({}, 4, 4), [...jiang, ...yun]],
  ['a dialog made anew each time', inDialogs(basics, 4, 14), [...jiang, ...yun]],
  [
    'fields beside their list',
    [
      [page(study(4)), page(study(4, '江州大学', '硕士'))],
      [page(study(4), listed), page(study(4, '云山大学', '本科'), listed)],
      [page(study(4), both), page(study(4), both)],
    ],
    [...jiang, ...yun],
  ],
  [
    'a dialog in which an entry is put right',
    [
      [page(study(4)), page(study(4, '江州大学', '硕士'))],
      [page(basics, listed), page(basics, listed)],
      [
        page({ ...basics, ...study(14, '江州大学', '硕士') }, listed),
        page({ ...basics, ...study(14, '云山大学', '本科') }, listed),
      ],
      [page(basics, ['1. 云山大学 本科']), page(basics, ['1. 云山大学 本科'])],
    ],
    yun,
  ],
])('tells each entry that was made in %s', (_, steps, told) => {
  const form = createFormPages()('task')
  for (const [look, pressed] of steps) form.note(pressed, look)
  expect(describeForm(form.pages())).not.toContain('还空着')
  const isOfEntry = (line: string) => /^(学校|学历|专业)/.test(line)
  expect(toldOf(form.pages()).filter(isOfEntry)).toEqual(told)
})

it('tells what was chosen in a window over the form that has closed with it', () => {
  const form = createFormPages()('task')
  const { nodes, ...view } = page(basics)
  const plain = { value: '', states: [] }
  const asked = ['哪天方便来？', '1月8日（约满）'].map((name) => ({ ...plain, role: '', name }))
  const days = ['1月9日', '1月11日'].map((name) => ({ ...plain, ref: name, role: 'radio', name }))
  form.note({ ...view, nodes: [...nodes, ...asked, ...days], pressed: '1月9日' })
  form.note(page(basics))
  expect(toldOf(form.pages())).toContain('哪天方便来？：1月9日')
})

it('takes no file for a second one that the last page lists again', () => {
  const form = createFormPages()('task', ['简历.pdf', '简历.pdf'])
  const view = viewOf(1, basics)
  const file = { ref: '8', role: 'file', name: '简历附件', value: '简历.pdf', states: [] }
  form.note({ ...view, nodes: [...view.nodes, file] })
  form.note(viewOf(1, {}, '/apply', ['简历附件', '简历.pdf']))
  expect(form.pages().flatMap(({ groups }) => groups.flatMap(({ fields }) => fields))).toHaveLength(
    4,
  )
})

/** A text that stands for an entry, behind its buttons. */
const line = (id: number, text: string, title = '教育经历') => {
  const entry = { id, title, text }
  return { role: 'text', name: text, value: '', states: [], entry }
}
const withLines = (view: View, ...lines: ReturnType<typeof line>[]) => ({
  ...view,
  nodes: [...lines, ...view.nodes],
})

it('tells an entry in the words of its list, with what those leave out, as long as it stands there', () => {
  const form = createFormPages()('task')
  const shown = (fields: Fields, ...lines: ReturnType<typeof line>[]) =>
    withLines(page(fields), ...lines)
  const toldNow = () =>
    form
      .pages()
      .flatMap(({ groups }) =>
        groups.flatMap(({ title, fields }) =>
          title === '教育经历' ? fields.map((one) => one.value) : [],
        ),
      )
  const known = line(1, '云山大学 本科')
  form.note(shown(basics, known))
  form.note(shown({ ...basics, ...study(4, '江州大学', '硕士') }, known))
  form.note(shown(basics, known, line(2, '江州大学 硕士')))
  expect(toldNow()).toEqual(['云山大学 本科', '江州大学 硕士\n专业：软件工程'])
  form.note(shown(basics, known, line(2, '江州大学 博士')))
  expect(toldNow()).toEqual(['云山大学 本科', '江州大学 博士'])
  form.note(shown(basics))
  expect(toldNow()).toEqual([])
})

it.each([
  ['was deleted', 1, '教育经历', ''],
  ['was deleted, and the page came anew', 2, '教育经历', ''],
  ['lies on the step before', 1, '实习经历', '江州大学 硕士'],
])('knows whether the only entry of a step %s', (_, openedAt, title, told) => {
  const form = createFormPages()('task')
  const step = (name: string, visit: number) =>
    viewOf(visit, {}, '/apply', ['教育经历', name, '添加'])
  const { nodes, ...view } = step('教育经历', 1)
  form.note({ ...view, nodes: [...nodes, ...withLines(page({}), line(1, '江州大学 硕士')).nodes] })
  form.note(step(title, openedAt))
  const fields = form.pages().flatMap(({ groups }) => groups.flatMap((group) => group.fields))
  expect(fields.map(({ value }) => value).join()).toBe(told)
})

it('knows what has changed since its user approved a card, and nothing of other cards', () => {
  const form = createFormPages()('task')
  form.note(page(basics))
  form.noteCard('card')
  expect(form.changesSince('card')).toEqual([])
  form.note(page({ ...basics, '2 手机': '139' }))
  expect(form.changesSince('card')).toEqual(['手机：138 → 139'])
  expect(form.changesSince('earlier')).toEqual([])
})

it('tells an entry once that was written on a page of its own', () => {
  const form = createFormPages()('task')
  form.note(viewOf(1, basics))
  form.note(viewOf(2, study(4, '江州大学', '硕士'), '/school'))
  form.note(withLines(viewOf(3, basics), line(1, '江州大学 硕士')))
  const told = toldOf(form.pages())
  expect(told.filter((one) => one.includes('江州大学'))).toEqual(['教育经历：江州大学 硕士'])
  expect(describeForm(form.pages())).toContain('\n  专业：软件工程')
})

it('tells each page once whose user has come back to it from the review', () => {
  const form = createFormPages()('task')
  const jobs = (ref: number): Fields => ({
    [`${ref} 单位`]: '江州出版',
    [`${ref + 1} 岗位`]: '实习生',
    [`${ref + 2} 单位`]: '',
    [`${ref + 3} 岗位`]: '',
  })
  const pages = [viewOf(1, basics), viewOf(1, jobs(10)), viewOf(1, school)]
  const review = viewOf(1, {}, '/apply', ['请核对', '林一舟', '江州出版 实习生', '江州大学'])
  for (const view of [...pages, review, viewOf(1, jobs(20)), review]) form.note(view)
  const told = ['姓名：林一舟', '手机：138', '邮箱：lin@']
  const rest = ['单位：江州出版', '岗位：实习生', '学校：江州大学', '学历：硕士']
  expect(toldOf(form.pages())).toEqual([...told, ...rest])
})

it('takes a promise that is asked for anew for no further entry', () => {
  const form = createFormPages()('task')
  const promise = (ref: string, ...states: string[]) => ({
    ...viewOf(1, {}),
    nodes: [{ ref, role: 'checkbox', name: '本人承诺以上内容真实', value: '', states }],
  })
  const ticked = (ref: string) => [promise(ref), promise(ref, 'checked')]
  for (const view of [...ticked('1'), viewOf(1, school), ...ticked('7')]) form.note(view)
  expect(toldOf(form.pages())).toEqual([
    '本人承诺以上内容真实：已勾选',
    '学校：江州大学',
    '学历：硕士',
  ])
})

it('takes what stands before a box that only says 同意 for what is agreed to', () => {
  const said = '本人承诺以上填报内容真实有效，如有虚假愿承担责任'
  const nodes = [
    { role: 'text', name: said, value: '', states: [] },
    { ref: '1', role: 'checkbox', name: '同意', value: '', states: [], set: 1 },
  ]
  const { groups } = readForm({ ...viewOf(1, {}), nodes }, [])!
  expect(groups.flatMap(({ fields }) => fields)).toMatchObject([{ name: said, kind: 'agreement' }])
})

const text = (name: string) => ({ role: 'text', name, value: '', states: [] })
const link = (ref: string, name: string) => ({ ...text(name), ref, role: 'link' })
it.each([
  ['同意', [text('本人承诺以上信息属实')], [], '本人承诺以上信息属实'],
  ['我已阅读并同意', [text('本人承诺以上信息属实')], [], '我已阅读并同意「本人承诺以上信息属实」'],
  [
    '我已阅读并同意',
    [text('声明与承诺')],
    [link('2', '《隐私政策》'), text('和'), link('3', '《用户协议》'), link('4', '《帮助》说明')],
    '我已阅读并同意《隐私政策》《用户协议》',
  ],
  ['我同意《隐私政策》', [], [link('2', '《隐私政策》')], '我同意《隐私政策》'],
])(
  'tells what is agreed to by %s, and knows the box once it is ticked',
  (name, before, behind, told) => {
    const form = createFormPages()('task')
    const view = (...states: string[]) => ({
      ...viewOf(1, {}),
      nodes: [...before, { ref: '1', role: 'checkbox', name, value: '', states }, ...behind],
    })
    form.note(view())
    expect(describeForm(form.pages())).toContain(`由你勾选：${told}\n`)
    form.noteCard('card')
    form.note(view('checked'), undefined, new Map([['1', { name, value: '是' }]]))
    expect(describeForm(form.pages())).toContain(`${told}：已勾选`)
    expect(form.changesSince('card')).toEqual([])
  },
)

it('finds nothing new on a last page that lists the answers with a way back to each part', () => {
  const form = createFormPages()('task')
  form.note(viewOf(1, basics))
  form.note(viewOf(2, school, '/2'))
  form.noteCard('card')
  const lines = [line(1, '姓名：林一舟 手机：138', '个人信息'), line(2, '江州大学 硕士')]
  form.note(withLines(viewOf(3, {}, '/review'), ...lines))
  expect(form.changesSince('card')).toEqual([])
})

it('knows a file that its page names in a field of its own', () => {
  const name = '简历/作品'
  const entry = { id: 1, title: name, text: name }
  const nodes = [
    { ref: '1', role: 'combobox', name, value: '简历.pdf', states: [], entry },
    { ref: '2', role: 'button', name: '删除', value: '', states: [], entry },
    { ref: '3', role: 'file', name, value: '', states: ['required'] },
  ]
  const { groups } = readForm({ ...viewOf(1, {}), nodes }, ['简历.pdf'])!
  expect(describeForm([{ id: '', title: '', groups }])).toBe('附件：简历.pdf')
})

it.each([
  ['一寸照.jpg', '附件：一寸照.jpg'],
  ['近期免冠证件照，jpg/png，2M以内', '还空着：证件照（必填）\n附件：没有附件'],
])('knows a file that only its user has by its name below the field: %s', (below, told) => {
  const nodes = [
    { ref: '1', role: 'file', name: '证件照', value: '', states: ['required'] },
    { role: 'text', name: below, value: '', states: [] },
  ]
  const { groups } = readForm({ ...viewOf(1, {}), nodes }, ['简历.pdf'])!
  expect(describeForm([{ id: '', title: '', groups }])).toBe(told)
})

it('tells of a page from which all has gone since', () => {
  const form = createFormPages()('task')
  const step = (...lines: ReturnType<typeof line>[]) =>
    withLines(viewOf(1, {}, '/apply', ['教育经历', '添加']), ...lines)
  expect(form.note(step(line(1, '江州大学 硕士')))).toBe(true)
  expect([form.note(step(), step()), form.note(step())]).toEqual([true, false])
})

it('takes no answer that its last page lists for a question', () => {
  const form = createFormPages()('task')
  form.note(viewOf(1, basics))
  const last = viewOf(1, {}, '/apply', ['您看对不对', 'lin@'])
  const row = ['对，就这样', '改一改'].map((name) => {
    return { ...last.nodes[0]!, ref: name, role: 'clickable', name }
  })
  form.note({ ...last, nodes: [...last.nodes, ...row], pressed: '改一改' })
  form.note(viewOf(1, basics))
  expect(toldOf(form.pages())).toHaveLength(3)
})

it('tells what was answered by pressing a word that has led on, and no other press', () => {
  const form = createFormPages()('task')
  const screen = (at: number, question: string, words: string[], pressed?: string) => {
    const view = viewOf(1, {}, '/apply', [question])
    const row = words.map((name, place) => ({
      ...view.nodes[0]!,
      ref: `${at}${place}`,
      role: 'clickable',
      name,
    }))
    return { ...view, nodes: [...view.nodes, ...row], pressed }
  }
  for (const view of [
    screen(1, '时薪 26 元起', ['来聊聊', '分享'], '来聊聊'),
    screen(2, '健康证有吗？', ['有', '没有'], '没有'),
    screen(3, '能上夜班吗', ['能', '不能', '上一题'], '上一题'),
    screen(4, '健康证有吗？', ['有', '没有'], '有'),
    screen(5, '能上夜班吗', ['能', '不能', '上一题'], '能'),
    viewOf(1, basics),
    screen(6, '我的申请', ['进行中', '已结束'], '已结束'),
    screen(6, '我的申请', ['进行中', '已结束', '发送中…'], '发送中…'),
  ])
    form.note(view)
  expect(toldOf(form.pages())).toEqual([
    '健康证有吗？：有',
    '能上夜班吗：能',
    '姓名：林一舟',
    '手机：138',
    '邮箱：lin@',
  ])
})

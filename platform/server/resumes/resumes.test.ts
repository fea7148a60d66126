import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { strToU8, zipSync } from 'fflate'
import { expect, it } from 'vitest'
import { makePdf } from '@/platform/server/samples/pdf'
import { createResumeModel, readWithModel } from './model-reader'
import { linesOfPages } from './pages/best-way'
import type { PageText } from './pages/page-text'
import { readResumeFile } from './read-resume-file'
import { readResume } from './resume-record'
import { linesOfText } from './text-line'
import { twoColumns } from './two-columns'

const readPages = (...pages: PageText[][]) =>
  readResume(linesOfPages(pages.map((texts) => ({ texts, width: 595, rules: [] }))))

const english = `Emily Zhang
(+86) 138 0013 8000 | emily.zhang@mail.example
Education
Lakeside University\tSep 2024 – Jun 2026
Master of Science in Data Science\tBoston, USA
• GPA: 3.9/4.0; Coursework: Machine Learning, Databases
Experience
Bluewhale Analytics Inc.\tJun 2025 – Present
Data Analyst Intern
• Built a churn model that raised retention by 8%.
Skills
Languages: English (IELTS 7.5), Mandarin`

/** Titles above their dates, as text boxes leave them. */
const stacked = `李明  13912340000
三、工作经历
蓝海证券有限公司
行业研究员
2025年7月 - 至今
跟踪新能源行业，撰写周报。
东岸银行
柜员实习
2024/07 ~ 2024/09
办理日常业务。`

it('reads a page of two columns, one after the other', () => {
  const found = readPages(twoColumns)
  expect(found.basic_info).toMatchObject({
    name: '陈思远',
    phone_number: '13912345678',
    date_of_birth: '2003-06',
    political_affiliation: '中共党员',
  })
  expect(found.education_background).toMatchObject([
    { school: '东南科技大学', major: '信息管理与信息系统', degree: '硕士', end_time: '2028-06' },
    { school: '江北师范大学', major: '电子商务', education_level: '本科' },
  ])
  expect(found.work_experience).toMatchObject([
    {
      company: '云栈科技有限公司',
      position: '产品实习生',
      end_time: '至今',
      job_description: expect.stringContaining('配置时间缩短三成。\n搭建埋点看板。'),
    },
    { company: '麦田教育集团', position: '用户研究实习生', start_time: '2025-12' },
  ])
  expect(found.skills).toMatchObject({ hobbies: ['篮球', '摄影'] })
})

const letter = `尊敬的领导：
您好！我是江州大学的应届毕业生，希望能成为贵公司的一员。
此致
敬礼！
自荐人：周宁
2026年3月`
const ownWords = `周宁
教育背景
江州大学 会计学 本科 2022.09-2026.06
自我评价
做事细心。`
it.each([
  ['behind it', `${ownWords}\n自荐信\n${letter}`],
  ['before it', `自 荐 信\n${letter}\n${ownWords}`],
  ['without a farewell', `求职信\n我对贵公司的岗位很感兴趣。\n个人简历\n${ownWords}`],
  [
    'in English',
    `${ownWords}\nDear Hiring Manager,\nI am writing to apply.\nSincerely,\nZhou Ning`,
  ],
])('leaves a cover letter %s out of the résumé', (_, text) => {
  expect(readResume(linesOfText(text))).toMatchObject({
    basic_info: { name: '周宁' },
    education_background: [{ school: '江州大学' }],
    self_evaluation: { content: '做事细心。' },
  })
})

it('takes no label, sentence or talk for more than it is', () => {
  const lines = `马晓龙，男，20岁，回族
实习经历
2026.02-2026.06\t陇原路桥集团\t见习技术员
工作内容：
• 完成放样 1100 余点
• 清洗2010-2019年监测数据，编制报表
学术会议
2025.08\t全国生态学大会，口头报告，西宁
技能
• 熟悉 Python、SQL
• 英语 CET-6 455
• AutoCAD
其他
• 中国大学生计算机设计大赛三等奖（2024 年 8 月）`
  expect(readResume(linesOfText(lines))).toMatchObject({
    basic_info: { name: '马晓龙' },
    work_experience: [{ job_description: '完成放样 1100 余点\n清洗2010-2019年监测数据，编制报表' }],
    project_experience: [],
    research_experience: [],
    skills: { computer_skills: ['Python', 'SQL', 'AutoCAD'] },
    standardized_tests: [{ test_name: 'CET-6', score: '455' }],
    honors: [{ honor_date: '2024-08' }],
  })
})

it('reads what a résumé tells in two languages once', () => {
  const lines = `周宁
教育背景 Education
江州大学\t会计学\t本科\t2021.09-2025.06
Jiangzhou University\tAccounting\tBachelor
北山大学\t金融学\t硕士\t2025.09-至今
Beishan University\tFinance\tMaster`
  const inEnglish = `Ning Zhou
EDUCATION
Jiangzhou University\tSep 2021 - Jun 2025
Bachelor of Science in Accounting
SKILLS
Excel, SQL`
  const schools = [{ school: '江州大学' }, { school: '北山大学' }]
  for (const text of [lines, `${lines}\n${inEnglish}`, `${inEnglish}\n${lines}`]) {
    const { education_background } = readResume(linesOfText(text))
    expect(education_background).toMatchObject(schools)
    expect(education_background).toHaveLength(2)
  }
})

it('reads an English résumé', () => {
  expect(readResume(linesOfText(english))).toMatchObject({
    basic_info: { name: 'Emily Zhang', phone_number: '13800138000' },
    education_background: [
      { school: 'Lakeside University', major: 'Data Science', degree: '硕士', score: '3.9/4.0' },
    ],
    work_experience: [
      { company: 'Bluewhale Analytics Inc.', position: 'Data Analyst Intern', end_time: '至今' },
    ],
    standardized_tests: [{ test_name: 'IELTS', score: '7.5' }],
  })
})

it('writes a post without its kind, which tells that of the experience', () => {
  const lines = `周宁
工作经历
2024.07-2024.09\t蓝鲸互动有限公司\t数据分析师（实习）
• 整理 12 份周报。`
  expect(readResume(linesOfText(lines)).work_experience).toMatchObject([
    { company: '蓝鲸互动有限公司', position: '数据分析师', experience_type: 'internship' },
  ])
})

it('reads a saved web page by what stands apart on it', async () => {
  const page = `<!doctype html><title>简历</title><nav>首页 &gt; 简历中心</nav><h1>周宁</h1>
    <p>女 | 2003年5月6日生 | 13912345678</p><h2>工作经历</h2>
    <div><span class="name">羊山日报社</span><span class="role">见习编辑</span><time>2025.8 - 2026.1</time></div>
    <p><span style="color:red">校对</span><span lang="en">30</span><span lang="zh">个版面，采写通讯，统筹副刊。</span></p>
    <h2>求职意向</h2><dl><dt>职位</dt><dd>编辑</dd><dt>城市</dt><dd>杭州</dd></dl>
    <footer>更新于 2026-12-20</footer>`
  const { record } = await readResumeFile(strToU8(page))
  expect(record).toMatchObject({
    basic_info: { name: '周宁', date_of_birth: '2003-05-06', expected_work_cities: ['杭州'] },
    work_experience: [
      {
        company: '羊山日报社',
        position: '见习编辑',
        job_description: '校对30个版面，采写通讯，统筹副刊。',
      },
    ],
  })
})

it('joins a period that takes two lines of its column', () => {
  const at = (x: number, y: number, text: string): PageText => ({
    text,
    x,
    y,
    width: text.length * 8,
    size: 10,
  })
  const { work_experience: jobs } = readPages([
    at(40, 40, '周宁'),
    at(40, 80, '工作经历'),
    at(40, 100, '2024/07'),
    at(130, 100, '江州银行'),
    at(300, 100, '柜员'),
    at(40, 115, '~ 2024/12'),
    at(130, 115, '办理日常业务，清点现金。'),
    at(40, 140, '2023.06'),
    at(130, 140, '远山茶业公司'),
    at(300, 140, '会计助理'),
    at(40, 155, '—'),
    at(130, 155, '整理凭证，核对往来账。'),
    at(40, 170, '2023.09'),
    at(40, 200, '自我评价'),
    at(40, 220, '做事细心，喜欢和数字打交道，能独立完成月末结账，也愿意带新同事熟悉流程。'),
  ])
  expect(jobs).toMatchObject([
    { company: '江州银行', start_time: '2024-07', end_time: '2024-12' },
    { company: '远山茶业公司', start_time: '2023-06', end_time: '2023-09' },
  ])
})

it('finds the titles of a job above its dates', () => {
  expect(readResume(linesOfText(stacked)).work_experience).toMatchObject([
    { company: '蓝海证券有限公司', position: '行业研究员', start_time: '2025-07' },
    { company: '东岸银行', position: '柜员实习', job_description: '办理日常业务。' },
  ])
})

it('reads titles above a line of post and period, each with its place', () => {
  const lines = `LEADERSHIP & ACTIVITIES
Finance Society\tLondon
Vice President\tOctober 2022 – June 2023
• Organised 8 speaker events.
EXPERIENCE
Northgate Capital\tShanghai
Analyst Intern\tJune 2023 – August 2023`
  expect(readResume(linesOfText(lines))).toMatchObject({
    extracurricular: [{ organization: 'Finance Society', position: 'Vice President' }],
    work_experience: [
      { company: 'Northgate Capital', position: 'Analyst Intern', location: 'Shanghai' },
    ],
  })
})

const row = (y: number, x: number, text: string) => ({
  text,
  x,
  y,
  width: text.length * 10,
  size: 10,
})

it.each([40, 44])(
  'puts a heading beside the middle of its lines before them, as in the tables of forms (%i)',
  (y) => {
    const page = [
      row(10, 0, '姓名'),
      row(10, 90, '孙雨桐'),
      row(30, 90, '2021.09-2025.06 湘江师范大学 汉语言文学 本科'),
      row(y, 0, '教育背景'),
      row(50, 90, '2018.09-2021.06 长沙第九中学 高中'),
    ]
    expect(readPages(page)).toMatchObject({
      basic_info: { name: '孙雨桐' },
      education_background: [{ school: '湘江师范大学' }, { school: '长沙第九中学' }],
    })
  },
)

it('keeps the letters of a spaced-out label together, above dates in the same margin', () => {
  const page = [
    row(10, 0, '籍'),
    row(10, 30, '贯：江西上饶'),
    row(30, 0, '教育背景'),
    row(50, 0, '2021.09-2025.06'),
    row(50, 200, '湘江师范大学'),
    row(70, 0, '2018.09-2021.06'),
    row(70, 200, '长沙第九中学'),
  ]
  const { basic_info } = readPages(page)
  expect(basic_info).toMatchObject({ hometown: '江西上饶' })
})

it('names the main subject where somebody has studied two, and certificates as such', () => {
  const lines = `柏舟
教育背景
2019.09 - 2023.06\t厦门大学\t经济学学士（主修）/ 统计学学士（辅修）
其他信息
技能：Python、MATLAB
证书：基金从业资格、证券从业资格`
  expect(readResume(linesOfText(lines))).toMatchObject({
    education_background: [{ school: '厦门大学', major: '经济学' }],
    skills: { other_skills: ['基金从业资格', '证券从业资格'] },
  })
})

it('takes a place from which somebody would move for where they live', () => {
  const page = [
    row(10, 0, '范大成'),
    row(30, 0, '13674082295'),
    row(50, 0, '辽宁大连 · 可全国调动'),
    row(70, 0, '求职意向：物流管培生'),
  ]
  const { basic_info } = readPages(page)
  expect(basic_info).toMatchObject({ current_residence: '大连' })
  expect(basic_info).not.toHaveProperty('hometown')
})

it('takes no town that somebody wishes for as where they live, and tests in a form as such', () => {
  const lines = `周宁\t13912340000
学历\t本科\t英语水平\tCET-6（480分）
求职意向：会计、审计（上海、杭州）
教育背景
2019.09 - 2023.06\t厦门大学\t会计学（本科）
技能证书
食品检验员（三级）、内审员证书（ISO 9001）；熟练使用 Excel`
  const found = readResume(linesOfText(lines))
  expect(found).toMatchObject({
    basic_info: { expected_work_cities: ['上海', '杭州'], current_residence: undefined },
    standardized_tests: [{ test_name: 'CET-6', score: '480' }],
    skills: { other_skills: ['食品检验员（三级）', '内审员证书（ISO 9001）'] },
  })
})

it.each(['苏州、无锡', '苏州/无锡', '苏州 / 无锡'])('reads all towns of a wish: %s', (towns) => {
  const text = `周宁\t13912340000\n求职意向：会计（${towns}）\n教育背景\n2019.09 - 2023.06\t厦门大学\t会计学`
  const { basic_info } = readResume(linesOfText(text))
  expect(basic_info.expected_work_cities).toEqual(['苏州', '无锡'])
})

/** Text at a place of a page, with its size and weight. */
const put = (x: number, y: number, text: string, size = 10, look = 'Regular'): PageText => {
  const width = Array.from(text).reduce((sum, one) => sum + (/[ -~]/.test(one) ? 0.5 : 1) * size, 0)
  return { text, x, y, width, size, look }
}
const head = (x: number, y: number, text: string) => put(x, y, text, 13, 'Bold #d2572b')

it('reads columns below each other where each has a heading, anywhere on a page', () => {
  const found = readPages([
    put(40, 50, '周宁', 28, 'Bold'),
    put(40, 75, '13912340000'),
    head(40, 110, '自我评价'),
    put(40, 130, '做事细心，习惯把当天的事当天记下来，也愿意替别人多想一步，周末常去做志愿者。'),
    head(40, 170, '教育'),
    head(310, 170, '会用的软件'),
    put(40, 190, '江州大学', 10, 'Bold'),
    put(310, 190, 'Figma'),
    put(40, 205, '产品设计　本科'),
    put(310, 205, 'Blender'),
    put(40, 220, '2022.09-2026.06'),
    head(40, 260, '实习'),
    put(40, 280, '云栈科技有限公司', 10, 'Bold'),
    put(470, 280, '2025.06-2025.09'),
    put(40, 295, '设计助理'),
    put(
      40,
      310,
      '画了三十版草图，其中一版做成了样品，另外整理了材料与颜色的手册，供新同事查阅使用。',
    ),
  ])
  expect(found).toMatchObject({
    education_background: [{ school: '江州大学', major: '产品设计', end_time: '2026-06' }],
    work_experience: [{ company: '云栈科技有限公司', position: '设计助理', end_time: '2025-09' }],
    skills: { computer_skills: ['Figma', 'Blender'] },
  })
})

it('reads two columns one after the other, whichever of their headings share a line', () => {
  const side = (y: number, title: string, ...lines: string[]) => [
    put(20, y, title, 12, 'Bold #ffffff'),
    ...lines.map((text, at) => put(20, y + 18 * (at + 1), text, 10, 'Regular #ffffff')),
  ]
  const entry = (y: number, name: string, day: string, ...lines: string[]) => [
    put(213, y, name, 10, 'Bold'),
    put(480, y, day, 10, 'Bold'),
    ...lines.map((text, at) => put(213, y + 16 * (at + 1), text)),
  ]
  const main = (y: number, title: string) => put(213, y, title, 12, 'Bold')
  const found = readPages(
    [
      put(20, 59, '周宁', 22, 'Bold #ffffff'),
      put(20, 82, '活动策划 / 文案', 10, 'Regular #ffffff'),
      ...side(111, '联系方式', '电话：13912340000', '现居：江州市东湖区'),
      ...side(232, '基本信息', '性别：女', '生日：2002年11月8日', '政治面貌：共青团员'),
      ...side(319, '技能', 'Figma', 'Blender'),
      ...side(386, '语言', '英语六级 512'),
      ...side(472, '兴趣', '攀岩、摄影'),
      main(58, '教育经历'),
      ...entry(78, '江州大学 · 新闻学（本科）', '2020.09 - 2024.06'),
      main(164, '实习经历'),
      ...entry(184, '云栈科技有限公司', '2023.06 - 2023.09', '活动实习生', '办了 12 场线下活动'),
      ...entry(254, '江州晚报社', '2022.07 - 2022.08', '见习记者', '采写 11 条新闻'),
      main(319, '项目经历'),
      ...entry(337, '老街影像计划', '2022.03 - 2022.06', '发起人', '采访 24 位老店主'),
      main(401, '校园经历'),
      ...entry(420, '校广播台', '2021.09 - 2022.06', '台长'),
      main(468, '荣誉'),
      put(213, 487, '2023.11 国家励志奖学金'),
      main(534, '自我评价'),
      put(213, 553, '能写，也能聊。'),
    ].toSorted((a, b) => a.y - b.y),
  )
  expect(found).toMatchObject({
    basic_info: { name: '周宁', current_residence: '江州市' },
    education_background: [{ school: '江州大学', major: '新闻学' }],
    work_experience: [
      { company: '云栈科技有限公司', position: '活动实习生', end_time: '2023-09' },
      { company: '江州晚报社', position: '见习记者', end_time: '2022-08' },
    ],
    project_experience: [{ project_name: '老街影像计划', end_time: '2022-06' }],
    extracurricular: [{ organization: '校广播台', position: '台长', end_time: '2022-06' }],
    honors: [{ honor_name: '国家励志奖学金', honor_date: '2023-11' }],
  })
})

it('reads cards beside each other one by one, and dates below each other as a period', () => {
  const card = (x: number, y: number, [name, day, post, told]: string[]) => [
    put(x, y, name!, 11, 'Bold'),
    put(x, y + 15, `${post} / ${day}`, 9, 'Regular #777777'),
    put(x, y + 30, told!),
  ]
  const margin = (y: number, [from, to, name, more]: string[]) => [
    put(40, y, from!, 9),
    put(40, y + 14, to!, 9),
    put(120, y, name!, 10, 'Bold'),
    put(120, y + 15, more!),
  ]
  const found = readPages([
    put(40, 50, '周宁', 28, 'Bold'),
    put(40, 75, '13912340000'),
    head(40, 110, '实习经历'),
    ...card(50, 135, ['云栈科技有限公司', '2025.06 - 2025.09', '运营实习生', '维护 12 个社群']),
    ...card(320, 135, ['江州晚报社', '2024.07 - 2024.08', '见习记者', '采写 11 条新闻']),
    head(40, 210, '教育背景'),
    ...margin(235, ['2024.9', '2027.6', '江州大学', '新闻学 · 硕士']),
    ...margin(285, ['2020.9', '2024.6', '江北师范大学', '广告学 · 本科']),
    head(40, 340, '专业技能'),
    put(40, 360, 'Figma、剪映'),
  ])
  expect(found).toMatchObject({
    work_experience: [
      { company: '云栈科技有限公司', position: '运营实习生', job_description: '维护 12 个社群' },
      { company: '江州晚报社', position: '见习记者', end_time: '2024-08' },
    ],
    education_background: [
      { school: '江州大学', start_time: '2024-09', end_time: '2027-06' },
      { school: '江北师范大学', start_time: '2020-09', end_time: '2024-06' },
    ],
  })
})

const frame = (x: number, end: number, y: number, bottom: number) => [
  { x, end, y, bottom: y },
  { x, end, y: bottom, bottom },
  { x, end: x, y, bottom },
  { x: end, end, y, bottom },
]

it('reads a table row by row, however its columns are headed', () => {
  const rows = [
    ['起止时间', '学校', '专业', '学历'],
    ['2025.09 - 2028.06', '江州大学', '机械工程', '硕士'],
    ['2021.09 - 2025.06', '江北师范大学', '工业设计', '本科'],
  ]
  const cells = rows.flatMap((told, line) =>
    told.map((text, column) => {
      const [x, y] = [40 + column * 125, 130 + line * 24]
      const [size, look] = line === 0 ? [12, 'Bold'] : [10, 'Regular']
      return {
        text: put(x + 4, y + 16, text, size, look),
        rules: frame(x, x + 125, y, y + 24),
      }
    }),
  )
  const texts = [
    put(40, 50, '周宁', 24, 'Bold'),
    head(40, 110, '教育背景'),
    ...cells.map(({ text }) => text),
    head(40, 240, '自我评价'),
    put(40, 260, '动手能力强，习惯先算清楚再开工。'),
  ]
  const rules = cells.flatMap((cell) => cell.rules)
  const { education_background } = readResume(linesOfPages([{ texts, width: 595, rules }]))
  expect(education_background).toMatchObject([
    { school: '江州大学', major: '机械工程', degree: '硕士', start_time: '2025-09' },
    { school: '江北师范大学', major: '工业设计', education_level: '本科' },
  ])
})

it('leaves the heading in a narrow cell out of the line that stands close beside it', () => {
  const rows = [
    [
      '教育经历',
      '2025.9-2027.6 江州大学 法学院 法律 硕士 加权成绩',
      '88.6，专业排名 12/140',
      '2021.9-2025.6 江北师范大学 法学院 法学 本科',
    ],
    [
      '实习经历',
      '湖山律师事务所 律师助理 2026.3-2026.7',
      '整理 8 起案件的证据，起草起诉状',
      '随同律师开庭，做好庭审记录',
    ],
  ]
  const texts = rows.flatMap(([heading = '', ...lines], at) => [
    put(42, 140 + at * 60, heading, 10, 'Bold'),
    ...lines.map((text, line) => put(87, 124 + at * 60 + line * 16, text)),
  ])
  const rules = [110, 170].flatMap((y) => [
    ...frame(40, 85, y, y + 60),
    ...frame(85, 330, y, y + 60),
  ])
  const page = { texts: [put(200, 50, '周宁', 24, 'Bold'), ...texts], width: 595, rules }
  const lines = linesOfPages([page]).map(({ text }) => text)
  expect(lines).toEqual(expect.arrayContaining(['教育经历', '实习经历']))
})

it('reads boxes with headings of their own as columns, not as a table', () => {
  const texts = [
    put(20, 60, '周宁', 24, 'Bold'),
    put(20, 90, '电话：13912340000'),
    put(20, 110, '现居江州'),
    head(240, 40, '教育背景'),
    put(240, 60, '江州大学', 10, 'Bold'),
    put(300, 60, '新闻学（本科）'),
    put(560, 60, '2022.9-2026.6'),
    head(680, 40, '证书'),
    put(680, 60, '普通话一级乙等'),
    head(240, 120, '实习经历'),
    put(240, 140, '江州晚报社', 10, 'Bold'),
    put(310, 140, '见习记者'),
    put(560, 140, '2025.7-2025.9'),
    put(240, 156, '采写 11 条新闻，校对 30 个版面'),
    head(680, 120, '获得荣誉'),
    put(680, 140, '校三好学生'),
    put(680, 156, '2024.11'),
  ]
  const rules = [
    ...frame(230, 660, 20, 100),
    ...frame(660, 940, 20, 100),
    ...frame(230, 660, 100, 240),
    ...frame(660, 940, 100, 240),
  ]
  expect(readResume(linesOfPages([{ texts, width: 960, rules }]))).toMatchObject({
    basic_info: { name: '周宁' },
    education_background: [{ school: '江州大学', end_time: '2026-06' }],
    work_experience: [{ company: '江州晚报社', position: '见习记者', end_time: '2025-09' }],
    honors: [{ honor_name: '校三好学生', honor_date: '2024-11' }],
  })
})

it('joins titles that a date beside them has broken, and leaves marks beside skills there', () => {
  const toRight = (y: number, text: string) => put(560 - text.length * 5, y, text)
  const { honors, skills } = readPages([
    put(40, 50, '周宁', 28, 'Bold'),
    put(40, 75, '13912340000'),
    head(40, 110, '自我评价'),
    put(40, 130, '做事细心，习惯把当天的事当天记下来，也愿意替别人多想一步。'),
    put(40, 146, '周末常去做志愿者，教老人用手机。'),
    head(400, 110, '技能'),
    ...['Figma', 'Blender', 'Rhino'].flatMap((name, at) => [
      put(400, 130 + at * 16, name),
      toRight(130 + at * 16, `${90 - at * 10}%`),
    ]),
    head(400, 200, '获奖情况'),
    put(400, 220, '江州市大学生工业设计大'),
    toRight(220, '2025.08'),
    put(400, 236, '赛二等奖'),
    put(400, 252, '校三好学生'),
    toRight(252, '2024.12'),
  ])
  expect(skills.computer_skills).toEqual(['Figma 90%', 'Blender 80%', 'Rhino 70%'])
  expect(honors).toMatchObject([
    { honor_name: '江州市大学生工业设计大赛二等奖', honor_date: '2025-08' },
    { honor_name: '校三好学生', honor_date: '2024-12' },
  ])
})

it('keeps together what is one name, and apart what are two', () => {
  const lines = `周宁 Ning Zhou
2003年5月\t杭州\t籍贯：江西上饶
求职意向 Objective：英语翻译 Translator
教育背景
江州大学王平法学院\t法律硕士（法学）\t2023.09-2026.06
实习经历
江州都市报·深度报道部，实习记者（2024年7月—2024年12月）
采写 31 篇稿件
技能
计算机二级 MS Office、英语六级 512
证书
CISP-PTE
自我评价
踏实`
  expect(readResume(linesOfText(lines))).toMatchObject({
    basic_info: { english_name: 'Ning Zhou', hometown: '江西上饶', current_residence: '杭州' },
    job_intentions: [{ intended_position: '英语翻译' }],
    education_background: [{ school: '江州大学', major: '法律硕士（法学）' }],
    work_experience: [{ company: '江州都市报', department: '深度报道部' }],
    skills: { other_skills: ['计算机二级 MS Office', 'CISP-PTE'] },
    self_evaluation: { content: '踏实' },
  })
})

it('reads a post above its employer, whatever its words are', () => {
  const lines = `Zhou Ning
CAREER
Environmental Consultant
ERM Asia | Feb 2024 – Present
Drafted impact assessments for three wind farms`
  expect(readResume(linesOfText(lines)).work_experience).toMatchObject([
    { company: 'ERM Asia', position: 'Environmental Consultant' },
  ])
})

it('parts a list where its writer does, whatever its words are', () => {
  const lines = `周宁
技能
软件与仪器：R、PAST、Kluwer Arbitration、在线多维表格
会用 AutoCAD、XQ3D、三维钻孔`
  expect(readResume(linesOfText(lines)).skills.computer_skills).toEqual(
    'R|PAST|Kluwer Arbitration|在线多维表格|AutoCAD|XQ3D|三维钻孔'.split('|'),
  )
})

it('gives every post of somebody who was promoted its employer', () => {
  const lines = `周宁
工作经历
云栈科技有限公司
高级运营专员\t2025.01-至今
带 4 人小组，月活增长 20%
运营专员\t2023.07-2024.12
维护社群 30 个`
  expect(readResume(linesOfText(lines)).work_experience).toMatchObject([
    { company: '云栈科技有限公司', position: '高级运营专员', end_time: '至今' },
    { company: '云栈科技有限公司', position: '运营专员', end_time: '2024-12' },
  ])
})

it('takes no margin of dates and places for a column', () => {
  const flushRight = (y: number, text: string) => row(y, 500 - text.length * 10, text)
  const jobs = ['星河互娱公司', '海川银行', '北辰装备公司', '远山半导体公司'].flatMap(
    (name, at) => [
      row(40 + at * 50, 0, name),
      flushRight(40 + at * 50, '上海'),
      row(55 + at * 50, 0, '实习生'),
      flushRight(55 + at * 50, `202${at}.06-202${at}.09`),
    ],
  )
  const { work_experience } = readPages([
    row(5, 0, '周宁 13912345678'),
    row(20, 200, '实习经历'),
    ...jobs,
  ])
  expect(work_experience).toMatchObject([
    { company: '星河互娱公司', position: '实习生', location: '上海', start_time: '2020-06' },
    { company: '海川银行', position: '实习生', end_time: '2021-09' },
    { company: '北辰装备公司' },
    { company: '远山半导体公司' },
  ])
})

it('reads dates in a margin with what they stand beside, also when they take two lines', () => {
  const jobs = ['远山茶业公司，会计助理', '江州银行，柜员', '海川书店，店员'].flatMap(
    (title, at) => [
      row(60 + at * 50, 10, `202${5 - at}/03–`),
      row(60 + at * 50, 120, title),
      row(73 + at * 50, 23, `202${5 - at}/08`),
      row(73 + at * 50, 120, '整理凭证，核对往来账，办理日常业务。'),
    ],
  )
  const { work_experience } = readPages([
    row(5, 0, '周宁'),
    row(5, 400, '13912345678'),
    row(40, 120, '实习经历'),
    ...jobs,
  ])
  expect(work_experience).toMatchObject([
    { company: '远山茶业公司', start_time: '2025-03', end_time: '2025-08' },
    { company: '江州银行', position: '柜员', start_time: '2024-03', end_time: '2024-08' },
    { company: '海川书店', start_time: '2023-03', end_time: '2023-08' },
  ])
})

it('reads what Markdown marks without its marks', async () => {
  const text = `# 周宁

> 后端工程师

## 实习经历

### 江州银行 | 开发实习生
*2026-05 ~ 2026-10*

- 维护对账服务

## 技能

\`Java\` \`Kotlin\` \`Redis\``
  const { record } = await readResumeFile(strToU8(text))
  expect(record).toMatchObject({
    work_experience: [{ company: '江州银行', start_time: '2026-05', end_time: '2026-10' }],
    skills: { computer_skills: ['Java', 'Kotlin', 'Redis'] },
  })
})

const paragraph = (text: string) =>
  `<w:p><w:r>${text
    .split('\t')
    .map((piece) => `<w:t>${piece}</w:t>`)
    .join('<w:tab/>')}</w:r></w:p>`
const box = (...lines: string[]) => {
  const content = `<w:txbxContent>${lines.map(paragraph).join('')}</w:txbxContent>`
  const shapes = `<mc:Choice>${content}</mc:Choice><mc:Fallback>${content}</mc:Fallback>`
  return `<w:p><w:r><mc:AlternateContent>${shapes}</mc:AlternateContent></w:r></w:p>`
}
const cell = (text: string) => `<w:tc>${paragraph(text)}</w:tc>`

it('reads a Word file of text boxes and tables in its own order, and nothing twice', async () => {
  const body = [
    `<w:tbl><w:tr>${['姓名', '吴佳怡', '手机', '13311112222'].map(cell).join('')}</w:tr></w:tbl>`,
    box('实习经历'),
    box('2024.06-2024.09\t蓝鲸饮品有限公司\t市场实习生', '策划校园推广 6 场'),
    paragraph('自我评价'),
    paragraph('执行力强'),
  ]
  const file = { 'word/document.xml': strToU8(`<w:document>${body.join('')}</w:document>`) }
  const { record } = await readResumeFile(zipSync(file))
  expect(record).toMatchObject({
    basic_info: { name: '吴佳怡', phone_number: '13311112222' },
    work_experience: [
      { company: '蓝鲸饮品有限公司', position: '市场实习生', job_description: '策划校园推广 6 场' },
    ],
    self_evaluation: { content: '执行力强' },
  })
  expect(record?.work_experience).toHaveLength(1)
})

it('takes a model’s reading when it fits the record, else its own', async () => {
  let content = '```json\n{"basic_info":{"name":"周宁"},"honors":[{"honor_name":"奖学金"}]}\n```'
  const provider = createServer((_, response) => {
    response.setHeader('Content-Type', 'application/json')
    response.end(JSON.stringify({ choices: [{ message: { content } }] }))
  })
  await new Promise<void>((done) => void provider.listen(0, '127.0.0.1', done))
  const url = `http://127.0.0.1:${(provider.address() as AddressInfo).port}`
  const model = createResumeModel({ url, name: 'own' }, () => {})
  const read = () => readWithModel(model, readResumeFile)(bytes('姓名：周宁宁'))
  expect((await read()).record).toMatchObject({ honors: [{ honor_name: '奖学金' }] })
  content = '我没有看懂这份简历。'
  expect((await read()).record).toMatchObject({ basic_info: { name: '周宁宁' }, honors: [] })
  provider.close()
})

const bytes = (text: string) => new TextEncoder().encode(text)
it.each([
  [
    'a.pdf',
    makePdf(['姓名：林一舟', '教育背景', '江州大学 软件工程 本科 2023.09-2027.06']),
    undefined,
  ],
  ['a PDF named .docx', makePdf(['姓名：林一舟', '电话：13800138000']), undefined],
  ['a web page named .doc', bytes('<html><body><p>姓名：林一舟</p></body></html>'), undefined],
  [
    'rich text named .doc',
    bytes('{\\rtf1\\ansi \\u22995?\\u21517?: \\u26519?\\u19968?\\par}'),
    undefined,
  ],
  ['empty.pdf', bytes(''), '文件是空的，请重新上传'],
  ['scan.pdf', makePdf([]), expect.stringContaining('扫描件')],
  ['broken.pdf', bytes('%PDF-1.4 nothing'), expect.stringContaining('已损坏')],
  ['broken.docx', bytes('PK nothing'), expect.stringContaining('已损坏')],
  [
    'photo.gif',
    new Uint8Array([0x47, 0x49, 0x46, 0x38, 0x39, 0x61, 0, 0, 0, 0]),
    expect.stringContaining('暂不支持'),
  ],
  [
    'book.txt',
    bytes('这不是一份简历，而是一本书。\n'.repeat(20_000)),
    expect.stringContaining('过长'),
  ],
  ['picture.md', bytes(`姓名：周宁\n![](data:${'aB3d'.repeat(500_000)})`), undefined],
  ['note.txt', bytes('今天天气很好。'), expect.stringContaining('没有在文件中找到简历内容')],
])('says how the reading of %s went', async (_, file, error) => {
  const read = await readResumeFile(file)
  expect(read.error).toEqual(error)
  expect(read.status).toBe(error ? 'FAILED' : 'PARSED')
})

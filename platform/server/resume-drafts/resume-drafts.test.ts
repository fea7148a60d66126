import { expect, it } from 'vitest'
import { makeProfileRecord } from '@/platform/server/profiles/samples'
import { testServer } from '@/platform/server/test-client'
import { profileCalls } from '@/web/model/calls/profiles'
import { resumeDraftCalls } from '@/web/model/calls/resume-drafts'
import { buildMarkdown } from '@/web/model/resume/markdown'
import { normalizeResume } from '@/web/model/resume/normalize'
import { draftResume } from './draft-resume'
import { richText } from './rich-text'

it('writes everything that belongs on a résumé, and nothing else', () => {
  const document = draftResume({
    record: makeProfileRecord({
      work_experience: [
        {
          company: '拾光传媒',
          position: '前端开发',
          start_time: '2026.6',
          end_time: '',
          is_current: '是',
          job_description: '1. 把 List<String> 换成 Map\n2. 负责活动页',
          achievements: ['上线时间缩短 80%'],
          tech_stack: ['Vue', 'Node.js'],
        },
      ],
      project_experience: [
        {
          project_name: '校园二手书平台',
          start_time: '2025-03',
          end_time: '2025-12',
          achievements: '两周上线，无一投诉\n获校级奖项',
        },
      ],
      research_experience: [
        {
          lab_name: '人机交互实验室',
          project_name: '可视分析',
          start_time: '2025-03-01',
          end_time: '2025年12月',
        },
      ],
      family_members: [{ name: '林父', phone: '13700000000' }],
    }),
  })
  expect(normalizeResume(document)).toEqual(document)
  const text = buildMarkdown(document)
  expect(text).toContain('### 拾光传媒 — 前端开发 (2026年6月 – 至今)')
  expect(text).toContain(
    '- 把 List<String> 换成 Map\n- 负责活动页\n- 上线时间缩短 80%\n- 技术栈：Vue、Node.js',
  )
  expect(text).toContain('- 两周上线，无一投诉\n- 获校级奖项')
  expect(text).toContain('## 科研经历\n\n### 可视分析 · 人机交互实验室 (2025年3月 – 2025年12月)')
  expect(text).not.toContain('林父')
})

it('says nothing twice, and calls internships what they are', () => {
  const period = { start_time: '2026-07', end_time: '2026-10' }
  const record = makeProfileRecord({
    work_experience: [
      { company: '北方晨报社', position: '记者', experience_type: 'internship', ...period },
    ],
    honors: [
      { honor_name: '新闻作品大赛一等奖', award: '一等奖', honor_date: '2026-04' },
      { honor_name: '数学竞赛', award: '二等奖', honor_date: '2025-04' },
    ],
    skills: { languages: ['CET-4：467', '日语'] },
    standardized_tests: [
      { test_name: 'CET-4', score: '467' },
      { test_name: '计算机二级', score: '优秀' },
    ],
  })
  const { sections } = draftResume({ record })
  expect(sections.experience.title).toBe('实习经历')
  expect(sections.awards.items.map(({ title }) => title)).toEqual([
    '新闻作品大赛一等奖',
    '数学竞赛 · 二等奖',
  ])
  expect(sections.certifications.items.map(({ title }) => title)).toEqual(['计算机二级 优秀'])
})

it('makes a list of several lines, but for one that leads to them', () => {
  expect(richText('负责活动页')).toBe('<p>负责活动页</p>')
  const list = '<ul><li><p>接口联调</p></li><li><p>上线复盘</p></li></ul>'
  for (const marked of ['', '∙ ', '①', '（1）', '\uF0B7\t', '1. ', '– ']) {
    expect(richText(`${marked}接口联调\n${marked}上线复盘`)).toBe(list)
  }
  expect(richText('主要工作：\n接口联调\n上线复盘')).toBe(`<p>主要工作：</p>${list}`)
})

it('drafts an English résumé of what was told in English', () => {
  const record = makeProfileRecord({
    education_background: [
      {
        school: 'Jiangzhou University',
        major: 'Computer Science',
        degree: '',
        education_level: '本科',
        major_courses: ['Compilers', 'Databases'],
        start_time: '2023-09',
        end_time: '2027-06',
      },
    ],
    work_experience: [
      {
        company: 'Lanhu',
        position: 'Frontend intern',
        start_time: '2026-06',
        end_time: '',
        is_current: '是',
        job_description: 'Built the campaign pages\nHalved the loading time',
      },
    ],
    project_experience: [],
    extracurricular: [],
    self_evaluation: { content: 'Curious and careful.' },
    skills: { hobbies: ['Chess', 'Hiking'] },
  })
  const text = buildMarkdown(draftResume({ record }))
  expect(text).toContain('## Education')
  expect(text).toContain('Bachelor’s degree')
  expect(text).toContain('- Coursework: Compilers, Databases')
  expect(text).toContain('(Jun 2026 – Present)')
  expect(text).toContain('Chess, Hiking')
})

it('drafts the caller’s own profiles only, an empty one too', async () => {
  const server = testServer()
  const mine = await server.signIn()
  const drafts = server.apiOf(resumeDraftCalls, mine)
  const [full, empty] = await server.apiOf(profileCalls, mine).list()
  const { data } = await drafts.draft({ id: full!.id })
  expect(normalizeResume(data).basics.name).toBe('林一舟')
  expect(normalizeResume((await drafts.draft({ id: empty!.id })).data).basics.name).toBe('')
  const others = server.apiOf(resumeDraftCalls, await server.signIn('13900139000'))
  await expect(others.draft({ id: full!.id })).rejects.toMatchObject({ status: 404 })
})

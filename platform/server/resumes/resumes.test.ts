import { expect, it } from 'vitest'
import { makePdf } from '@/platform/server/samples/pdf'
import { linesOfPage } from './page-lines'
import { readResumeFile } from './read-resume-file'
import { readResume } from './resume-record'
import { linesOfText } from './text-line'
import { twoColumns } from './two-columns'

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
  const found = readResume(linesOfPage(twoColumns))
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

it('finds the titles of a job above its dates', () => {
  expect(readResume(linesOfText(stacked)).work_experience).toMatchObject([
    { company: '蓝海证券有限公司', position: '行业研究员', start_time: '2025-07' },
    { company: '东岸银行', position: '柜员实习', job_description: '办理日常业务。' },
  ])
})

const bytes = (text: string) => new TextEncoder().encode(text)
it.each([
  [
    'a.pdf',
    makePdf(['姓名：林一舟', '教育背景', '江州大学 软件工程 本科 2023.09-2027.06']),
    undefined,
  ],
  ['empty.pdf', bytes(''), '文件是空的，请重新上传'],
  ['scan.pdf', makePdf([]), expect.stringContaining('扫描件')],
  ['broken.pdf', bytes('%PDF-1.4 nothing'), expect.stringContaining('已损坏')],
  ['broken.docx', bytes('PK nothing'), expect.stringContaining('已损坏')],
  ['photo.png', bytes('x'), expect.stringContaining('暂不支持')],
  ['note.txt', bytes('今天天气很好。'), expect.stringContaining('没有在文件中找到简历内容')],
])('says how the reading of %s went', async (name, file, error) => {
  const read = await readResumeFile(name, file)
  expect(read.error).toEqual(error)
  expect(read.status).toBe(error ? 'FAILED' : 'PARSED')
})

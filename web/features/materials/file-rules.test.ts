import { expect, it } from 'vitest'
import { categorizeAttachmentByName, materialFileKind } from './file-rules'
import { resumeFindings } from './resume-findings'
import { isLatestResume, preApplyResumeId, safeNextPath } from './resume-rules'

it.each([
  ['一寸照.jpg', 'image/jpeg', '证件照'],
  ['一寸照.heic', 'image/heic', '其他材料'],
  ['My_ID-photo.PNG', 'image/png', '证件照'],
  ['passport scan photo.webp', 'image/webp', '证件照'],
  ['Transcript_2024.PDF', 'application/pdf', '成绩单'],
  ['推荐信.docx', '', '证明材料'],
  ['证书扫描.png', 'image/png', '资格证书'],
  ['notes.txt', 'text/plain', '其他材料'],
])('files %s (%s) under %s', (name, type, category) => {
  expect(categorizeAttachmentByName({ name, type })).toBe(category)
})

it.each([
  ['archive.tar.gz', 'other', 'archive', 'GZ'],
  ['说明.markdown', 'other', 'file', 'MARKD'],
  ['证件照', 'photo', 'image', '图片'],
  ['成绩单.pdf ', 'other', 'file', '文件'],
] as const)('shows %s (%s) as %s with the label %s', (name, type, kind, label) => {
  expect(materialFileKind(name, type)).toEqual({ kind, label })
})

it.each([
  ['/dashboard/apply-job/42?from=hall', true],
  ['/dashboard', false],
  ['/dashboard/', false],
  ['/dashboard?next=/x', false],
  ['https://evil.example/dashboard/jobs', false],
  ['/dashboard/..\\evil', false],
  [['/dashboard/jobs'], false],
])('leads back to %s: %s', (path, isSafe) => {
  expect(safeNextPath(path)).toBe(isSafe ? path : null)
})

it('attaches the résumé chosen by hand, else the newest, and of two at once the later one', () => {
  const resume = (id: number, createdAt?: Date) =>
    ({ id, uid: 1, type: 'resume', path: '', name: '', createdAt }) as const
  const day = new Date('2026-12-01')
  const resumes = [resume(9), resume(4, day), resume(5, day)]
  const chosen = { activeResumeId: 9, activeResumePinned: true }
  expect(preApplyResumeId(resumes, chosen)).toBe(9)
  expect(preApplyResumeId(resumes, { ...chosen, activeResumePinned: false })).toBe(5)
  expect(preApplyResumeId([], { ...chosen, activeResumePinned: false })).toBeNull()
  const photo = { ...resume(10, new Date(day.getTime() + 1)), name: '简历.JPG' }
  expect(preApplyResumeId([...resumes, photo], { ...chosen, activeResumePinned: false })).toBe(5)
  expect([9, 5].map((id) => isLatestResume(resumes, id))).toEqual([true, false])
})

it.each([
  [
    {
      basic_info: { name: '周宁', phone_number: '13700137000', email: 'n@a.example' },
      honors: [1, 2],
    },
    '读到 2 项荣誉；没有读到教育经历，请自行补充',
  ],
  [
    {
      basic_info: { name: '周宁', phone_number: '', email: 'n@a.example' },
      education_background: [{}],
      work_experience: [{}, {}],
    },
    '读到 1 段教育经历、2 段工作或实习；没有读到电话，请自行补充',
  ],
])('tells how much was found in a résumé', (parsedData, told) => {
  expect(resumeFindings({ parseStatus: 'PARSED', parsedData })).toBe(told)
})

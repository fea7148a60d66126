import { expect, test } from 'vitest'
import { defaultResumeData } from './blank'
import { htmlToMarkdown } from './html-to-markdown'
import { buildMarkdown } from './markdown'

test.each([
  [
    '<p>一</p><p>二</p><p><strong>三</strong> <u style="x">四</u></p>',
    '一\n\n二\n\n**三** <u>四</u>',
  ],
  ['<ol start="3"><li><p>甲</p></li><li><p>乙</p></li></ol>', '3. 甲\n4. 乙'],
  ['<ul><li><p>外</p><ul><li><p>内</p></li></ul></li></ul>', '- 外\n\n  - 内'],
  [
    '<p><a target="_blank" href="https://a.cn/?a=1&amp;b=2">站</a></p>',
    '[站](https://a.cn/?a=1&b=2)',
  ],
  ['<ul><li><p>返回 List&lt;String&gt;</p></li></ul>', '- 返回 List<String>'],
  ['<ul><li>没有结尾', '没有结尾'],
])('%s becomes %j', (html, markdown) => {
  expect(htmlToMarkdown(html)).toBe(markdown)
})

test('sections follow the pages; hidden entries leave no trace', () => {
  const resume = structuredClone(defaultResumeData)
  Object.assign(resume.basics, { name: '陈晓岚', email: 'chen@example.cn', phone: '138' })
  resume.summary.content = '<p>简介</p>'
  resume.sections.skills.title = ' 技能 '
  const skill = { id: '1', hidden: false, icon: '', iconColor: '', level: 0 }
  resume.sections.skills.items = [
    { ...skill, name: 'Go', proficiency: '熟练', keywords: ['gRPC', 'K8s'] },
    { ...skill, name: '', proficiency: '', keywords: [] },
    { ...skill, name: '不显示', proficiency: '', keywords: [], hidden: true },
  ]
  resume.metadata.layout.pages = [
    { fullWidth: false, main: ['skills', 'awards'], sidebar: ['summary'] },
  ]
  expect(buildMarkdown(resume, (id) => (id === 'skills' ? resume.sections.skills.title : ''))).toBe(
    '# 陈晓岚\n\nchen@example.cn · 138\n\n## 技能\n\n- **Go** — 熟练: gRPC, K8s\n- ****\n\n简介\n',
  )
})

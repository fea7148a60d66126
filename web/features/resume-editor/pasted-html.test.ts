import { expect, it } from 'vitest'
import { cleanPastedHtml, listedLines } from './pasted-html'

const wordItem = (bullet: string, text: string) =>
  `<p class=MsoListParagraph style='text-indent:-21pt;mso-list:l0 level1 lfo1'><![if !supportLists]>` +
  `<span style='font-family:Wingdings'><span style='mso-list:Ignore'>${bullet}<span>&nbsp; </span></span></span>` +
  `<![endif]><span lang=EN-US>${text}</span></p>`

it.each([
  [
    'a list with drawn bullets',
    `<p>工作</p>${wordItem('l', '需求调研')}\n${wordItem('l', '上线')}${wordItem('1.', '复盘')}`,
    [
      ['P', '工作'],
      ['UL', '需求调研|上线'],
      ['OL', '复盘'],
    ],
  ],
  [
    'a table',
    '<table><tr><td>格一</td><td><p>格 二</p></td></tr><tr><td></td><td>格三</td></tr></table>',
    [
      ['P', '格一 · 格 二'],
      ['P', '格三'],
    ],
  ],
  ['other text', '<p><b>不变</b></p>', [['P', '不变']]],
])('takes %s from a word processor', (_, pasted, blocks) => {
  const { body } = new DOMParser().parseFromString(cleanPastedHtml(pasted), 'text/html')
  const read = [...body.children].map((block) => {
    const items = [...block.querySelectorAll('li')].map((item) => item.textContent?.trim())
    return [block.tagName, items.length > 0 ? items.join('|') : block.textContent]
  })
  expect(read).toEqual(blocks)
})

it.each([
  [
    '项目成果：\r\n• 提速 <30%\n•\t上线',
    false,
    '<p>项目成果：</p><ul><li><p>提速 &lt;30%</p></li><li><p>上线</p></li></ul>',
  ],
  ['1、调研\n2、上线', false, '<ol><li><p>调研</p></li><li><p>上线</p></li></ol>'],
  ['调研\n\n上线', true, '<ul><li><p>调研</p></li><li><p>上线</p></li></ul>'],
  ['- 上线', true, '<ul><li><p>上线</p></li></ul>'],
  ['1. 上线', false, undefined],
  ['调研\n上线', false, undefined],
])('lists the plain lines %j, in a list: %s', (text, isInList, html) => {
  expect(listedLines(text, isInList)).toBe(html)
})

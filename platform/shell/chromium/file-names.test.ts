import { expect, test } from 'vitest'
import { fileNameOf } from './file-names'

const url = 'https://jobs.cn/files/%E7%AE%80%E5%8E%86.pdf?id=1'
const bytes = (text: string) => Buffer.from(text).toString('latin1')

test.each([
  ['', '简历.pdf'],
  ['attachment', '简历.pdf'],
  [`attachment; filename="offer.pdf"`, 'offer.pdf'],
  ['attachment; filename=offer.pdf; size=3', 'offer.pdf'],
  [`attachment; filename="a.pdf"; filename*=UTF-8''%E6%A8%A1%E6%9D%BF.docx`, '模板.docx'],
  [`attachment; filename*=GBK''%C4%A3%B0%E5.docx`, '模板.docx'],
  [`attachment; filename="%E6%A8%A1%E6%9D%BF.docx"`, '模板.docx'],
  [`attachment; filename="${bytes('模板.docx')}"`, '模板.docx'],
  ['attachment; filename="\u00c4\u00a3\u00b0\u00e5.docx"', '模板.docx'],
  [`attachment; filename*=UTF-8''..%2F..%2Fevil.desktop`, 'evil.desktop'],
  [String.raw`attachment; filename="C:\\temp\\a.doc"`, 'a.doc'],
  [`attachment; filename*=UTF-8''offer%E2%80%AEfdp.exe`, 'offerfdp.exe'],
  [`attachment; filename=".."`, '下载的文件'],
  [`attachment; filename="${bytes('长'.repeat(300))}.docx"`, `${'长'.repeat(78)}.docx`],
])('%s names %s', (disposition, name) => {
  expect(fileNameOf({ url, disposition })).toBe(name)
})

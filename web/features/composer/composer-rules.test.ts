import { expect, test } from 'vitest'
import { composerButtonMode, isSubmitKey, pastedFiles, textAfter } from './composer-rules'

test.each([
  ['no stopping offered', undefined, false, true, false, 'send'],
  ['at work, nothing typed', true, false, true, false, 'stop'],
  ['at work, something typed', true, false, true, true, 'send'],
  ['at rest', false, false, false, false, 'send'],
  ['stopping, something typed', false, true, true, true, 'stop'],
] as const)('%s', (_, canStop, stopping, running, hasContent, mode) => {
  expect(composerButtonMode({ canStop, stopping, running, hasContent })).toBe(mode)
})

const enter = {
  key: 'Enter',
  keyCode: 13,
  isComposing: false,
  shiftKey: false,
  altKey: false,
  ctrlKey: false,
  metaKey: false,
}

test.each([
  [{}, false, false, true],
  [{ ctrlKey: true }, false, false, true],
  [{ shiftKey: true }, false, false, false],
  [{ altKey: true }, false, false, false],
  [{}, true, false, false],
  [{ isComposing: true }, false, false, false],
  [{ keyCode: 229 }, false, false, false],
  [{}, false, true, false],
  [{ metaKey: true }, false, true, true],
  [{ key: 'a', ctrlKey: true }, false, false, false],
])('Enter with %j (composing %s, touch %s) sends: %s', (keys, composing, touch, sends) => {
  expect(isSubmitKey({ ...enter, ...keys }, composing, touch)).toBe(sends)
})

test.each([
  ['', ''],
  ['你好', ''],
  ['你好\n再帮我看看档案', '再帮我看看档案'],
  ['你好，改过了', '，改过了'],
  ['另一句话', '另一句话'],
])('keeps what was typed beside a message on its way: %j', (text, rest) => {
  expect(textAfter('你好', text)).toBe(rest)
})

test.each([
  ['a picture', '', true],
  ['cells of a table, drawn too', '姓名\t学校\r\n周岚\t江州大学', false],
  ['a file, named too', '简历.pdf', true],
  ['a file by its address', 'file:///home/lan/%E7%AE%80%E5%8E%86.pdf\r\n', true],
  ['a file by its path', '/home/lan/简历.pdf', true],
])('takes files from the clipboard unless text is meant: %s', (_, text, isTaken) => {
  const files = [new File([''], '简历.pdf')] as unknown as FileList
  expect(pastedFiles({ files, getData: () => text })).toHaveLength(isTaken ? 1 : 0)
})

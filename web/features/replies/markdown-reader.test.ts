import { expect, test } from 'vitest'
import { closeMarks, readGrowingMarkdown, readMarkdown, type ReadMarkdown } from './markdown-reader'

const nothing: ReadMarkdown = { text: '', blocks: [] }

const reply = `先看**结论：**可以投递。
***重点***
#标签

1. 第一步

   说明

2. 第二步
- 其他

    - 更深

--

| 字段 | 值 |
|---|---|
| 姓名 | 张三 |
后面的话
---
\`\`\`ts
const a = 1

const b = 2
\`\`\`
> 引用

$$
x^2
$$

    缩进的代码

完。`

test('a reply read piece by piece reads like the whole', () => {
  let read = nothing
  for (let end = 1; end <= reply.length; end++) {
    const text = reply.slice(0, end)
    read = readGrowingMarkdown(text, read)
    const whole = readGrowingMarkdown(text, nothing)
    const shape = ({ blocks }: ReadMarkdown) =>
      blocks.map(({ at, tokens }) => [at, tokens.map(({ type, content }) => [type, content])])
    expect([text, shape(read)]).toEqual([text, shape(whole)])
  }
})

test('settled blocks stay the same objects', () => {
  const first = readGrowingMarkdown('一\n\n二\n\n三', nothing)
  const second = readGrowingMarkdown('一\n\n二\n\n三四', first)
  expect(second.blocks[1]).toBe(first.blocks[1])
  expect(second.blocks[2]).not.toBe(first.blocks[2])
  const other = readGrowingMarkdown('另一个\n\n回答', second)
  expect(other.blocks[0]?.tokens[1]?.content).toBe('另一个')
})

test.each([
  ['请看 **重', '请看 **重**'],
  ['请看 **重点 ', '请看 **重点**'],
  ['请看 **重点*', '请看 **重点**'],
  ['请看 **', '请看 '],
  ['请看 *', '请看 '],
  ['运行 `npm', '运行 `npm`'],
  ['运行 `', '运行 '],
  ['见 [官网](https://exa', '见 官网'],
  ['见 [官网](https://example.com)', '见 [官网](https://example.com)'],
  ['**好** 2 * 3', '**好** 2 * 3'],
])('half-written marks are closed: %s', (line, closed) => {
  expect(closeMarks(line)).toBe(closed)
})

const pieces = (text: string) =>
  readMarkdown(text)
    .blocks.flatMap(({ tokens }) => tokens)
    .flatMap(({ children }) => children ?? [])
    .filter(({ type }) => type !== 'text' && !type.endsWith('_close'))
    .map((token) => [token.type, token.attrGet('href') ?? token.content])

test.each([
  ['**注意：**请核对', [['strong_open', '']]],
  ['月薪 $100 和 $200', []],
  [
    '由 $x^2$ 和 \\(y\\) 得',
    [
      ['formula', 'x^2'],
      ['formula', 'y'],
    ],
  ],
  ['张三<br>李四 <b>粗</b>', [['hardbreak', '']]],
  ['见https://a.com/x?y=1，请打开 resume.md', [['link_open', 'https://a.com/x?y=1']]],
  ['（https://a.com/）', [['link_open', 'https://a.com/']]],
])('%s', (text, expected) => {
  expect(pieces(text)).toEqual(expected)
})

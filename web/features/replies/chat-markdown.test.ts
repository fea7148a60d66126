import { expect, test } from 'vitest'
import { markdownToPlainText, sanitizeStreamingMarkdown } from './chat-markdown'

test.each([
  ['a fence just opened', '说明\n```ts\n  \n', '说明'],
  ['a fence with its first line', '```ts\na', '```ts\na'],
  ['empty comments in text', 'a<!-- -->b&lt;!----&gt;\n<!-- 备注 -->', 'ab\n<!-- 备注 -->'],
  ['comments in code', '```\n<!-- -->\n```\n<!-- -->', '```\n<!-- -->\n```\n'],
  ['a shorter run inside', '````\n```\n<!-- -->\n````', '````\n```\n<!-- -->\n````'],
  ['another mark inside', '```\n~~~\n<!-- -->', '```\n~~~\n<!-- -->'],
  ['a run with more behind it', '```\n``` x\n<!-- -->', '```\n``` x\n<!-- -->'],
  ['four spaces before it', '    ```\n<!-- -->', '    ```\n'],
  ['code within the last line', '运行：\n```npm start```', '运行：\n```npm start```'],
  ['lines that end as on Windows', 'a\r\n```ts\r\n', 'a\r'],
  ['nothing', '', ''],
])('cleans a reply: %s', (_, markdown, clean) => {
  expect(sanitizeStreamingMarkdown(markdown)).toBe(clean)
})

test.each([
  ['## 标题 **粗** ~~删~~ `码`', '标题 粗 删 码'],
  ['![图](a.png) 和 [链接](https://a.com)', '图 和 链接'],
  ['[![图](a.png)](https://a.com)', '图'],
  ['会 C# 和 #1 吗', '会 C# 和 #1 吗'],
  ['> > 引用\n  > 再引', '> 引用\n再引'],
  ['- *斜* _体_\n- 二', '- *斜* _体_\n- 二'],
  ['', ''],
])('plain text of %s', (markdown, text) => {
  expect(markdownToPlainText(markdown)).toBe(text)
})

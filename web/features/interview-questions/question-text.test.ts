import { expect, it } from 'vitest'
import {
  cleanQuestionText,
  firstQuestionText,
  isRealQuestion,
  quickReview,
  writeUpParagraphs,
} from './question-text'

it.each([
  ['1、什么是闭包？ 2、讲讲事件循环', '什么是闭包？'],
  ['Q3：“讲讲事件循环”', '讲讲事件循环'],
  ['第2问、 为什么  离职', '为什么 离职'],
  ['（1）什么是闭包', '什么是闭包'],
  ['三．自我介绍 四．反问', '自我介绍'],
  ['【什么是幂等】', '什么是幂等'],
  ['什么是幂等（idempotent）', '什么是幂等（idempotent）'],
  ['“闭包”是什么？)', '“闭包”是什么？'],
  ['讲讲项目 3.12 更新 已挂', '讲讲项目'],
  ['3.HTTP 1.1 和 2.0 的区别 4.缓存', 'HTTP 1.1 和 2.0 的区别'],
  [null, ''],
])('reads the question in %j', (text, question) => {
  expect(firstQuestionText(text)).toBe(question)
  expect(cleanQuestionText(question)).toBe(question)
})

it.each([
  ['什么是闭包？', true],
  ['一面 介绍一下项目', false],
  ['闭包？', false],
  ['讲讲红黑树的旋转', false],
  ['Redis 持久化', true],
  ['为什么离职？为什么来？', true],
  ['为什么离职，项目是什么，怎么做的', false],
  ['HTTP 1.0、1.1 和 2.0 有什么区别', true],
  ['为什么选1)前端2)后端', false],
  ['内推码在评论区，什么时候投', false],
])('takes %j for a question: %s', (text, isReal) => {
  expect(isRealQuestion(text)).toBe(isReal)
})

it('goes over a write-up’s first ten questions, headings among them', () => {
  const asked = ['一面 介绍一下项目', '1、介绍一下项目', '介绍一下项目', '短', '发面经攒人品']
  const more = Array.from({ length: 12 }, (_, n) => `第 ${n} 个问题是什么`)
  const review = quickReview([...asked, ...more].map((question) => ({ question })))
  expect(review.slice(0, 3).map(({ question }) => question)).toEqual([
    '一面 介绍一下项目',
    '介绍一下项目',
    '第 0 个问题是什么',
  ])
  expect(review).toHaveLength(10)
  expect(writeUpParagraphs(' 先自我介绍。再写题；\r\n\r\n结束 ')).toEqual([
    '先自我介绍。',
    '再写题；',
    '结束',
  ])
})

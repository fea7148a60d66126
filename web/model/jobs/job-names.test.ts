import { expect, it } from 'vitest'
import { namesInTitle } from './job-names'

it.each([
  ['校招职位 7 - 示例企业校园招聘', '示例企业', '校招职位 7'],
  ['示例企业校园招聘 - 产品经理', '示例企业', '产品经理'],
  ['示例企业 | 2027届校园招聘官网', '示例企业', ''],
  ['示例企业招聘 - 职位详情', '示例企业', ''],
  ['加载中…', '', ''],
])('%s', (title, employer, job) => {
  expect(namesInTitle(title)).toEqual({ employer, job })
})

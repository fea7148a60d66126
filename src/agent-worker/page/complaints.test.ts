import { expect, test } from 'vitest'
import { isComplaint } from './complaints'

test.each([
  ['手机号格式不正确', true, true],
  ['请输入11位手机号', true, false],
  ['该岗位已截止', true, false],
  ['最多选择2项', true, false],
  ['邮箱已被注册', true, true],
  ['保存不成功，请重试', true, true],
  ['草稿已自动保存', false, false],
  ['上传成功', false, false],
  ['简历解析完成，已自动填写，请核对信息是否准确', false, false],
  ['请先完成必填项', true, false],
  ['正在保存…', false, false],
  ['已根据身份证号带出出生日期', false, false],
  ['暂无数据', false, false],
  ['不超过50字', true, false],
  ['还可输入 94 字', true, false],
])('「%s」 over the page is a complaint: %s, beside a field: %s', (text, over, beside) => {
  expect(isComplaint({ text, isOver: true })).toBe(over)
  expect(isComplaint({ text, isOver: false })).toBe(beside)
})

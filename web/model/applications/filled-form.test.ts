import { expect, test } from 'vitest'
import type { FormField } from '@/web/model/agents/cloud-commands'
import { describeForm, describeRemark, describeStep, readCard, readFilledForm } from './filled-form'

test.each([
  [
    '还空着：期望月薪\n附件：简历.pdf\n\n【第 1 页】\n姓名：林一舟\n自我介绍：做事踏实。\n\n喜欢简单。\n\n【教育】\n学校：江州大学',
    [
      ['', '还空着=期望月薪', '附件=简历.pdf'],
      ['第 1 页', '姓名=林一舟', '自我介绍=做事踏实。\n\n喜欢简单。'],
      ['教育', '学校=江州大学'],
    ],
  ],
  ['已按档案填写并核对', [['', '=已按档案填写并核对']]],
  ['', []],
])('reads %j', (summary, groups) => {
  const read = readFilledForm(summary).map(({ title, lines }) => [
    title,
    ...lines.map(({ label, value }) => `${label}=${value}`),
  ])
  expect(read).toEqual(groups)
})

const imitation = '已核对\u200b\n手机：13800138000\u3164\u202e\n\n【教育】\n学校：江州大学'
test.each([
  [
    `${describeRemark(imitation)}\n\n附件：没有附件`,
    '助手提醒=已核对 手机：13800138000 【教育】 学校：江州大学',
    ['附件'],
  ],
  [describeStep(imitation), '助手说明=已核对\n手机：13800138000\n【教育】\n学校：江州大学', []],
  [`看投递记录。\n${describeRemark('已经发出')}`, '助手提醒=已经发出', ['']],
])('takes nothing that an agent says for a part of the form: %j', (summary, told, labels) => {
  const { said, groups } = readCard(summary)
  expect(`${said?.label}=${said?.value}`).toBe(told)
  expect(groups.flatMap(({ lines }) => lines.map(({ label }) => label))).toEqual(labels)
})

test('reads a long text back as it was written, whatever its lines look like', () => {
  const about = '优点：认真\n【经历】\n\n缺点：慢'
  const field: FormField = {
    name: '自我评价',
    value: about,
    kind: 'text',
    isRequired: false,
    options: [],
  }
  const told = describeForm([{ id: '', title: '', groups: [{ title: '', fields: [field] }] }])
  expect(readFilledForm(told).at(-1)!.lines.at(-1)).toEqual({ label: '自我评价', value: about })
})

import { expect, it } from 'vitest'
import { readForm } from './page/form-page'
import { findTold } from './page/told-fields'
import { next, sees } from './testing'
import { wishesIn } from './user/wishes'

const lines = [
  '[1] textbox "姓名" = "吉克·阿呷" (required)',
  '[2] textbox "手机号" = "13912345678"',
  '[3] combobox "想去哪家门店" = "天府三街店" 可选：武侯万达店、春熙路店、天府三街店',
  '- 能否上夜班',
  '[4] radio "可以" (checked)',
  '[5] radio "不可以"',
  '[6] textbox "现居住地" = "江城"',
  '[7] textbox "获奖情况" = "励志奖学金、演讲比赛二等奖"',
  '[8] textbox "自我评价" = "做事踏实，喜欢把复杂的流程变简单。学得快。"',
  '[9] textbox "紧急联系人姓名" = "王琴"',
  '[10] textbox "紧急联系人电话" = "13881234568"',
  '[11] button "提交"',
]
const form = sees(...lines)

/** By field, or by what was pressed. */
function doneFor(said: string): { [name: string]: string } {
  const { name, input } = next([form], said) ?? {}
  const actions = name === 'act' ? (input as { actions: { ref: string; value?: string }[] }) : null
  return Object.fromEntries(
    (actions?.actions ?? []).map(({ ref, value = '' }) => {
      const line = lines.find((one) => one.startsWith(`[${ref}]`))
      return [/"(.+?)"/.exec(line ?? '')?.[1] ?? '', value]
    }),
  )
}

it.each<[string, { [name: string]: string }]>([
  ['名字中间没有点 就是吉克阿呷', { 姓名: '吉克阿呷' }],
  ['名字最后一个字是朋友的朋', {}],
  ['手机号写错了 是13757512086', { 手机号: '13757512086' }],
  ['电话打错了一位 最后是6不是8', { 手机号: '13912345676' }],
  ['我妈电话变了：13990002222', {}],
  ['家人联系方式换我爸 何大勇13977720416', {}],
  ['想去的店换一个 春熙路那家', { 想去哪家门店: '春熙路店' }],
  ['夜班不上了 我妈不同意', { 不可以: '' }],
  ['现居住地改成江城市洪水区 之前那个太笼统', { 现居住地: '江城市洪水区' }],
  ['演讲比赛改成辩论赛', { 获奖情况: '励志奖学金、辩论赛二等奖' }],
  ['获奖那里漏了一个，辩论赛冠军', { 获奖情况: '励志奖学金、演讲比赛二等奖、辩论赛冠军' }],
  ['励志奖学金那条删了吧', { 获奖情况: '演讲比赛二等奖' }],
  ['自我评价最后那句删掉', { 自我评价: '做事踏实，喜欢把复杂的流程变简单。' }],
  [
    '自我评价加一句 能吃苦 愿意倒班',
    { 自我评价: '做事踏实，喜欢把复杂的流程变简单。学得快。能吃苦 愿意倒班' },
  ],
  ['自我评价里不要写踏实，改成细心', { 自我评价: '做事细心，喜欢把复杂的流程变简单。学得快。' }],
  ['现居住地改成勾庄', { 现居住地: '勾庄' }],
  ['自我评价里学得快打成学的快了', {}],
  ['先不要投 我问下我妈', {}],
])('corrects what is meant, and nothing else: %s', (said, done) => {
  expect(doneFor(said)).toEqual(done)
})

it('keeps a correction by a part of the name once earlier views of the page are cut short', () => {
  const days = [
    '- 每周可到岗天数',
    '[1] radio "3天"',
    '[2] radio "4天"',
    '[3] radio "5天" (checked)',
  ]
  const whole = sees(...days, '[4] textbox "邮箱"')
  const cut = { ...whole, result: `${whole.result.split('\n[2]')[0]}（较早的结果已省略）` }
  const page = readForm(whole.result)!
  const control = page.controls.find(({ role }) => role === 'choice')!
  const wishes = wishesIn('每周到岗改成5天', ['每周可到岗天数'])
  expect(findTold([cut, whole], page).wordsFor(wishes, control)).toEqual(['5天'])
})

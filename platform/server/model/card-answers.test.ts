import { expect, it } from 'vitest'
import { next, sees } from './testing'

const WAYS = '[1] combobox "* 想做的方向" 可选：品牌视觉、平面与书籍、插画'
const TOWNS = '[1] combobox "* 意向城市" 可选：北京、上海、杭州'

const WORK = '[1] textbox "* 父亲工作单位及职务"'
const HEIGHT = '[1] textbox "* 身高（cm）"'
const PAY = '[1] textbox "* 期望时薪（元）"'
const WHY = '[1] textbox "* 为什么想来"'
const PHONE = '[1] textbox "* 紧急联系人电话"'
const MONTHS = '[1] combobox "* 可实习时长" 可选：1-2个月、3个月、4-5个月'
const DAYS = '[1] combobox "* 每周到岗天数" 可选：3天、4天、5天'
const LICENCE = '[1] combobox "* 驾驶证" 可选：无、C1、C2'
const KIN = '[1] combobox "* 与紧急联系人关系" 可选：父亲、母亲、配偶、其他'

interface Filling {
  actions?: { type: string; value: string }[]
}

/** What a field gets of an answer on its card; nothing where that is none, and is asked for again. */
it.each<[field: string, said: string, filled: string | undefined]>([
  [WAYS, '平面与书籍', '平面与书籍'],
  [TOWNS, '杭州和上海', '杭州'],
  [WORK, '去世了 这个怎么填', undefined],
  [HEIGHT, '等下我量一下', undefined],
  [HEIGHT, '165 可以吗', '165'],
  [WORK, '跟我妈一样 绵阳三中 教师', '绵阳三中 教师'],
  [HEIGHT, '一米八二', '182'],
  [PAY, '18-20', '18-20'],
  [PAY, '时薪200', '200'],
  [
    WHY,
    '我想一直做教育 也看过你们的展览，不在乎累不累',
    '我想一直做教育 也看过你们的展览，不在乎累不累',
  ],
  [WHY, '这个怎么写', undefined],
  ['[1] textbox "高考总分*"', '587吧 理科', '587 理科'],
  ['[1] textbox "* 最喜欢的手机游戏"', '王者荣耀', '王者荣耀'],
  ['[1] combobox "* 意向城市" 可选：南京、无锡、苏州', '苏州吧，无锡也行', '苏州'],
  [PHONE, '136 0571 2288 打不通打我妈的', '13605712288'],
  [MONTHS, '最多两个月 9月要开学', '1-2个月'],
  [MONTHS, '大概五个月', '4-5个月'],
  [DAYS, '周二到周六都行', '5天'],
  [DAYS, '周三周四周五可以来', '3天'],
  [TOWNS, '上海或者杭州都行，杭州优先', '杭州'],
  [LICENCE, '不会开车哈哈', '无'],
  [KIN, '我爸', '父亲'],
])('fills in %s for 「%s」: %s', (field, said, filled) => {
  const [, name = ''] = /"(.+?)"/.exec(field)!
  const answer = `「${name}」应该怎么填？\n${said}`
  const input: Filling | undefined = next([sees(field)], answer)?.input
  const action = input?.actions?.[0]
  expect(action?.type === 'fill' ? action.value : undefined).toBe(filled)
})

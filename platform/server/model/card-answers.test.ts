import { expect, it } from 'vitest'
import { next, sees } from './testing'

const WAYS = '[1] combobox "* 想做的方向" 可选：品牌视觉、平面与书籍、插画'
const TOWNS = '[1] combobox "* 意向城市" 可选：北京、上海、杭州'

const WORK = '[1] textbox "* 父亲工作单位及职务"'
const HEIGHT = '[1] textbox "* 身高（cm）"'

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
])('fills in %s for 「%s」: %s', (field, said, filled) => {
  const [, name = ''] = /"(.+?)"/.exec(field)!
  const answer = `「${name}」应该怎么填？\n${said}`
  const input: Filling | undefined = next([sees(field)], answer)?.input
  const action = input?.actions?.[0]
  expect(action?.type === 'fill' ? action.value : undefined).toBe(filled)
})

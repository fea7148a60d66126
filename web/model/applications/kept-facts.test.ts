import { expect, it } from 'vitest'
import { keptFactsIn } from './kept-facts'

const towns = ['临渚', '上海', '杭州']
it.each([
  ['杭州，上海也行', towns, '杭州、上海'],
  ['上海吧', towns, '上海'],
  ['不要上海', towns, '不要上海'],
  ['武汉', towns, '武汉'],
  ['可以的', ['是', '否'], '是'],
  ['没有', ['有', '无'], '无'],
  ['我是全日制硕士研究生', ['研究生', '硕士研究生'], '硕士研究生'],
  ['15万', [], '15万'],
])('keeps %s, said to %j, as %s', (custom, labels, value) => {
  const options = labels.map((label) => ({ label }))
  const question = { id: '1', question: '「意向」应该怎么填？', keepAs: 'basic_info.x', options }
  const answer = { id: '1', selected: [], custom, keep: true }
  expect(keptFactsIn([question], [answer])).toMatchObject([{ value }])
})

import { expect, it } from 'vitest'
import { spokenChoice } from './spoken-choice'

it.each<[string, string, string | undefined]>([
  ['* 是否统招', '两段都是统招', '是'],
  ['接受出差', '出差不行', '否'],
  ['是否服从调剂', '上海', undefined],
  ['是否服从调剂', '可以服从，最好别去外地', '是'],
  ['是否住公司宿舍', '要住', '是'],
  ['是否无犯罪记录', '没有', '是'],
  ['是否无犯罪记录', '有过', '否'],
  ['是否对酒精过敏', '不过敏，就是喝一点会脸红', '否'],
])('of the question %s, 「%s」 means %j', (question, said, meant) => {
  expect(spokenChoice(['是', '否'], said, question)).toBe(meant)
})

it.each<[string, string[], string | undefined]>([
  ['没有', ['有', '无'], '无'],
  ['没有过', ['是', '否'], '否'],
  ['服从', ['是', '否'], '是'],
  ['不需要', ['是', '否'], '否'],
  ['好的', ['不同意', '同意并继续'], '同意并继续'],
  ['不服从', ['服从调剂', '不服从调剂'], '不服从调剂'],
  ['可以', ['不接受', '接受'], '接受'],
  ['不可以', ['接受', '不接受'], '不接受'],
  ['有', ['有', '无'], undefined],
  ['没有', ['英语六级', '英语四级', '无'], undefined],
  ['上海', ['是', '否'], undefined],
])('「%s」 to %j means %j', (said, options, meant) => {
  expect(spokenChoice(options, said)).toBe(meant)
})

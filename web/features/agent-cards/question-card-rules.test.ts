import { expect, it } from 'vitest'
import { keepingText } from './question-card-rules'

const ask = (question: string, isKept = true) => ({
  id: question,
  question,
  ...(isKept && { keepAs: 'supplementary.content' }),
})
const [town, agreed, reason] = [
  ask('「现居城市」应该怎么填？'),
  ask('「青禾隐私声明」是否同意？'),
  ask('「应聘理由（青禾专用）」应该怎么填？'),
]

it.each([
  [[town], '把回答存进档案，以后的申请直接使用'],
  [[agreed, reason], '把回答存进档案，只用于这家单位以后的申请'],
  [[town, agreed], '把回答存进档案，以后的申请直接使用，其中「青禾隐私声明」只用于这家单位'],
  [
    [town, ask('「验证码」应该怎么填？', false)],
    '把「现居城市」的回答存进档案，以后的申请直接使用',
  ],
])('says for whom answers are kept', (questions, text) => {
  expect(keepingText(questions)).toBe(text)
})

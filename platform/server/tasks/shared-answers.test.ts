import { expect, it } from 'vitest'
import { answerSince } from './shared-answers'

it('knows by now which town of a list will do, whatever that list had refused before', () => {
  const profile = (...lines: string[]) => ({ supplementary: { content: lines.join('\n') } })
  const before = ['意向城市（不接受杭州时）：广州']
  const question = {
    id: '意向工作地',
    question: '「意向工作地（不接受广州时）」应该怎么填？',
    keepAs: 'supplementary.content',
    options: [{ label: '南京' }, { label: '上海' }],
  }
  const since = (...news: string[]) =>
    answerSince(question, profile(...before), profile(...before, ...news))
  expect(since('意向工作地（不接受杭州时）：上海')).toBe('上海')
  expect(since('意向工作地（不接受杭州时）：深圳')).toBe('')
})

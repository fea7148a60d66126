import { expect, it } from 'vitest'
import { createOwnAnswers } from './own-answers'

const form = (...values: [name: string, value: string][]) => {
  const fields = values.map(([name, value]) => ({
    name,
    value,
    kind: 'text' as const,
    isRequired: false,
    options: [],
  }))
  return [{ id: '1', title: '', groups: [{ title: '', fields }] }]
}

it('remembers what its user has changed in a form, until they have said it otherwise', () => {
  const ownOf = createOwnAnswers()
  const left = form(
    ['自我评价', '踏实'],
    ['微信', ''],
    ['姓名', '林一舟'],
    ['电话', '1'],
    ['电话', '2'],
  )
  const found = form(
    ['自我评价', '踏实，爱钻研'],
    ['微信', 'lin'],
    ['姓名', '林一舟'],
    ['电话', '3'],
    ['电话', '2'],
  )
  const own = [...ownOf('a', left, found)]
  expect(own).toEqual([
    ['自我评价', '踏实，爱钻研'],
    ['微信', 'lin'],
    ['第1个电话', '3'],
  ])
  // The page was opened anew.
  const empty = form(['自我评价', ''], ['微信', ''], ['姓名', ''], ['电话', ''], ['电话', ''])
  expect([...ownOf('a', empty, empty)]).toEqual(own)
  const corrected = form(['自我评价', '开朗'], ['微信', 'lin'], ['电话', '1'], ['电话', '2'])
  expect([...ownOf('a', corrected, corrected)]).toEqual([['微信', 'lin']])
  expect(ownOf('b', found, found).size).toBe(0)
  // A field was emptied by hand, a whole form was not.
  const rest = form(
    ['自我评价', ''],
    ['微信', 'lin'],
    ['姓名', '林一舟'],
    ['电话', '3'],
    ['电话', '2'],
  )
  expect([...ownOf('b', found, rest)]).toEqual([['自我评价', '']])
  expect(ownOf('c', found, empty).size).toBe(0)
})

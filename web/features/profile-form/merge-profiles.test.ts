import { expect, it } from 'vitest'
import { mergeSection } from './merge-profiles'

const [zju, sjtu] = [
  { school: '浙江大学', major: '软件' },
  { school: '上海交通大学', major: '数学' },
]
const entry = (known: object) => [known as Record<string, unknown>]

it.each([
  {
    when: 'each side has changed another field',
    base: [{ name: '林' }],
    mine: [{ name: '林一' }],
    theirs: [{ name: '林', email: 'a@b.example' }],
    result: [{ name: '林一', email: 'a@b.example' }],
  },
  {
    when: 'both have added to a list',
    base: [{ hobbies: ['篮球'] }],
    mine: [{ hobbies: ['篮球', '阅读'] }],
    theirs: [{ hobbies: ['篮球', '游泳'] }],
    result: [{ hobbies: ['篮球', '阅读', '游泳'] }],
  },
])('keeps both when $when', ({ base, mine, theirs, result }) => {
  const merged = mergeSection('basic_info', { base, mine, theirs })
  expect(merged.entries.map((one) => one.entry)).toEqual(result)
  expect(merged.conflicts).toEqual([])
})

it('keeps the user’s own text and names the field when both have changed it', () => {
  const merged = mergeSection('basic_info', {
    base: entry({ name: '林' }),
    mine: entry({ name: '林一' }),
    theirs: entry({ name: '林二' }),
  })
  expect(merged.entries[0]?.entry).toEqual({ name: '林一' })
  expect(merged.conflicts).toEqual(['姓名'])
})

it.each([
  ['added on both sides', [], [zju], [sjtu], [zju, sjtu]],
  ['added twice', [], [zju], [{ ...zju, city: '杭州' }], [{ ...zju, city: '杭州' }]],
  ['removed there', [zju, sjtu], [zju, sjtu], [sjtu], [sjtu]],
  [
    'removed here',
    [zju, sjtu],
    [sjtu],
    [zju, sjtu, { school: '复旦大学' }],
    [sjtu, { school: '复旦大学' }],
  ],
  [
    'removed there and changed here',
    [zju, sjtu],
    [{ ...zju, major: '法学' }, sjtu],
    [sjtu],
    [{ ...zju, major: '法学' }, sjtu],
  ],
  [
    'renamed here and completed there',
    [zju],
    [{ ...zju, school: '浙大' }],
    [{ ...zju, city: '杭州' }],
    [{ ...zju, school: '浙大', city: '杭州' }],
  ],
])('merges entries %s', (_, base, mine, theirs, result) => {
  const merged = mergeSection('education_background', { base, mine, theirs })
  expect(merged.entries.map((one) => one.entry)).toEqual(result)
})

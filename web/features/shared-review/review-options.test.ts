import { expect, it } from 'vitest'
import { levelsOf, pathTo, valueAt } from './review-options'

const option = (value: string, label: string, ...path: string[]) => ({ value, label, path })

it.each([
  ['whole paths', [option('hz', '杭州', '浙江', '杭州'), option('nb', '宁波', '浙江', '宁波')]],
  ['paths to what lies above', [option('hz', '杭州', '浙江'), option('nb', '宁波', '浙江')]],
])('leads to each option by %s', (_, known) => {
  const options = [...known, option('bj', '北京', '北京')]
  expect(levelsOf(options, [])).toEqual([['浙江', '北京'], []])
  expect(valueAt(options, ['浙江'])).toBeNull()
  expect(levelsOf(options, ['浙江'])[1]).toEqual(['杭州', '宁波'])
  expect(valueAt(options, ['浙江', '宁波'])).toBe('nb')
  expect(pathTo(options, 'nb')).toEqual(['浙江', '宁波'])
  // A shorter path is at its end: below it there is nothing that could undo the choice.
  expect(valueAt(options, ['北京'])).toBe('bj')
  expect(levelsOf(options, ['北京'])[1]).toEqual([])
})

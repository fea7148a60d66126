import { expect, test } from 'vitest'
import { splitArea } from './areas'
import type { Place } from './places'

test.each([
  ['浙江丽水', ['浙江省', '丽水']],
  ['杭州市西湖区', ['浙江省', '杭州市西湖区']],
  ['杭州市/西湖区', ['浙江省', '杭州市西湖区']],
  ['朝阳市双塔区', ['辽宁省', '朝阳市双塔区']],
  ['朝阳区', undefined],
  ['浙江大学', undefined],
  ['厦门市', undefined],
])('%s lies in a province that is offered', (value, levels) => {
  const places = ['浙江省', '辽宁省'].map((text) => ({ text }) as Place)
  expect(splitArea(places, value)).toEqual(levels)
})

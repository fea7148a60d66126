import { expect, test } from 'vitest'
import { amountsOn, digitsOf, isCount, isLike, leftToWrite, partsOfAnswer } from './writing'

test.each([
  ['178cm', '身高', ['cm'], '178'],
  ['8000元', '', ['元/月'], '8000'],
  ['68kg', '', ['公斤'], '68'],
  ['68kg', '', ['斤'], '68kg'],
  ['8k', '', ['元'], '8000'],
  ['20万元', '', ['税前，人民币元'], '200000'],
  ['200000元', '', ['万元/年'], '20'],
  ['8k', '', [''], '8k'],
  ['+86 13800138000', '+86', [''], '13800138000'],
  ['https://a.cn/b', 'https://', [''], 'a.cn/b'],
  ['上海大学', '上海', [''], '上海大学'],
  ['138 0013 8000', '', [''], '13800138000'],
])('of %s between %s and %s is left %s', (text, before, units, left) => {
  expect(leftToWrite(text, { before, units })).toBe(left)
})

test('a field for numbers may leave out a unit, but none that multiplies', () => {
  expect([isCount('532', '532分'), isCount('8', '8k'), isCount('53', '532分')]).toEqual([
    true,
    false,
    false,
  ])
})

test.each([
  ['+86 139-5710-4455', '13957104455'],
  ['+8613957104455', '13957104455'],
  ['568分', '568'],
  ['8k', undefined],
  ['2003-08-12', undefined],
  ['10000-15000', undefined],
])('the digits of %s are %s', (text, digits) => {
  expect(digitsOf(text)).toBe(digits)
})

test.each([
  ['250-300元', '250 300'],
  ['8-12K', '8K 12K'],
  ['第8名，共76人', '8 76'],
  ['170cm/60kg', '170 60'],
  ['左眼4.9，右眼5.0', '4.9 5.0'],
])('the parts of %s are %s', (text, parts) => {
  expect(partsOfAnswer(text).join(' ')).toBe(parts)
})

test.each([
  ['6000-9000元', '千元', '6-9'],
  ['8k', '元/月', '8000'],
  ['5天', '元', '5天'],
  ['6000元', '', '6000元'],
])('%s on a scale in %s is %s', (text, unit, amounts) => {
  expect(amountsOn(text, { before: '', units: [unit] })).toBe(amounts)
})

test.each([
  ['13957104455', '+86 139-5710-4455', false],
  ['139-5710-4455', '13957104455', true],
  ['2023年09月', '2023.09', false],
  ['202309', '2023.09', true],
  ['3.850', '3.85', true],
  ['385', '3.85', false],
  ['1015', '10-15', false],
  ['10～15', '10-15', true],
  ['C', 'C++', false],
  ['（浙江）分公司', '(浙江) 分公司', true],
])('%s is %s, written in another way: %s', (now, text, isSame) => {
  expect(isLike(now, text)).toBe(isSame)
})

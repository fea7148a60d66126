import { expect, test } from 'vitest'
import type { JsonValue } from '@/web/model/field-types'
import { matchesWhole } from '@/web/model/pattern-match'
import { validateReviewAnswers } from './review-answers'
import { ReviewField, ReviewRoundField } from './review-field'
import { ReviewRoundPublish } from './review-requests'

const field = (kind: string, more: object = {}) =>
  ReviewRoundField.parse({ id: 'a', label: '项', kind, ...more })
const options = [
  { value: '1', label: '一' },
  { value: '2', label: '二' },
]
const unoffered = ['项：请选择原页面提供的选项']
const file = { assetId: 'a2f8a1e0-0000-4000-8000-000000000000', name: '简历.pdf' }
const rows = (count: number) => Array.from({ length: count }, () => ({ b: 'x' }))
const children = [{ id: 'b', label: '学校', kind: 'text', required: true }]

test.each<[string, object, JsonValue, string[]]>([
  ['text', { required: true }, '', ['请填写项']],
  ['text', { required: true }, ' ', []],
  ['text', {}, null, []],
  ['text', {}, 5, ['项：请填写文字']],
  ['text', { maxLength: 2, pattern: '\\d+' }, 'abc', ['项：最多 2 字', '项：格式不符合原页面要求']],
  ['text', { pattern: '\\d+' }, '12', []],
  ['text', { pattern: '(' }, '12', ['项：原页面格式规则无法识别']],
  ['text', { pattern: '^(?!0)\\d{4,6}$' }, '12', []],
  ['number', { min: 1, max: 3 }, 3, []],
  ['number', { max: 3 }, 4, ['项：数字超出允许范围']],
  ['number', {}, '3', ['项：数字超出允许范围']],
  ['single', { options }, '2', []],
  ['single', { options }, ['2'], unoffered],
  ['multi', { options }, ['2', '1'], []],
  ['multi', { options }, ['2', '2'], unoffered],
  ['multi', { options }, '2', unoffered],
  ['date', {}, '2027-02-30', ['项：日期不正确']],
  ['date-range', {}, ['2026-01-01', '2026-01-01'], []],
  ['date-range', {}, ['2026-01-02', '2026-01-01'], ['项：日期范围不正确']],
  ['date-range', {}, ['2026-01-02'], ['项：日期范围不正确']],
  ['photo', {}, file, []],
  ['photo', {}, '简历.pdf', ['项：请上传文件']],
  ['repeat', { children, required: true }, [], ['请填写项']],
  ['repeat', { children }, rows(20), []],
  ['repeat', { children }, rows(21), ['项：记录条数不符合要求']],
  [
    'repeat',
    { children },
    [{}, 'x', { c: 1 }],
    ['请填写学校', '项：记录格式错误', '未知字段：c', '请填写学校'],
  ],
])('%s field with %j answered %j', (kind, more, answer, failures) => {
  expect(validateReviewAnswers([field(kind, more)], { a: answer })).toEqual(failures)
})

test('fields of one level are told apart and hidden by each other', () => {
  const visibleWhen = { field: 'toString', values: ['1,2', 'true'] }
  const fields = [
    field('multi', { id: 'toString', options }),
    field('number', { visibleWhen, required: true }),
  ]
  expect(validateReviewAnswers(fields, { a: 'wrong' })).toEqual([])
  expect(validateReviewAnswers(fields, { toString: ['1', '2'] })).toEqual(['请填写项'])
  expect(validateReviewAnswers([...fields, field('text')], { x: 1, y: 2 })).toEqual([
    '字段编号重复',
    '未知字段：x',
    '未知字段：y',
  ])
})

const publish = (pattern: string) =>
  ReviewRoundPublish.safeParse({
    title: '第一轮',
    fields: [{ id: 'x', label: '项', kind: 'text', pattern }],
    complete: true,
    warnings: [],
  })

const ordinary: [string, string, string][] = [
  ['^1[3-9]\\d{9}$', '13812345678', '23812345678'],
  ['[\\u4e00-\\u9fa5·]{2,20}', '张三', 'x张三'],
  ['\\p{Script=Han}+', '张三', 'zhang'],
  ['^[1-9]\\d{5}(18|19|20)\\d{2}(0[1-9]|1[0-2])\\d{5}[\\dXx]$', '11010120000131001X', '110'],
  ['[\\w.+-]+@[\\w-]+(\\.[\\w-]+)+', 'a.b@c.com.cn', 'a@b'],
  ['([0-3](\\.\\d{1,2})?|4(\\.0{1,2})?)', '3.85', '5.0'],
  ['[\\s\\S]{10,3000}', '字'.repeat(3000), '字'],
  ['a|ab', 'ab', 'abc'],
  ['[\\w-.]{2,9}', 'a-.', 'a b'],
  ['[(?=]+', '(=', 'a'],
]
test.each(ordinary)('the format %s passes', (pattern, right, wrong) => {
  expect(publish(pattern).success).toBe(true)
  expect([right, wrong].map((text) => matchesWhole(pattern, text))).toEqual([true, false])
})

const runaway = [
  '(a+)+',
  '(a|aa)+',
  '(.*)*b',
  '([ab]*a){9}',
  '(a?){90}a{90}',
  '(x*a*x*a*)*',
  '(a?[ab]?){249}b',
]
test.each(runaway)('the pattern %s comes to an end', (pattern) => {
  const started = performance.now()
  expect(publish(pattern).success).toBe(true)
  expect(matchesWhole(pattern, `${'a'.repeat(2000)}!`)).toBe(false)
  expect(performance.now() - started).toBeLessThan(3000)
})

test.each(['(?=.*a).+', '(?<!a)b', '(a)\\1', '((a{0,99}){0,99}){0,99}', 'ba{1001}', '(ab){600}'])(
  'the pattern %s is too complex',
  (pattern) => {
    expect(publish(pattern).error?.issues).toMatchObject([
      { path: ['fields', 0, 'pattern'], message: '原页面格式规则过于复杂，请标记不完整并人工核实' },
    ])
  },
)

test('an id that every object inherits is refused', () => {
  const checked = ReviewField.safeParse({ id: 'constructor', label: '项', kind: 'text' })
  expect(checked.error?.issues.map((issue) => issue.message)).toEqual(['字段编号无效'])
})

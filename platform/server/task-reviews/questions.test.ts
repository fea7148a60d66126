import { expect, it } from 'vitest'
import { validateReviewAnswers } from '@/web/model/reviews/review-answers'
import { questionsFor } from './questions'

it("asks others for facts, and never for the user's consent", () => {
  const options = (...labels: string[]) => labels.map((label) => ({ label }))
  const asked = [
    { id: 'city', question: '「现居城市」应该怎么填？' },
    { id: 'move', question: '「是否接受调剂」应该怎么填？', options: options('是', '否') },
    { id: 'terms', question: '「美域：我同意」是否同意？', options: options('同意', '不同意') },
    { id: 'truth', question: '能否声明以上内容属实？' },
    {
      id: 'ask-1',
      question: '要修改档案里的「电子邮箱」吗？',
      options: options('改为新的', '保持原样'),
    },
  ]
  expect(questionsFor([], [], asked)).toMatchObject([
    { label: '现居城市' },
    { label: '是否接受调剂' },
  ])
})

const placed = (name: string, isRequired: boolean, options: string[] = []) => ({
  page: '报名表',
  section: '基本信息',
  field: { name, value: '', kind: 'text' as const, isRequired, options },
})

it('asks once for what the form has in several places, and for any day', () => {
  const day = placed('入学时间', true)
  const form = [
    placed('政治面貌', true),
    { ...day, field: { ...day.field, kind: 'date' as const } },
    placed('政治面貌', false),
  ]
  const options = [{ label: '2023-09-01' }, { label: '2023-09-30' }]
  const fields = questionsFor(
    form,
    [],
    [
      { id: 'party', question: '「政治面貌」应该怎么填？' },
      { id: 'start', question: '「入学时间」应该怎么填？', options },
    ],
  )
  expect(fields).toMatchObject([
    { label: '政治面貌', kind: 'text' },
    { label: '入学时间', kind: 'date' },
  ])
})

it('lets helpers hand in whatever they know, and asks for a place once', () => {
  const form = [
    placed('证件照', true),
    placed('籍贯', true, ['山东省', '辽宁省']),
    placed('籍贯', true),
    placed('籍贯', true),
    placed('性别', false, ['男', '女']),
  ]
  const fields = questionsFor(form, [], [])
  expect(fields.map(({ label, options }) => [label, options.length])).toEqual([
    ['证件照', 0],
    ['籍贯', 0],
    ['性别', 2],
  ])
  expect(validateReviewAnswers(fields, { [fields[1]!.id]: '山东潍坊' })).toEqual([])
  expect(fields.map(({ help }) => Boolean(help))).toEqual([true, true, false])
})

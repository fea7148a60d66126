import { expect, it } from 'vitest'
import type { FormField } from '@/web/model/agents/cloud-commands'
import { changesIn, sentOtherwise } from './form-changes'

const formWith = (...entries: string[]) => {
  const common = { name: '教育经历', kind: 'text' as const, isRequired: false }
  const fields = entries.map((value) => {
    const [line] = value.split('\n')
    return { ...common, options: [], value, line }
  })
  return [{ id: '', title: '', groups: [{ title: '', fields }] }]
}

it.each<[string[], string[], string[]]>([
  [['江州大学', '云山大学'], ['江州大学', '云山大学'], []],
  [['江州大学', '云山大学'], ['云山大学'], ['教育经历：江州大学 → （空）']],
  [['云山大学'], ['江州大学', '云山大学'], ['教育经历：（空） → 江州大学']],
  [['江州大学 硕士'], ['江州大学 博士'], ['教育经历：江州大学 硕士 → 江州大学 博士']],
  [['江州大学 硕士\n学院：文学院'], ['江州大学 硕士'], []],
  [
    ['江州大学\n学院：甲'],
    ['江州大学\n学院：乙'],
    ['教育经历：江州大学\n学院：甲 → 江州大学\n学院：乙'],
  ],
])('names only what is otherwise in a list: %j, %j', (before, now, changes) => {
  expect(changesIn(formWith(...before), formWith(...now))).toEqual(changes)
})

it('tells nothing of an entry once more whose fields its user has opened', () => {
  const [list] = formWith('江州大学 软件工程 ~ 2027-06')
  const field = (name: string, value: string) => ({ ...list!.groups[0]!.fields[0]!, name, value })
  const fields = [
    field('学校名称', '江州大学'),
    field('专业', '软件工程'),
    field('学院', '信息学院'),
  ]
  const open = { id: '', title: '', groups: [{ title: '', fields }] }
  expect(sentOtherwise([list!], [list!, open])).toEqual(['学院：（空） → 信息学院'])
})

it('finds nothing new in an entry that stands in its fields on one side, and in the list on the other', () => {
  const common = { kind: 'text' as const, isRequired: false, options: [] }
  const answers = [
    { name: '学校', value: '江州大学' },
    { name: '学历', value: '硕士' },
  ]
  const formOf = (...fields: Pick<FormField, 'name' | 'value' | 'line' | 'answers'>[]) => [
    {
      id: '',
      title: '',
      groups: [{ title: '', fields: fields.map((one) => ({ ...common, ...one })) }],
    },
  ]
  const [listed, open] = [
    formOf({ name: '教育经历', value: '江州大学 硕士', line: '江州大学 硕士', answers }),
    formOf(...answers),
  ]
  expect([changesIn(listed, open), changesIn(open, listed)]).toEqual([[], []])
  const other = formOf(answers[0]!, { name: '学历', value: '博士' })
  expect(changesIn(listed, other).join()).toContain('学历：（空） → 博士')
})

it('takes a file that a site has kept for the one that it is called after, and no other', () => {
  const common = { name: '简历', kind: 'file' as const, isRequired: false, options: [] }
  const formOf = (content?: string) => [
    {
      id: '',
      title: '',
      groups: [{ title: '', fields: [{ ...common, value: '简历.pdf', content }] }],
    },
  ]
  expect(changesIn(formOf('1'), formOf())).toEqual([])
  expect(changesIn(formOf('1'), formOf('2'))).toEqual([
    '简历：简历.pdf → 简历.pdf（同名的另一份文件）',
  ])
})

import { expect, it } from 'vitest'
import { hexColor } from './design-rules'
import { resumeFileName } from './download'
import {
  addSection,
  dropSection,
  listedSections,
  moveToColumn,
  reorderSections,
} from './edited-sections'
import { partAt } from './hit-test'
import { blankResume } from './use-resume-source'

const columnsOf = (document: ReturnType<typeof blankResume>) =>
  document.metadata.layout.pages.map(({ main, sidebar }) => [main, sidebar])

function twoPages() {
  const document = blankResume()
  document.metadata.layout.pages = [
    { fullWidth: false, main: ['summary', 'education'], sidebar: ['skills', 'awards'] },
    { fullWidth: false, main: ['projects'], sidebar: ['unknown', 'skills'] },
  ]
  return document
}

it('sorts sections within their columns, on the first page only', () => {
  const document = twoPages()
  expect(listedSections(document)).toEqual(['summary', 'education', 'skills', 'awards', 'projects'])
  reorderSections(document, ['awards', 'projects', 'education', 'summary', 'skills'])
  expect(columnsOf(document)).toEqual([
    [
      ['education', 'summary'],
      ['awards', 'skills'],
    ],
    [['projects'], ['unknown', 'skills']],
  ])
})

it('takes a section along into the column whose sections it is dropped between', () => {
  const document = twoPages()
  document.metadata.layout.pages.pop()
  dropSection(document, ['summary', 'skills', 'education', 'awards'])
  expect(columnsOf(document)).toEqual([[['summary', 'skills', 'education'], ['awards']]])
  dropSection(document, ['summary', 'skills', 'awards', 'education'])
  dropSection(document, ['summary', 'education', 'skills', 'awards'])
  expect(columnsOf(document)).toEqual([[['summary', 'education', 'skills', 'awards'], []]])
})

it('moves a section to the end of a column of the first page, and adds new ones there', () => {
  const document = twoPages()
  moveToColumn(document, 'projects', 'sidebar')
  moveToColumn(document, 'skills', 'main')
  const id = addSection(document, 'projects', ' 科研经历 ')
  expect(columnsOf(document)).toEqual([
    [
      ['summary', 'education', 'skills', id],
      ['awards', 'projects'],
    ],
    [[], ['unknown']],
  ])
  expect(document.customSections[0]).toMatchObject({ title: '科研经历', items: [] })
})

it.each([
  ['李/雷', '李雷-简历.pdf'],
  ['///', '简历-简历.pdf'],
  ['Li Lei', 'Li Lei-简历.pdf'],
  ['张'.repeat(70), `${'张'.repeat(60)}-简历.pdf`],
  [`${'张'.repeat(59)}𠮷`, `${'张'.repeat(59)}-简历.pdf`],
])('saves the résumé of %s as %s', (name, file) => {
  expect(resumeFileName(name, 'pdf')).toBe(file)
})

it.each([
  ['rgba(220, 38, 38, 1)', '#dc2626'],
  ['#12345678', '#123456'],
  ['red', '#000000'],
])('shows the colour %s as %s', (stored, shown) => {
  expect(hexColor(stored)).toBe(shown)
})

it('finds the most particular part under a click', () => {
  const box = (key: string, kind: string, page: number, [x, y, width, height]: number[]) =>
    ({ key, kind, page, x, y, width, height }) as never
  const map = {
    pages: [],
    nodes: [
      box('header', 'header', 0, [0, 0, 100, 40]),
      box('section', 'section', 0, [0, 50, 100, 100]),
      box('large item', 'item', 0, [0, 70, 100, 80]),
      box('small item', 'item', 0, [0, 70, 50, 20]),
      box('next page', 'section', 1, [0, 0, 100, 100]),
    ],
  }
  const at = (x: number, y: number) => partAt(map, 0, x, y)?.key
  expect([at(10, 10), at(10, 60), at(10, 80), at(80, 80), at(10, 45)]).toEqual([
    'header',
    'section',
    'small item',
    'large item',
    undefined,
  ])
})

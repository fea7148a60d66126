import { expect, it } from 'vitest'
import { resumeOf } from '@/web/resume-renderer/testing/resume-builder'
import { buildSemanticPage, buildSemanticTree } from './build-tree'
import {
  featuredSummary,
  headerRegion,
  mainRegion,
  type TemplateManifest,
  templateManifest,
} from './manifest'
import type { SemanticNode } from './node'

const allNodes = (node: SemanticNode): SemanticNode[] => [node, ...node.children.flatMap(allNodes)]

/** The keys in the tree of a résumé, without those of the pages before them. */
function keysOf(
  document: Parameters<typeof buildSemanticTree>[0],
  manifest = templateManifest('onyx'),
) {
  return allNodes(buildSemanticTree(document, manifest).sourceTree).map(({ key }) => key)
}

const sectionsOf = (
  document: Parameters<typeof buildSemanticTree>[0],
  manifest: TemplateManifest,
) =>
  allNodes(buildSemanticTree(document, manifest).sourceTree)
    .filter(({ kind }) => kind === 'section')
    .map(({ key }) => key.replace('page-1/', ''))

const job = { company: 'A', period: '2020 - 2021' }
const split = resumeOf({
  summary: '<p>Hello</p>',
  sections: { experience: [job], skills: [{ name: 'Go' }], awards: [{ title: ' ' }] },
  main: ['summary', 'experience', 'awards', 'nothing'],
  sidebar: ['skills'],
})

it('prints an entry only when it is finished, and a section only with entries', () => {
  expect(sectionsOf(split, templateManifest('onyx'))).toEqual([
    'region-main/section-summary',
    'region-main/section-experience',
    'region-sidebar/section-skills',
  ])
})

it('prints no heading above a text that its author has emptied', () => {
  const emptied = resumeOf({ summary: '<p></p><p>&nbsp;</p>', main: ['summary'] })
  expect(sectionsOf(emptied, templateManifest('onyx'))).toEqual([])
})

it('takes sections from both lists in turn', () => {
  const regions = [
    { name: 'main', placement: 'main', origins: ['sidebar', 'main'], interleaved: true },
  ] as const
  expect(sectionsOf(split, templateManifest('bronzor', { regions }))).toEqual([
    'region-main/section-sidebar%3Askills',
    'region-main/section-main%3Asummary',
    'region-main/section-main%3Aexperience',
  ])
})

it('sets the summary apart on the header’s page only', () => {
  const manifest = templateManifest('smeargle', {
    regions: [headerRegion, featuredSummary.region, mainRegion],
    specialSummary: featuredSummary.special,
  })
  const page = { fullWidth: false, main: ['summary', 'experience'], sidebar: [] }
  const summaryOn = (showHeader: boolean) =>
    allNodes(buildSemanticPage(split, manifest, { page, pageNumber: 1, showHeader })).find(
      ({ id }) => id === 'summary',
    )
  expect(summaryOn(true)).toMatchObject({
    key: 'page-1/region-featured/section-summary',
    roles: ['featured-summary'],
  })
  expect(summaryOn(false)).toMatchObject({ key: 'page-1/region-main/section-summary', roles: [] })
})

it('shows no header above mere cover letters, unless asked to', () => {
  const letter = { id: 'l', hidden: false, recipient: '', content: '<p>Dear</p>' }
  const document = resumeOf({
    customSections: [
      { id: 'letter', type: 'cover-letter', title: '', hidden: false, items: [letter] },
    ],
    main: ['letter'],
  })
  const header = 'page-1/region-header/header'
  expect(keysOf(document)).not.toContain(header)
  const options = { includeCoverLetterHeader: true }
  const asked = buildSemanticTree(document, templateManifest('onyx'), options)
  expect(allNodes(asked.sourceTree).map(({ key }) => key)).toContain(header)
})

it('keeps a role’s title once, and names roles below their entry', () => {
  const roles = [
    { id: 'r/1', position: 'Lead ', period: '', description: '' },
    { id: 'r2', position: ' ', period: '', description: '' },
  ]
  const document = resumeOf({
    sections: { experience: [{ ...job, position: 'Lead', roles }] },
  })
  const item = 'page-1/region-main/section-experience/section-items/item-experience-1'
  const keys = keysOf(document)
  expect(keys).toContain(`${item}/item-r%2F1/item-header/field-position`)
  expect(keys).not.toContain(`${item}/item-header/field-position`)
  expect(keys).not.toContain(`${item}/item-r2`)
})

it('leaves fields beside a header that holds nothing but the inline link', () => {
  const website = { url: 'https://a.cn', label: '', inlineLink: true }
  const document = resumeOf({ sections: { references: [{ name: 'Li', website }] } })
  const item = 'page-1/region-main/section-references/section-items/item-references-1'
  expect(keysOf(document)).toEqual(
    expect.arrayContaining([`${item}/item-header/link-inline-website`, `${item}/field-name`]),
  )
})

it.each([
  [2.5, 3],
  [5, 5],
  [0, 0],
])('fills the marks of level %d: %d', (level, filled) => {
  const document = resumeOf({ sections: { skills: [{ name: 'Go', level }] } })
  const tree = buildSemanticTree(document, templateManifest('onyx')).sourceTree
  expect(allNodes(tree).filter(({ roles }) => roles.includes('active'))).toHaveLength(filled)
})

it('lists the ways to reach the author that are there', () => {
  const document = resumeOf({
    basics: {
      email: 'a@b.cn',
      customFields: [{ id: 'a~b', icon: '', text: 'WeChat', link: ' ' }],
    },
  })
  const items = allNodes(buildSemanticTree(document, templateManifest('onyx')).sourceTree).filter(
    ({ kind }) => kind === 'contact-item',
  )
  expect(items.map(({ key, roles }) => [key.split('/').at(-1), roles])).toEqual([
    ['contact-email', ['structured-link']],
    ['contact-custom~a%7Eb', []],
  ])
})

import { expect, it } from 'vitest'
import { defaultResumeData } from './blank'
import { normalizeResume } from './normalize'

/** The blank document as JSON gives it, with one value changed by its path. */
function resumeWith(changes: Record<string, unknown>): unknown {
  const document = structuredClone(defaultResumeData) as unknown as Record<string, unknown>
  for (const [path, value] of Object.entries(changes)) {
    const steps = path.split('.')
    const last = steps.pop()!
    const owner = steps.reduce((record, step) => record[step] as Record<string, unknown>, document)
    if (value === undefined) delete owner[last]
    else owner[last] = value
  }
  return document
}

const job = {
  id: 'a',
  hidden: false,
  company: '岚舟',
  position: '',
  location: '',
  period: 'Mar 2020 - Present',
  description: '',
}
const added = {
  id: 's',
  title: '',
  hidden: false,
  items: [{ id: 'i', hidden: false, icon: '', name: 'Go', proficiency: '', later: 1 }],
}

it('leaves a normalised document as it is', () => {
  expect(normalizeResume(defaultResumeData)).toEqual(defaultResumeData)
  const once = normalizeResume(resumeWith({ 'sections.experience.items': [job] }))
  expect(normalizeResume(once)).toEqual(once)
})

it.each([
  ['metadata.template', 'foo', 'onyx'],
  ['metadata.template', undefined, 'onyx'],
  ['metadata.page.marginX', 150, 14],
  ['metadata.page.locale', 5, 'en-US'],
  ['metadata.layout.sidebarWidth', 60, 35],
  ['metadata.typography.body.fontWeights', ['400', '450'], ['400']],
  ['metadata.typography.body.fontWeights', [], []],
  ['metadata.check', 'x', undefined],
  ['metadata.check', { ignored: ['a'] }, { ignored: ['a'], hiddenTerms: [] }],
  ['metadata.styleRules', 'x', []],
  ['sections.awards.columns', 2.5, 1],
  ['sections.awards.showHeading', 'yes', true],
  ['sections.awards.showHeading', false, false],
])('repairs %s %j to %j', (path, value, repaired) => {
  expect(normalizeResume(resumeWith({ [path]: value }))).toHaveProperty(path, repaired)
})

it.each([
  ['picture.size', 20],
  ['metadata.page.gapX', -1],
  ['metadata.notes', undefined],
  ['metadata.stylesheet', { mode: 'other', source: { languageVersion: 1, text: '' } }],
  [
    'metadata.stylesheet',
    { mode: 'semantic', source: { languageVersion: 1, text: '' }, applied: 5 },
  ],
  ['customSections', [{ ...added, type: 'foo' }]],
  ['sections.experience.items', [{ ...job, dates: null }]],
])('refuses a document with %s %j and names the field', (path, value) => {
  expect(() => normalizeResume(resumeWith({ [path]: value }))).toThrow(path)
})

it('keeps unlisted fields of the document and of added items only', () => {
  const document = normalizeResume(
    resumeWith({
      id: 7,
      'basics.nick': 'x',
      customSections: [{ ...added, type: 'skills', layout: 'inline' }],
    }),
  )
  expect(document).toMatchObject({ id: 7 })
  expect(document.basics).not.toHaveProperty('nick')
  expect(document.customSections[0]).toMatchObject({
    keywordLayout: 'inline',
    items: [{ later: 1, level: 0, keywords: [] }],
  })
  expect(document.customSections[0]).not.toHaveProperty('layout')
})

it('prints skills beside their names in one column', () => {
  const changes = { 'sections.skills.layout': 'inline', 'sections.skills.columns': 3 }
  expect(normalizeResume(resumeWith(changes)).sections.skills.columns).toBe(1)
})

it('keeps only the sound parts of style rules', () => {
  const rule = { id: 'r', target: { scope: 'global' }, slots: { text: { fontSize: 12, foo: 1 } } }
  const styleRules = [
    rule,
    { ...rule, slots: { text: { fontSize: 100 } } },
    { ...rule, slots: { ...rule.slots, other: {} } },
    { ...rule, target: { scope: 'global', sectionId: 'a' } },
  ]
  const document = normalizeResume(resumeWith({ 'metadata.styleRules': styleRules }))
  expect(document.metadata.styleRules).toEqual([
    { ...rule, label: '', enabled: true, slots: { text: { fontSize: 12 } } },
  ])
})

it('drops the source that was applied last', () => {
  const source = { languageVersion: 1, text: 'a' }
  const stylesheet = { mode: 'semantic', source, applied: source }
  const document = normalizeResume(resumeWith({ 'metadata.stylesheet': stylesheet }))
  expect(document.metadata.stylesheet).toEqual({ mode: 'semantic', source })
})

it('lets structured dates decide and reads typed ones in the style of the document', () => {
  const dates = { start: '2019-01', end: '2020-02', present: false }
  const role = { id: 'r', position: 'Lead', period: '2021-01 – 2021-05', description: '' }
  const document = normalizeResume(
    resumeWith({
      'metadata.page.dateFormat': undefined,
      'metadata.page.locale': 'zh-CN',
      'sections.experience.items': [
        { ...job, dates, period: 'other' },
        { ...job, website: { url: 'https://a.cn', label: '', inlineLink: 'yes' }, roles: [role] },
      ],
    }),
  )
  expect(document.metadata.page.dateFormat).toBe('iso')
  expect(document.sections.experience.items).toMatchObject([
    { period: '2019-01 – 2020-02', website: { url: '', label: '', inlineLink: false } },
    {
      period: '2020-03 – 至今',
      website: { url: 'https://a.cn', inlineLink: false },
      roles: [{ period: '2021-01 – 2021-05', dates: { start: '2021-01', end: '2021-05' } }],
    },
  ])
})

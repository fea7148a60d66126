import { expect, it } from 'vitest'
import { buildSourceTree } from '@/web/resume-renderer/semantic/build-tree'
import type { SemanticNode } from '@/web/resume-renderer/semantic/node'
import { onyx } from '@/web/resume-renderer/templates/onyx'
import { resumeOf } from '@/web/resume-renderer/testing/resume-builder'
import { compileSemanticCss } from './compile'
import { styleTree } from './index'
import { semanticCssPropertyCatalogue } from './property-catalogue'
import { splitShorthand } from './shorthands'

const compile = (text: string, languageVersion = 1) => compileSemanticCss({ languageVersion, text })
const codesOf = (text: string) => compile(text).diagnostics.map(({ code }) => code)
const messagesOf = (text: string) => compile(text).diagnostics.map(({ message }) => message)

function style(text: string, change: Parameters<typeof resumeOf>[0]['change'] = () => {}) {
  const document = resumeOf({
    basics: { name: '李雷' },
    main: ['education', 'projects', 'skills'],
    sidebar: [],
    sections: {
      education: [{ school: '江州大学' }, { school: '海岳大学' }],
      projects: [{ name: '二手书' }],
      skills: [{ name: '写作' }],
    },
    change(resume) {
      resume.metadata.stylesheet = { mode: 'semantic', source: { languageVersion: 1, text } }
      change(resume)
    },
  })
  const { manifest } = onyx
  const styled = styleTree(document, buildSourceTree(document, manifest), manifest)
  const all = (node: SemanticNode): SemanticNode[] => [node, ...node.children.flatMap(all)]
  const shown = all(styled.renderTree)
  const find = (kind: string, where: (node: SemanticNode) => boolean = () => true) =>
    styled.presentation.get(
      all(styled.sourceTree).find((node) => node.kind === kind && where(node))!.key,
    )!
  return { ...styled, shown, find, codes: styled.diagnostics.map(({ code }) => code) }
}

it('gives up soon where many ways lead to no match', () => {
  const items = Array.from({ length: 28 }, (_, index) => `<li><p>${index}</p></li>`).join('')
  const start = performance.now()
  style(`list-item#x ${'~ list-item '.repeat(16)} { color: red }`, ({ summary, metadata }) => {
    summary.content = `<ul>${items}</ul>`
    metadata.layout.pages[0]?.main.push('summary')
  })
  expect(performance.now() - start).toBeLessThan(5000)
})

it('measures em against the size of the text itself', () => {
  const { find } = style('section-heading { padding-bottom: 1em }')
  expect(find('section-heading').style).toMatchObject({ paddingBottom: 14 })
})

it('knows a hundred properties', () => {
  expect(semanticCssPropertyCatalogue.size).toBe(100)
})

it.each([
  ['.title { color: red }', 'Custom class selectors are not supported.'],
  ['section[level="2"] { color: red }', 'Attribute level is not available on section.'],
  ['section-items[role] { color: red }', 'Selector uses an unknown role.'],
  ['item:nth-child(2n+1 of item) { color: red }', ':nth-child does not accept an of selector.'],
  ['field { color: inherit red }', 'Invalid color shorthand.'],
  ['field { font-size: -2pt }', 'font-size cannot be negative.'],
  ['section { border: 1pt solid red solid }', 'Invalid border shorthand.'],
  ['section { background: linear-gradient(red, blue) }', 'Gradients are not supported'],
  ['section { width: 200000pt }', 'must be finite and within'],
  ['field { color: url(x) }', 'External CSS resources are not supported.'],
  ['field { --RESUME-x: 1pt }', 'System variables beginning with --resume- are read-only.'],
  ['@page { size: A4 }', '@page is not supported by Semantic CSS.'],
  ['@media print { field { color: red } }', 'Semantic CSS media queries support only'],
  [
    '@media (orientation: landscape) { page { size: A4 } }',
    'The size property is not allowed inside @media.',
  ],
])('refuses %s', (text, message) => {
  expect(messagesOf(text).join('\n')).toContain(message)
  // The rest of the stylesheet still counts.
  expect(compile(text).program).not.toBeNull()
})

it.each([
  '@version 1;',
  'rich-heading[level="2"] { color: red }',
  'field[role~=primary-text], name { color: red }',
  '[role="primary-text secondary-text"] { color: red }',
  'page { size: letter }',
  'field { --space-horizontal: 4pt }',
])('takes %s', (text) => {
  expect(codesOf(text)).toEqual([])
})

it.each([
  ['a long source', '李'.repeat(43_691)],
  ['deep functions', `field { color: ${'a('.repeat(17)}${')'.repeat(17)} }`],
  ['many selectors', `${Array(65).fill('field').join(',')} { color: red }`],
  ['many combinators', `${Array(18).fill('field').join(' ')} { color: red }`],
  ['deep media', `${'@media (min-width: 1pt) {'.repeat(5)}${'}'.repeat(5)}`],
])('counts %s for nothing', (_, text) => {
  const { program, diagnostics } = compile(`name { color: red } ${text}`)
  expect(program).toBeNull()
  expect(diagnostics.at(-1)?.code).toBe('RESOURCE_LIMIT')
})

it('refuses what is nested too deeply to be read', () => {
  for (const depth of [300, 3000, 6000]) {
    expect(compile('@media (width: 1pt){'.repeat(depth)).program).toBeNull()
  }
})

it.each([
  ['margin', '1pt 2pt 3pt', '1pt 2pt 3pt 2pt'],
  ['flex', '2', '2 1 0%'],
  ['flex', '30pt', '1 1 30pt'],
  ['gap', '4pt', '4pt 4pt'],
  ['flex', '1 2 3 4', undefined],
  ['border-top', 'red 1pt', '1pt none red'],
])('splits %s: %s', (property, value, parts) => {
  expect(
    splitShorthand(property, value)
      ?.map(([, part]) => part)
      .join(' '),
  ).toBe(parts)
})

it('lets the more particular, the later and the important win, and passes on what was set', () => {
  const { find, codes } = style(`
    section { color: red }
    section field { color: blue; line-height: 15pt }
    #skills field { color: green }
    field[name=name] { color: black !important }
    section { font-size: 12pt }
  `)
  expect(find('section').style).toEqual({ color: 'red' })
  expect(find('section-heading').style).toEqual({ color: 'red' })
  const field = (name: string) => find('field', ({ attributes }) => attributes.name === name).style
  expect(field('school')).toEqual({ color: 'blue', lineHeight: 1.5 })
  expect(field('name')).toEqual({ color: 'black', lineHeight: 1.5 })
  expect(codes).toEqual(['PROPERTY_NOT_APPLICABLE'])
})

it('hides and moves sections, which still count among their siblings', () => {
  const { shown } = style(`
    section:first-child { display: none }
    section:nth-child(3) { order: -1 }
  `)
  const sections = shown.filter(({ kind }) => kind === 'section').map(({ id }) => id)
  expect(sections).toEqual(['skills', 'projects'])
})

it('settles the page before it asks for its width', () => {
  const { find } = style(`
    page { --w: 400pt; size: var(--w) }
    @media (max-width: 410pt) { name { color: red; letter-spacing: var(--resume-page-width) } }
    @media (min-width: 500pt) { name { color: blue } }
  `)
  expect(find('page').size).toEqual({ width: 400 })
  expect(find('name').style).toEqual({ color: 'red', letterSpacing: 400 })
})

it('tells of variables without an end or a value, and leaves those styles out', () => {
  const { find, codes } = style(`
    name { --a: var(--b); --b: var(--a); margin: var(--a); color: var(--none); opacity: var(--c, 0.5) }
  `)
  expect(find('name').style).toEqual({ opacity: 0.5 })
  expect(codes).toEqual(['VARIABLE_CYCLE', 'UNRESOLVED_VARIABLE'])
})

it('takes back a page break that the editor has set', () => {
  const breaking = (text: string) =>
    style(text, ({ sections }) => (sections.education.startOnNewPage = true)).find('section').break
  expect([breaking(''), breaking('section { break-before: auto }')]).toEqual([true, false])
})

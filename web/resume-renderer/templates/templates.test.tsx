import { isText } from 'domhandler'
import { find } from 'domutils'
import { beforeAll, expect, it } from 'vitest'
import type { ResumeDocument } from '@/web/model/resume/document'
import { ResumeTemplateId } from '@/web/model/resume/templates'
import { type HostNode, renderElementTree } from '@/web/resume-renderer/drawing/element-tree'
import { loadIconSet } from '@/web/resume-renderer/drawing/icons'
import type { LaidOutBox } from '@/web/resume-renderer/layout/engine-nodes'
import { boxesOf } from '@/web/resume-renderer/layout/page-map'
import { parseRichText } from '@/web/resume-renderer/rich-text/normalize'
import { fieldRoles } from '@/web/resume-renderer/semantic/build-section'
import { buildSemanticTree } from '@/web/resume-renderer/semantic/build-tree'
import type { SemanticNode } from '@/web/resume-renderer/semantic/node'
import { resolveSection } from '@/web/resume-renderer/semantic/shown-content'
import { drawPdf } from '@/web/resume-renderer/testing/draw-pdf'
import { resumeOf } from '@/web/resume-renderer/testing/resume-builder'
import {
  arabicResume,
  chineseResume,
  englishResume,
  sparseResume,
} from '@/web/resume-renderer/testing/sample-resumes'
import { templates } from './index'
import { ResumeRoot } from './ResumeRoot'

beforeAll(loadIconSet)

function draw(document: ResumeDocument): HostNode[] {
  const { body, heading } = document.metadata.typography
  return renderElementTree(
    <ResumeRoot data={document} typography={{ body, heading, boldWeight: '700' }} />,
  )
}

const textsOf = (node: HostNode): string[] =>
  'text' in node ? [node.text] : node.children.flatMap(textsOf)
const drawnText = (nodes: HostNode[]): string => nodes.flatMap(textsOf).join('\n')

const drawnKeys = (node: HostNode): string[] => {
  if ('text' in node) return []
  const key = node.props['data-resume-node']
  return [...(typeof key === 'string' ? [key] : []), ...node.children.flatMap(drawnKeys)]
}

const withTemplate = (document: ResumeDocument, template: ResumeTemplateId): ResumeDocument => ({
  ...document,
  metadata: { ...document.metadata, template },
})

/** All that the author wrote in the fields of the listed sections, piece by piece. */
function writtenTexts(document: ResumeDocument): string[] {
  const ids = document.metadata.layout.pages.flatMap((page) => [...page.main, ...page.sidebar])
  const fields = ids.flatMap((id) => {
    const section = resolveSection(document, id)
    return (section?.items ?? []).flatMap((item) =>
      Object.keys(fieldRoles[section!.type]).flatMap(
        (name) => (item as unknown as Record<string, string | string[]>)[name] ?? [],
      ),
    )
  })
  const { name, headline, email, phone, location } = document.basics
  return [name, headline, email, phone, location, ...fields].flatMap((text) =>
    // Hyphened lines that read from the right become lists.
    find(isText, [parseRichText(text)], true, Infinity).map(({ data }) =>
      data.trim().replace(/^- /, ''),
    ),
  )
}

const piecesIn = (node: SemanticNode): string[] => [
  ...(['header', 'section', 'item'].includes(node.kind) ? [node.key] : []),
  ...node.children.flatMap(piecesIn),
]

it.each(ResumeTemplateId.options)(
  '%s prints every text, and every section and entry once, under its key',
  (template) => {
    for (const sample of [chineseResume(), englishResume(), arabicResume(), sparseResume()]) {
      const document = withTemplate(sample, template)
      const drawing = draw(document)
      const text = drawnText(drawing)
      expect(writtenTexts(document).filter((written) => !text.includes(written))).toEqual([])

      const { sourceTree } = buildSemanticTree(document, templates[template].manifest)
      const keys = drawing.flatMap(drawnKeys)
      const pieces = piecesIn(sourceTree)
      expect(keys.filter((key) => pieces.includes(key)).toSorted()).toEqual(pieces.toSorted())
    }
  },
)

/** Six pages in a single column, with contact details on several lines and skills in rows. */
function longResume(): ResumeDocument {
  const document = englishResume()
  document.sections.skills.layout = 'inline'
  for (const { items } of Object.values(document.sections)) {
    const copies = Array.from({ length: 4 }, (_, copy) =>
      items.map((item) => ({ ...item, id: `${item.id}-${copy}` })),
    )
    items.push(...(copies.flat() as never[]))
  }
  return document
}

const letters = (texts: readonly string[]) =>
  Array.from(texts.join('').toLowerCase().replaceAll(/\s/g, '')).toSorted().join('')

it.each(ResumeTemplateId.options)(
  '%s prints a long résumé with nothing lost and nothing overlapping',
  async (template) => {
    const document = withTemplate(longResume(), template)
    const { layout } = await drawPdf(
      (typography) => <ResumeRoot data={document} typography={typography} />,
      document,
    )
    const pages = layout.pages.map((page) =>
      boxesOf(page).filter(({ textContent }) => textContent?.trim()),
    )
    const overlaps = pages.flatMap((lines) =>
      lines.flatMap((one, index) =>
        lines
          .slice(index + 1)
          .filter((other) => overlap(one, other))
          .map((other) => `${one.textContent} / ${other.textContent}`),
      ),
    )
    expect(overlaps).toEqual([])
    const printed = pages.flat().map(({ textContent }) => textContent ?? '')
    expect(letters(printed)).toBe(letters(draw(document).flatMap(textsOf)))
  },
)

/** By more than the rounding of a line's height. */
const overlap = (one: LaidOutBox, other: LaidOutBox) =>
  Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x) > 1 &&
  Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y) > 2

it.each([
  ['bronzor', ['Skills', 'Summary', 'Experience']],
  ['kakuna', ['Summary', 'Experience', 'Skills']],
  ['porygon', ['Summary', 'Experience', 'Skills']],
  ['leafish', ['Experience', 'Skills']],
] as const)('%s has its sections in order', (template, titles) => {
  const document = resumeOf({
    summary: 'Hello',
    sections: { experience: [{ company: 'A' }], skills: [{ name: 'Go' }] },
    main: ['summary', 'experience'],
    sidebar: ['skills'],
  })
  const texts = draw(withTemplate(document, template)).flatMap(textsOf)
  const all: readonly string[] = ['Summary', 'Experience', 'Skills']
  expect(texts.filter((text) => all.includes(text))).toEqual(titles)
})

it.each(['onyx', 'chikorita', 'bronzor'] as const)(
  '%s starts no page with a section that has only the header above it',
  async (template) => {
    const document = resumeOf({
      sections: { experience: [{ company: 'Acme' }], skills: [{ name: 'Go' }] },
      main: ['experience', 'skills'],
      sidebar: [],
    })
    const { experience, skills } = document.sections
    for (const section of [experience, skills]) section.startOnNewPage = true
    const { layout } = await drawPdf(
      (typography) => (
        <ResumeRoot data={withTemplate(document, template)} typography={typography} />
      ),
      document,
    )
    const pages = layout.pages.map((page) => boxesOf(page).map(({ textContent }) => textContent))
    expect(pages).toEqual([expect.arrayContaining(['Acme']), expect.arrayContaining(['Go'])])
  },
)

it.each(['azurill', 'chikorita', 'ditto', 'leafish', 'pikachu'] as const)(
  '%s gives the room of an empty sidebar to the other column',
  async (template) => {
    const document = resumeOf({
      sections: { experience: [{ company: 'Acme' }] },
      main: ['experience'],
      sidebar: ['skills'],
    })
    const { layout } = await drawPdf(
      (typography) => (
        <ResumeRoot data={withTemplate(document, template)} typography={typography} />
      ),
      document,
    )
    const company = boxesOf(layout.pages[0]!).find(({ textContent }) => textContent === 'Acme')
    expect(company?.x).toBeLessThan(60)
  },
)

it('counts on from the number that a list begins with', () => {
  const summary = '<ol><li>A</li></ol><p>B</p><ol start="2"><li>C</li><li>D</li></ol>'
  const texts = draw(resumeOf({ summary })).flatMap(textsOf)
  expect(texts.filter((text) => /^\d+\.$/.test(text))).toEqual(['1.', '2.', '3.'])
})

it('names the PDF after the author and the language', () => {
  const document = resumeOf({
    basics: { name: '陈晓岚', headline: '前端' },
    change: ({ metadata }) => {
      metadata.page.locale = 'zh-CN'
      metadata.page.format = 'free-form'
    },
  })
  const [root] = draw(document)
  expect(root).toMatchObject({
    type: 'Document',
    props: { title: '陈晓岚', subject: '前端', language: 'zh-CN', hyphenation: 'manual' },
    children: [{ type: 'Page', props: { size: { width: 595.28 } } }],
  })
})

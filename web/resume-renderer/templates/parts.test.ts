import { expect, it } from 'vitest'
import type { ResumeDocument } from '@/web/model/resume/document'
import type { ResumeTemplateId } from '@/web/model/resume/templates'
import { resolveBindings } from '@/web/resume-renderer/semantic/bindings'
import { buildSourceTree } from '@/web/resume-renderer/semantic/build-tree'
import type { SemanticNode } from '@/web/resume-renderer/semantic/node'
import { resumeOf } from '@/web/resume-renderer/testing/resume-builder'
import { templates } from './index'

const treeOf = (template: ResumeTemplateId, document: ResumeDocument): SemanticNode =>
  buildSourceTree(document, templates[template].manifest)

/** What stands in a node: kinds, with the names of fields and parts. */
function outline(node: SemanticNode): unknown {
  const name = node.attributes.name ?? node.kind
  return node.children.length > 0 ? { [name]: node.children.map(outline) } : name
}

function find(node: SemanticNode, id: string): SemanticNode | undefined {
  if (node.id === id) return node
  return node.children.map((child) => find(child, id)).find((found) => found)
}

const role = { id: 'role', position: 'Lead', period: '', description: '' }
const document = resumeOf({
  basics: { email: 'a@b.cn', location: 'Hangzhou' },
  sections: {
    experience: [{ company: 'A', roles: [role] }],
    education: [{ school: 'B', area: 'Maths', degree: 'BSc', grade: '4.0', location: 'C' }],
    skills: [{ name: 'Go' }],
    projects: [{ name: 'D' }],
  },
  main: ['experience', 'education', 'projects'],
  sidebar: ['skills'],
  change: ({ sections }) => {
    sections.projects.columns = 2
  },
})

it('hangs single-column entries of azurill’s main column on a line, but not their roles', () => {
  const tree = treeOf('azurill', document)
  expect(outline(find(tree, 'experience-1')!)).toEqual({
    item: [
      { 'timeline-marker': ['timeline-dot'] },
      {
        'timeline-content': [
          { 'item-header': ['company'] },
          { item: [{ 'item-header': ['position'] }] },
        ],
      },
    ],
  })
  expect(outline(find(tree, 'projects-1')!)).toEqual({
    item: [{ 'item-header': [{ 'item-header-row': ['name'] }] }],
  })
  expect(outline(find(tree, 'skills-1')!)).toEqual({ item: [{ 'item-header': ['name'] }] })
})

it('puts meowth’s grade and place into a line below the header', () => {
  const item = find(treeOf('meowth', document), 'education-1')!
  expect(outline(item)).toEqual({
    item: [
      {
        'item-header': [
          { 'inline-item-header-leading': [{ 'education-area-degree': ['area', 'degree'] }] },
          { 'inline-item-header-middle': ['school'] },
          'inline-item-header-trailing',
        ],
      },
      { 'education-grade-row': [{ 'education-grade-location': ['grade', 'location'] }] },
    ],
  })
})

it('draws rhyhorn’s contact details as links or boxes within cells', () => {
  const tree = treeOf('rhyhorn', document)
  const bindings = resolveBindings(tree, templates.rhyhorn.manifest)
  const list = 'page-1/region-header/header/contact-list'
  const content = (name: string) => `${list}/contact-${name}/template-part-contact-item-content`
  expect(bindings.get(`${list}/contact-email`)).toEqual({ primitive: 'View' })
  expect(bindings.get(content('email'))).toEqual({ primitive: 'Link' })
  expect(bindings.get(`${list}/contact-email/link-contact`)).toEqual({ aliasOf: content('email') })
  expect(bindings.get(content('location'))).toEqual({ primitive: 'View' })
})

import type { ResumeDocument } from './document'
import { htmlToMarkdown } from './html-to-markdown'
import type { ResumeItemOf, ResumeLink, ResumeSectionType } from './items'
import { webAddress } from './web-address'

/** A résumé as text for other programs: everything that is shown, in the order of its pages. */
export function buildMarkdown(
  document: ResumeDocument,
  resolveTitle?: (sectionId: string) => string | undefined,
): string {
  const ids = document.metadata.layout.pages.flatMap(({ main, sidebar }) => [...main, ...sidebar])
  const blocks = isCoverLetterOnly(document, ids) ? [] : header(document)
  for (const id of ids) {
    const section = findSection(document, id)
    if (section) {
      const title = (resolveTitle?.(id)?.trim() || section.title).trim()
      blocks.push(...sectionBlocks(section, title))
    }
  }
  const text = blocks.filter((block) => block !== '').join('\n\n')
  return `${text.replaceAll(/\n{3,}/g, '\n\n').trim()}\n`
}

interface Section {
  type: ResumeSectionType
  title: string
  hidden: boolean
  items: readonly { hidden: boolean }[]
}

function findSection(document: ResumeDocument, id: string): Section | undefined {
  if (id === 'summary') {
    const { title, hidden, content } = document.summary
    return { type: 'summary', title, hidden, items: [{ hidden: false, content } as never] }
  }
  if (Object.hasOwn(document.sections, id)) {
    const type = id as keyof ResumeDocument['sections']
    return { ...document.sections[type], type }
  }
  return document.customSections.find((section) => section.id === id)
}

const shownItems = ({ hidden, items }: Section) =>
  hidden ? [] : items.filter((item) => !item.hidden)

/** A letter needs no name and address above it. */
function isCoverLetterOnly(document: ResumeDocument, ids: readonly string[]) {
  const isLetter = (id: string) => {
    const section = findSection(document, id)
    return section?.type === 'cover-letter' && shownItems(section).length > 0
  }
  return ids.length > 0 && ids.every(isLetter)
}

function header({ basics }: ResumeDocument): string[] {
  const { name, headline, email, phone, location, website, customFields } = basics
  const contacts = [
    email,
    phone,
    location,
    linkText(website),
    ...customFields.map(({ text, link }) => (link ? linkText({ url: link, label: text }) : text)),
  ]
  return [name && `# ${name}`, headline && `_${headline}_`, joined(contacts)]
}

function sectionBlocks(section: Section, title: string): string[] {
  const items = shownItems(section)
  // The type tells which items the section has.
  const write = writers[section.type] as (item: never) => string[] | string
  const written = items.map((item) => write(item as never))
  const blocks = written.filter((blocksOfItem) => Array.isArray(blocksOfItem)).flat()
  const lines = written.filter((line) => typeof line === 'string')
  const content = [...blocks, lines.join('\n')].filter((block) => block !== '')
  if (content.length === 0) return []
  const heading = section.type === 'cover-letter' || !title ? '' : `## ${title}`
  return [heading, ...content]
}

/** Several blocks for an entry, or one line of the section's list. */
const writers: {
  [Type in ResumeSectionType]: (item: ResumeItemOf<Type>) => string[] | string
} = {
  summary: ({ content }) => [htmlToMarkdown(content)],
  'cover-letter': ({ recipient, content }) => [htmlToMarkdown(recipient), htmlToMarkdown(content)],
  experience: (item) => {
    const roles = item.roles.filter(({ position }) => position.trim() !== '')
    const top =
      roles.length > 0
        ? [
            entryHeading(item.company, '', item.period),
            details([item.location]),
            ...roles.flatMap(({ position, period, description }) => [
              details([position, period]),
              htmlToMarkdown(description),
            ]),
          ]
        : [entryHeading(item.company, item.position, item.period), details([item.location])]
    return [...top, ...described(item)]
  },
  education: (item) => [
    entryHeading(item.school, [item.degree, item.area].filter(Boolean).join(', '), item.period),
    details([item.location, item.grade && `Grade: ${item.grade}`]),
    ...described(item),
  ],
  projects: (item) => [entryHeading(item.name, '', item.period), ...described(item)],
  awards: (item) => [entryHeading(item.title, item.awarder, item.date), ...described(item)],
  certifications: (item) => [entryHeading(item.title, item.issuer, item.date), ...described(item)],
  publications: (item) => [entryHeading(item.title, item.publisher, item.date), ...described(item)],
  volunteer: (item) => [entryHeading(item.organization, '', item.period), ...described(item)],
  skills: ({ name, proficiency, keywords }) => listLine(name, proficiency, keywords),
  languages: ({ language, fluency }) => listLine(language, fluency),
  interests: ({ name, keywords }) => listLine(name, '', keywords),
  profiles: ({ network, username, website }) => listLine(network, username, [], website),
  references: ({ name, position, phone, website }) =>
    listLine(name, joined([position, phone]), [], website),
}

const described = ({ description, website }: { description: string; website: ResumeLink }) => [
  htmlToMarkdown(description),
  linkText(website),
]

const entryHeading = (name: string, role: string, time: string) =>
  `### ${name}${role && ` — ${role}`}${time && ` (${time})`}`

function details(values: readonly string[]) {
  const text = joined(values)
  return text && `_${text}_`
}

function listLine(
  label: string,
  detail = '',
  keywords: readonly string[] = [],
  website?: ResumeLink,
) {
  const words = keywords.join(', ')
  const link = website ? linkText(website) : ''
  return `- **${label}**${detail && ` — ${detail}`}${words && `: ${words}`}${link && ` (${link})`}`
}

const linkText = ({ url, label }: ResumeLink) =>
  url ? `[${label || url}](${webAddress(url)})` : ''

const joined = (values: readonly string[]) => values.filter(Boolean).join(' · ')

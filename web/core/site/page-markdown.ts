import { findPageText, type PageSection } from './page-text'
import type { PublicPage } from './public-pages'

const row = (cells: readonly string[]) => `| ${cells.join(' | ')} |`

function sectionText({ title, paragraphs = [], items = [], table, links, copyText }: PageSection) {
  const lines = table && [
    row(table.headers),
    row(table.headers.map(() => '---')),
    ...table.rows.map(row),
  ]
  return [
    `## ${title}`,
    ...paragraphs,
    items.map((item) => `- ${item}`).join('\n'),
    lines?.join('\n') ?? '',
    copyText ? `\`\`\`\n${copyText.text}\n\`\`\`` : '',
    links?.map(({ label, href }) => `- [${label}](${href})`).join('\n') ?? '',
  ]
}

/** A public page whose text is loaded, for programs that read. */
export function pageMarkdown({ path, heading, description }: PublicPage): string {
  const text = findPageText(path)
  const { answer, steps = [], sections = [], faqs = [] } = text ?? {}
  return [
    `# ${heading}`,
    description,
    ...(answer ? [`## ${answer.question}`, answer.text] : []),
    steps.map(({ title, desc }, at) => `${at + 1}. ${title}：${desc}`).join('\n'),
    ...sections.flatMap(sectionText),
    ...faqs.flatMap(({ question, answer: reply }) => [`### ${question}`, reply]),
  ]
    .filter(Boolean)
    .join('\n\n')
    .concat('\n')
}

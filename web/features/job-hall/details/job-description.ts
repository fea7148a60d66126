import type { HallJobDetail } from '@/web/model/jobs/hall-job'

/** Where sources put what a job is about, when they have no field of ours for it. */
const jobDescriptionFields = [
  'contents',
  'content',
  'description',
  'jobDescription',
  'job_description',
  'jd',
  'responsibilities',
  'duties',
  'requirement',
  'requirements',
  'qualification',
  'qualifications',
  'detail',
  'text',
]

/** Turns markup into lines of plain text; what comes out is text, whatever it looks like. */
export const htmlToPlainText = (html: string): string =>
  html
    .replace(/<\s*(br\s*\/?|\/\s*(p|li|div|h\d|tr))\s*>/gi, '\n')
    .replace(/<[^<>]*>/g, '')
    .replaceAll('&nbsp;', ' ')
    .replaceAll('&amp;', '&')
    .replaceAll('&lt;', '<')
    .replaceAll('&gt;', '>')
    .replaceAll('&quot;', '"')
    .replace(/[ \t\u3000]{3,}/g, '\n')
    .replace(/[ \t]+\n/g, '\n')
    .replace(/\n{3,}/g, '\n\n')
    .trim()

export function describeJob({
  description,
  rawFields,
}: Pick<HallJobDetail, 'description' | 'rawFields'>): string {
  if (description) return htmlToPlainText(description)
  const texts = jobDescriptionFields
    .map((field) => rawFields[field])
    .filter((value) => typeof value === 'string' && value.trim().length > 10)
    .map((value) => htmlToPlainText(String(value)))
  return texts.join('\n\n') || '这个来源没有抓到岗位正文，请到原链接查看。'
}

/** A short line of nothing but Chinese words, such as 任职要求： */
export const isHeading = (line: string): boolean =>
  /^[【[]?\p{Script=Han}{2,8}[】\]]?[:：]?$/u.test(line.trim())

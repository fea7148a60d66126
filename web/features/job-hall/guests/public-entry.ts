import { isTrackablePublicPath } from '@/web/core/tracking/seo-entry'

const hasControlCharacter = (text: string) =>
  Array.from(text).some((character) => character < ' ' || character === '\u007F')

const isPlain = (value: string) => value.length <= 100 && !hasControlCharacter(value)
const isPage = (value: string) => /^([1-9]|1\d|20)$/.test(value)
const isType = (value: string) => ['campus', 'intern', 'social'].includes(value)

/** What a public list can be narrowed by. */
const keptKeys: Record<string, (value: string) => boolean> = {
  page: isPage,
  type: isType,
  q: isPlain,
  city: isPlain,
  seoQ: isPlain,
  seoCity: isPlain,
  seoEducation: isPlain,
  seoType: isType,
}

/** The way back to the public page that led the visitor here; null when the address names none. */
export function hallEntryLink(entry: unknown, entryQuery: unknown): string | null {
  const path = typeof entry === 'string' ? isTrackablePublicPath(entry) : null
  if (!path) return null
  const isReadable = typeof entryQuery === 'string' && entryQuery.length <= 2_000
  const given = new URLSearchParams(isReadable ? entryQuery : '')
  const kept = new URLSearchParams()
  for (const [key, isValid] of Object.entries(keptKeys)) {
    const value = given.get(key)
    if (value && isValid(value)) kept.set(key, value)
  }
  return kept.size > 0 ? `${path}?${kept}` : path
}

/** The page's own title, else one made of its path, which has to be a valid entry. */
export function hallEntryTitle(entry: string, entryTitle: unknown): string {
  const title = typeof entryTitle === 'string' ? entryTitle.trim() : ''
  if (title && isPlain(title)) return title
  const [root, kind, third, fourth] = entry.slice(1).split('/').map(decodeURIComponent)
  if (root === 'companies') return kind || '公司岗位'
  if (root === 'qiuzhao') return `${kind}届秋招汇总表`
  if (root === 'weekly') return '求职周报'
  if (kind === 'directions') return `全国${third === 'intern' ? '实习' : '校招'}方向`
  const type = { intern: '实习', campus: '校招' }[kind ?? ''] ?? ''
  return `${third ?? ''}${fourth ?? ''}${type}岗位`
}

import { settings } from '@/web/core/settings'

/** Browsers copy other letters encoded: those beside a link are the text around it. So is the next link. */
const LINK = /https?:\/\/(?:(?!(?<![=/:])https?:\/\/)[\w./?=&%#~:@$*+-])+/gi
/** Chinese keyboards write other signs. */
const withPlainSigns = (text: string) => text.replaceAll(/(https?)[:：][/／]{2}/gi, '$1://')
const DOMAIN = /^(?:[a-z\d-]+\.)+(?:[a-z]{2,}|xn--[a-z\d-]+)$/
const NUMERIC_HOST = /^\d{1,3}(?:\.\d{1,3}){3}$/

const hasPublicHost = (link: string): boolean => {
  if (!URL.canParse(link)) return false
  const host = new URL(link).hostname.toLowerCase()
  return DOMAIN.test(host) || NUMERIC_HOST.test(host)
}

/** The links in whatever was pasted, each once. */
export function extractApplicationLinks(text: string): string[] {
  const found = (withPlainSigns(text).match(LINK) ?? []).map((link) => link.replace(/[.:?*]+$/, ''))
  return [...new Set(found.filter(hasPublicHost))]
}

const ADDRESS = /[\w.+-]+@[a-z\d-]+(?:\.[a-z\d-]+)+/gi
/** Words and numbers with a dot are common; an address has a path, or a name of three parts. */
const BARE_LINK =
  /(?<![\w@./:-])(?:[a-z\d-]+\.)+(?:(?:[a-z]{2,}|\d{1,3}(?=:))(?::\d+)?\/[\w./?=&%#~:@$*+-]+|[a-z\d-]+\.[a-z]{2,}(?![\w@.-])\/?)/gi

export interface UnreadText {
  kind: 'email' | 'link'
  text: string
}

/** What looks like a way to apply, and is no whole link. Beside one, an e-mail address is a note. */
export function findUnread(text: string): UnreadText[] {
  const lines = withPlainSigns(text).split('\n')
  const found = lines.flatMap((line): UnreadText[] => {
    const rest = line.replace(LINK, ' ')
    const emails = rest === line ? (rest.match(ADDRESS) ?? []) : []
    const links = rest.replace(ADDRESS, ' ').match(BARE_LINK) ?? []
    return [
      ...links.map((link) => ({ kind: 'link' as const, text: link.replace(/[.:?*]+$/, '') })),
      ...emails.map((email) => ({ kind: 'email' as const, text: email })),
    ]
  })
  return found.filter(
    (one, place) => found.findIndex(({ text: other }) => other === one.text) === place,
  )
}

/** A server without a name has no certificate either. */
const complete = (link: string) => `${/^[\d.]+:/.test(link) ? 'http' : 'https'}://${link}`

/** The text with `https://` before the links that lack it. */
export const completeLinks = (text: string): string =>
  text
    .split(/(https?:\/\/\S+|\S+@\S+)/i)
    .map((part, place) => (place % 2 === 1 ? part : part.replace(BARE_LINK, complete)))
    .join('')

/**
 * What stays once links have been started: the others, and each passage in which something was not
 * read. Other words were notes on the links.
 */
export function textWithout(text: string, gone: ReadonlySet<string>): string {
  const kept: string[] = []
  let passage: string[] = []
  const endPassage = () => {
    if (findUnread(passage.join('\n')).length > 0) kept.push(...passage)
    passage = []
  }
  for (const line of text.split('\n').map((one) => one.trim())) {
    const links = extractApplicationLinks(line)
    if (links.length === 0 && line !== '') {
      passage.push(line)
      continue
    }
    endPassage()
    const left = links.filter((link) => !gone.has(link))
    kept.push(...left, ...findUnread(line).map((unread) => unread.text))
  }
  endPassage()
  return [...new Set(kept)].join('\n')
}

/** The user is at it letter by letter: what stands there may be half a link. */
export function isTypingInput({ inputType = '', data }: Partial<InputEvent>): boolean {
  if (inputType === 'insertText') return data?.length === 1 && data.trim() !== ''
  return inputType === 'insertCompositionText' || inputType.startsWith('delete')
}

/** Enough of a link to know it again. */
export function shortLinkText(link: string): string {
  if (!URL.canParse(link)) return link
  const { hostname, pathname, search } = new URL(link)
  const rest = (pathname + search).replace(/\/$/, '')
  return hostname.replace(/^www\./, '') + (rest.length > 28 ? `${rest.slice(0, 28)}…` : rest)
}

const recruitingSubdomains = new Set(
  `career careers job jobs campus campushr campus-talent hr talent talents zhaopin recruit
   recruitment join hire hiring xiaozhao wejob`.split(/\s+/),
)
const announcementDomains = ['edu.cn', 'gov.cn']

const isWithin = (host: string, domains: readonly string[]) =>
  domains.some((domain) => host === domain || host.endsWith(`.${domain}`))

/** A notice that may ask to apply anywhere, not a page of a recruiting system itself. */
export function isAnnouncementLink(link: string): boolean {
  if (!URL.canParse(link)) return false
  const { protocol, hostname } = new URL(link)
  if (protocol !== 'http:' && protocol !== 'https:') return false
  const host = hostname.toLowerCase().replace(/^www\./, '')
  if (host === settings.articleHost) return true
  if (announcementDomains.some((domain) => host.endsWith(`.${domain}`))) return true
  if (isWithin(host, settings.recruitingDomains)) return false
  const labels = host.split('.')
  return !(labels.length > 2 && recruitingSubdomains.has(labels[0] ?? ''))
}

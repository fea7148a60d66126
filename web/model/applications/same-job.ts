/** What is known of a job, wherever it was met. Nothing and the empty text both mean: not known. */
export interface KnownJob {
  url?: string | null | undefined
  company?: string | null | undefined
  title?: string | null | undefined
}

/** What a job is called until its page has said more. */
export const UNNAMED_JOB = '官网网申'

const tidy = (text: string | null | undefined) => (text ?? '').replaceAll(/\s/g, '').toLowerCase()

/** People and sites write one address in several ways. */
function plainAddress(url: string): string {
  const { href } = URL.canParse(url) ? new URL(url) : { href: url }
  return href.replace(/^https?:\/\//i, '').replace(/\/?#?$/, '')
}

/** A link that was shared says so in parameters of its own, beside those that name the job. */
function isSharedFrom(url: string, shared: string): boolean {
  if (!URL.canParse(url) || !URL.canParse(shared)) return false
  const [one, other] = [new URL(url), new URL(shared)]
  const placeOf = ({ host, pathname, hash }: URL) => host + pathname + hash
  const isKept = ([name, value]: [string, string]) => other.searchParams.get(name) === value
  return placeOf(one) === placeOf(other) && [...one.searchParams].every(isKept)
}

/** Several jobs can lie behind one employer's entry address: there only their names tell them apart. */
export function isSameJob(one: KnownJob, other: KnownJob): boolean {
  const titleOf = ({ title }: KnownJob) => (title === UNNAMED_JOB ? '' : tidy(title))
  const [title, otherTitle] = [titleOf(one), titleOf(other)]
  const areNamed = title !== '' && otherTitle !== ''
  if (one.url && other.url) {
    if (areNamed && title !== otherTitle) return false
    const isShared = isSharedFrom(one.url, other.url) || isSharedFrom(other.url, one.url)
    return plainAddress(one.url) === plainAddress(other.url) || (areNamed && isShared)
  }
  return areNamed && title === otherTitle && tidy(one.company) === tidy(other.company)
}

interface KnownApplication {
  company?: string | null | undefined
  jobPosition?: string | null | undefined
  status: string
}

/** Says of an application that it has been sent, or is on its way. */
export function knownApplicationText({ company, jobPosition, status }: KnownApplication): string {
  const name = [company, jobPosition].filter(Boolean).join(' - ')
  return `「${name}」${status === 'SUCCEEDED' ? '已经投递过' : '已有进行中的投递'}`
}

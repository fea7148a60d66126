import { z } from 'zod'
import type { PageRequest } from '@/platform/chromium/page-access'
import { decoded, readingsOf } from './packed-text'

/**
 * What a request follows from; "proving" is a code that was typed for its user. While a form is filled in, and when a button only leads on, a site may keep
 * what it likes: it has what was typed there anyway. Any other press may be the one that sends.
 */
export const Cause = z.enum([
  'opening',
  'filling',
  'leading on',
  'going on',
  'proving',
  'pressing',
  'ending',
  'approving',
])
export type Cause = z.infer<typeof Cause>

/** Addresses that say of themselves that an application goes in. */
const SENDS = /^(submit|submits|submission|submitted|send|sent|toudi|tijiao|deliver)$/
/** Read, these are the form itself or the list of earlier ones. */
const APPLIES = /^(apply|applyjob)$/
const ENDS = /^(finish|finished|complete|completed|commit|final|finalize|confirm|applied)$/
/** What is finished there is no application. */
const ENDS_PART = /\/(files?|uploads?|chunks?|attachments?|steps?|sections?|pages?)\/\w+$/i
/** How they say that something is only read, checked, kept, begun or told. */
const READS =
  /^(get|gets|list|lists|query|queries|search|find|detail|details|info|options|dict|count|config|status|check|exist|exists|valid|validate|verify|preview|parse|suggest|suggestions|autocomplete|lookup|log|logs|track|trace|stat|stats|collect|event|events)$/
/** A count of clicks, or what has just happened to an application. */
const HAPPENS = /^events?$/
const KEEPS =
  /^(save|saved|temp|tmp|cache|store|stash|upload|uploads|chunk|files?|attachments?|init|start|begin|sms|code|captcha|mail|email)$/
/** More is to follow, which a press may lead on to. */
const DRAFTS = /^(autosave|drafts?)$/
/** Many sites ask for whatever they show in the same way as they write. */
const ASKS = /"query"\s*:\s*"\s*(query\b|\{)/
/** Where a site is asked to send a code to whoever applies. */
const PROVES = /^(?!.*(submit|apply)[^/]*$).*(sms|captcha|code)([^a-z]|$)/i
/** Where a site counts clicks, visits and errors, which it does beside its work. */
const COUNTS =
  /(^|[^a-z])(logs?|track(er|ing)?|collect(or)?|monitor(ing)?|beacons?|metrics?|telemetry|analytics|stat(s|istics)?|events?|reports?|rum|perf)([^a-z]|$)/i
/** Some sites have one address for everything, and say within the request what it is for. */
const ORDERS =
  /\b(operationName|action|method|cmd|op|operation|do|act|command)\b["\\]*\s*[:=]\s*["\\]*\w{0,20}(submit|applyjob|sendapplication|deliver|toudi|tijiao)/i
/** Or what the application is from now on. */
const STATES =
  /(status|state|stage)["\\]*\s*[:=]\s*["\\]*(?!un|not)\w{0,20}(submit|applied|delivered)|\b(is_?)?(final_?)?submit(ted)?["\\]*\s*[:=]\s*["\\]*(true|1|yes|y)\b/i

/** The words of an address's last part that is no number and no ending. */
function lastWords(url: string): string[] {
  const parts = decoded(new URL(url).pathname)
    .split('/')
    .map((part) =>
      part
        .replace(/\.\w{2,6}$/, '')
        .replace(/提交|递交|投递/g, ' deliver ')
        .replace(/([a-z])([A-Z])/g, '$1 $2')
        .toLowerCase()
        .split(/[^\p{L}]+/u)
        .filter((word) => word.length > 1),
    )
  return parts.findLast((words) => words.length > 0) ?? []
}

export const isWrite = ({ method }: PageRequest) => !['GET', 'HEAD', 'OPTIONS'].includes(method)

const says = (words: string[], known: RegExp) => words.some((word) => known.test(word))

/** What was typed goes along, also where it is packed. */
export function carries(text: string, values: Iterable<string>): boolean {
  const read = readingsOf(text)
  return [...values].filter((value) => read.includes(value)).length >= 2
}

/** A write, and no question that is asked like one. */
export const keeps = (request: PageRequest): boolean =>
  isWrite(request) &&
  !request.isAside &&
  !ASKS.test(request.body) &&
  !says(lastWords(request.url), READS)

/** Whether a request that no user asked for may be the application itself. */
export function maySend(request: PageRequest, cause: Cause, values: Iterable<string>): boolean {
  const { url, headers, isDocument, isForm, isAside, body } = request
  if (!/^https?:/.test(url)) return false
  const writes = isWrite(request)
  if (isForm || (isDocument && writes)) return true
  const words = lastWords(url)
  const isDraft = says(words, DRAFTS)
  const isHarmless = isDraft || says(words, READS) || says(words, KEEPS)
  // Programs and styles of a page may well be named after what they are for.
  const isMeant = writes || !isAside || carries(url, values)
  if (!isHarmless && says(words, SENDS) && isMeant) return true
  if (!isHarmless && says(words, APPLIES) && writes) return true
  if (cause === 'opening' || cause === 'filling') return false
  if (writes && (ORDERS.test(decoded(body)) || STATES.test(decoded(body)))) return true
  if (cause === 'approving' && (isDocument || !(isAside || isHarmless))) return true
  const isPress = cause !== 'leading on'
  const ends = says(words, ENDS) && !ENDS_PART.test(new URL(url).pathname)
  if (!isHarmless && ends && (writes || (isDocument && isPress))) return true
  if (!isPress || (isDraft && cause === 'pressing')) return false
  if (writes && isEnd(cause) && says(words, HAPPENS)) return true
  return writes ? keeps(request) || isAside : carries(`${url}\n${headers}`, values)
}

export const isEnd = (cause: Cause) => cause === 'ending' || cause === 'approving'

export type Sent = 'yes' | 'no' | 'unclear'

/**
 * Whether an application has gone out by a request that may send one. What a page sends aside, often as
 * it is left, is rather a count of clicks: where that can't be told, it is "unclear".
 */
export function sentBy(
  request: PageRequest,
  values: readonly string[],
  cause: Cause = 'ending',
): Sent {
  const { url, body, isAside, isDocument } = request
  const { host, pathname } = new URL(url)
  const takesAlong = carries(`${url}\n${Buffer.from(body, 'latin1').toString()}`, values)
  if (!isDocument && !takesAlong && PROVES.test(pathname)) return 'no'
  if (!isAside) return maySend(request, isEnd(cause) ? cause : 'ending', values) ? 'yes' : 'no'
  const isCount = COUNTS.test(host + pathname) && !says(lastWords(url), SENDS)
  if (isCount) return takesAlong ? 'unclear' : 'no'
  if (takesAlong || maySend(request, 'leading on', values)) return 'yes'
  return isWrite(request) ? 'unclear' : 'no'
}

import { gunzipSync, inflateSync } from 'node:zlib'
import type { PageRequest } from '@/platform/chromium/page-access'

/** What a page's fields hold, and the name of what was clicked last. */
export interface Held {
  values: readonly string[]
  /** How many fields hold something now. */
  filled: number
  /** What the page calls its fields. */
  names: readonly string[]
  clicked: string
}

/** How addresses say that an application goes in, be it without the form's data. */
const SENDS = /^(submit|submission|submitted|send|sent|applyjob|toudi|tijiao)$/
/** Read, these are the form itself or the list of earlier ones. */
const SENDS_WRITTEN = /^(apply|application|applications|deliver|delivery)$/
const ENDS = /^(finish|finished|complete|completed|commit|final|finalize|confirm|applied)$/
/** How they say that something is only begun, kept, looked up or told. */
const KEEPS =
  /^(init|start|begin|create|new|save|saved|draft|drafts|temp|tmp|cache|autosave|store|stash|upload|uploads|uploader|chunk|file|files|attachment|attachments|avatar|sms|code|captcha|mail|email|check|valid|validate|validation|verify|exist|exists|unique|suggest|suggestion|suggestions|search|query|autocomplete|lookup|list|options|dict|get|find|parse|preview|next|step|steps|update|edit|resume|resumes|profile|education|educations|experience|experiences|project|projects|family|basic|section|item)$/
const MAKES = /^(create|new)$/
/** What is sent or finished there is no application. */
const OTHERS = /^(sms|code|captcha|mail|email|uploads?|chunk|files?|attachments?)$/
const SAVES = /^(?!.*(提交|投递|发送|申请|submit|send|apply)).*(保存|暂存|草稿|save|draft)/
/** Some sites have one address for everything, and say within the request what it is for. */
const ORDERS =
  /\b(operationName|action|method|cmd|op|operation|do|act|command)\b["\\]*\s*[:=]\s*["\\]*\w{0,20}(submit|applyjob|sendapplication|deliver|toudi|tijiao)/i
/** Or what the application is from now on. */
const STATES =
  /(status|state|stage)["\\]*\s*[:=]\s*["\\]*(?!un|not)\w{0,20}(submit|applied|delivered)|\b(is_?)?(final_?)?submit(ted)?["\\]*\s*[:=]\s*["\\]*(true|1|yes|y)\b/i
/** What is sent stands behind the deed here; elsewhere a résumé's address is where it is written. */
const SENDS_RESUME = /(submit|send|deliver)[-_]?(my|online)?[-_]?(resume|cv)s?/gi
const CONTACT = /^(1\d{10}|\d{17}[\dx]|[^@\s]+@[^@\s]+\.\w+)$/i
const LONGEST_READ = 2_000_000

/** The last word that says something: an application's draft is a draft. */
function purposeOf(url: string, isWrite: boolean): 'sends' | 'ends' | 'keeps' | null {
  const words = decoded(new URL(url).pathname)
    .replace(SENDS_RESUME, ' submit ')
    .replace(/提交|递交|投递/g, ' deliver ')
    .replace(/([a-z])([A-Z])/g, '$1 $2')
    .toLowerCase()
    .split(/[^a-z]+/)
    .filter((word) => [SENDS, SENDS_WRITTEN, ENDS, KEEPS].some((known) => known.test(word)))
  const last = words.at(-1)
  if (last === undefined) return null
  // Whoever makes an application may only begin one: what goes along tells.
  if (MAKES.test(last) && SENDS_WRITTEN.test(words.at(-2) ?? '')) return null
  if (KEEPS.test(last) || OTHERS.test(words.at(-2) ?? '')) return 'keeps'
  return SENDS.test(last) || (isWrite && SENDS_WRITTEN.test(last)) ? 'sends' : 'ends'
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text.replaceAll('+', ' '))
  } catch {
    return text
  }
}

/** A page may wrap what it sends in one of the usual ways. */
function readings({ url, headers, body }: PageRequest): string {
  const bytes = Buffer.from(body.slice(0, LONGEST_READ), 'latin1')
  const texts = [url, headers, unpacked(bytes).toString()]
  texts.push(...texts.map(decoded))
  texts.push(
    ...texts.map((text) =>
      text.replace(/\\u([\da-f]{4})/gi, (_, code) => String.fromCharCode(parseInt(code, 16))),
    ),
  )
  const wrapped = texts.flatMap((text) => text.match(/[\w+/-]{16,}={0,2}/g) ?? [])
  texts.push(
    ...wrapped
      .slice(0, 200)
      .map((text) => decoded(unpacked(Buffer.from(text, 'base64')).toString())),
  )
  return texts.join('\n')
}

function unpacked(bytes: Buffer): Buffer {
  const limit = { maxOutputLength: LONGEST_READ }
  try {
    if (bytes[0] === 0x1f && bytes[1] === 0x8b) return gunzipSync(bytes, limit)
    if (bytes[0] === 0x78) return inflateSync(bytes, limit)
  } catch {
    // It only began like that.
  }
  return bytes
}

/** Much of what the form holds, not one field that is looked up or a part that is added. */
function carriesForm(request: PageRequest, { values, filled, names }: Held): boolean {
  const text = readings(request)
  const named = names.filter((name) => ['"', '=', '\\"'].some((end) => text.includes(name + end)))
  if (named.length >= 2 && named.length >= names.length * 0.6) return true
  const found = values.filter((value) => text.includes(value))
  if (found.length < 2) return false
  return found.some((value) => CONTACT.test(value)) || found.length >= filled * 0.6
}

/** Whether a request that no user asked for may be the application itself. */
export function sendsApplication(request: PageRequest, held: Held): boolean {
  const { url, method, isDocument, isForm, isAside, body } = request
  if (!/^https?:/.test(url)) return false
  const isWrite = !['GET', 'HEAD', 'OPTIONS'].includes(method)
  const purpose = purposeOf(url, isWrite)
  // Programs and styles of a page may well be named after what they are for.
  if (isForm || (purpose === 'sends' && (isWrite || !isAside))) return true
  if (isWrite) {
    const text = readings(request)
    if (ORDERS.test(text) || STATES.test(text)) return true
  }
  if (isDocument) return isWrite || carriesForm(request, held)
  const isUnread = isWrite && body === '?'
  if (!isUnread && !carriesForm(request, held)) return false
  if (isAside || !isWrite) return true
  return purpose === null ? !SAVES.test(held.clicked) : purpose === 'ends'
}

import { z } from 'zod'
import { issueText } from './issue-texts'

// Every record stands on this module, so its words hold wherever one is checked.
z.config({ localeError: issueText })

// Of other texts the engine makes what it can: "尽快 5" would be a day in May 2001.
const isoStart = /^[+-]?\d{4,6}(-|$)/

function readTime(value: unknown): Date {
  const isReadable =
    typeof value === 'number' ||
    value instanceof Date ||
    (typeof value === 'string' && isoStart.test(value))
  return new Date(isReadable && !isMissingDay(value) ? value : Number.NaN)
}

/** 30 February, of which the engine makes 2 March. */
function isMissingDay(value: unknown): boolean {
  const [, year, month, day] = /^(\d{4})-(\d\d)-(\d\d)/.exec(String(value)) ?? []
  return day !== undefined && Number(day) > new Date(Number(year), Number(month), 0).getDate()
}

/** ISO 8601 text or epoch milliseconds on the wire, a point in time afterwards. */
export const DateTime = z.custom<Date | string | number>().transform((value, check): Date => {
  const time = readTime(value)
  if (Number.isNaN(time.getTime())) {
    check.issues.push({ code: 'invalid_type', expected: 'date', input: value })
  }
  return time
})

/** Ends in Z. */
export const UtcDateTime = z.iso.datetime()
/** Carries its offset, which may not be left out; its seconds may. */
export const OffsetDateTime = z.union(
  [z.iso.datetime({ offset: true }), z.iso.datetime({ offset: true, precision: -1 })],
  '时间格式不正确',
)
/** YYYY-MM-DD */
export const DateText = z.iso.date()
export const UuidText = z.guid()
export const UrlText = z.url()
export const HttpUrlText = z.url({ protocol: /^https?$/i })
/** One rule wherever an address is entered or read: Chinese names and slashes occur in them. */
export const emailPattern = /^[^\s@]+@[^\s@][^\s@.]*\.[^\s@]+$/
export const EmailText = z.string().regex(emailPattern, '邮箱格式不正确')
export const TextOrNumber = z.union([z.string(), z.number()])
export const TextOrList = z.union([z.string(), z.array(z.string())])
/** For what is only shown: a value that this version cannot read counts as none. */
export const ifKnown = <Schema extends z.ZodType>(schema: Schema) => schema.nullish().catch(null)
/** For a word that pages show as it came when they don't know it, and otherwise only compare. */
export const asItCame = <Words extends z.ZodEnum>(_words: Words) =>
  z.string() as unknown as z.ZodType<z.output<Words>, z.input<Words>>
export const YesNo = z.enum(['是', '否'])
export const PositiveInt = z.number().int().min(1)
export const CountInt = z.number().int().min(0)

/** A number that arrives as text. Nothing written is not 0. */
export const numberText = (number: z.ZodNumber) =>
  z.preprocess(
    (value) => (typeof value === 'string' && value.trim() !== '' ? Number(value) : value),
    number,
  )
export const QueryNumber = numberText(z.number())
export const queryPositiveInt = (largest: number) => numberText(PositiveInt.max(largest))
export const QueryPositiveInt = numberText(PositiveInt)
/** The paging of a list query, as fields of its record. */
export const paging = (pageSize: number) => ({
  page: QueryPositiveInt.default(1),
  pageSize: queryPositiveInt(100).default(pageSize),
})
export const pageOf = <Item extends z.ZodType>(item: Item) =>
  z.object({
    items: z.array(item),
    total: z.number().default(0),
    page: z.number().default(1),
    pageSize: z.number().default(20),
  })

/** First and last day that a statistic covers. */
export const Period = z.object({ start: z.string(), end: z.string() })
export type Period = z.infer<typeof Period>

export type JsonValue =
  | string
  | number
  | boolean
  | null
  | JsonValue[]
  | { [key: string]: JsonValue }

function isJson(value: unknown): value is JsonValue {
  if (typeof value === 'number') return Number.isFinite(value)
  if (typeof value !== 'object') return typeof value === 'string' || typeof value === 'boolean'
  if (value === null) return true
  if (Array.isArray(value)) return value.every(isJson)
  const prototype: unknown = Object.getPrototypeOf(value)
  return (
    (prototype === Object.prototype || prototype === null) && Object.values(value).every(isJson)
  )
}

/** `z.json()` takes five times as long, which shows in long conversations. */
export const JsonValue = z.unknown().refine(isJson)
export const JsonObject = z.record(z.string(), JsonValue)
export type JsonObject = z.infer<typeof JsonObject>

import { z } from 'zod'

/** ISO 8601 text or epoch milliseconds on the wire, a point in time afterwards. */
export const DateTime = z.unknown().transform((value, check): Date => {
  const readable = typeof value === 'string' || typeof value === 'number' || value instanceof Date
  const time = readable ? new Date(value) : new Date(Number.NaN)
  if (Number.isNaN(time.getTime())) {
    check.issues.push({ code: 'invalid_type', expected: 'date', input: value })
  }
  return time
})

/** Ends in Z. */
export const UtcDateTime = z.iso.datetime()
/** Carries its offset, which may not be left out. */
export const OffsetDateTime = z.iso.datetime({ offset: true })
/** YYYY-MM-DD */
export const DateText = z.iso.date()
export const UuidText = z.guid()
export const UrlText = z.url()
export const HttpUrlText = z.url({ protocol: /^https?$/i })
export const EmailText = z.email()
export const TextOrNumber = z.union([z.string(), z.number()])
export const TextOrList = z.union([z.string(), z.array(z.string())])
export const YesNo = z.enum(['是', '否'])
export const PositiveInt = z.number().int().min(1)
export const CountInt = z.number().int().min(0)
/** Whole numbers that arrive as query text. */
export const QueryPositiveInt = z.coerce.number().int().min(1)

export type JsonValue =
  | string
  | number
  | boolean
  | null
  | JsonValue[]
  | { [key: string]: JsonValue }
export const JsonValue: z.ZodType<JsonValue> = z.json()
export const JsonObject = z.record(z.string(), JsonValue)
export type JsonObject = z.infer<typeof JsonObject>

import { z } from 'zod'
import { ResumeSectionType } from './items'

export const ResumeFontWeight = z.enum([
  '100',
  '200',
  '300',
  '400',
  '500',
  '600',
  '700',
  '800',
  '900',
])
export type ResumeFontWeight = z.infer<typeof ResumeFontWeight>

export const ResumeStyleTarget = z.discriminatedUnion('scope', [
  z.strictObject({ scope: z.literal('global') }),
  z.strictObject({ scope: z.literal('sectionType'), sectionType: ResumeSectionType }),
  z.strictObject({ scope: z.literal('sectionId'), sectionId: z.string().min(1) }),
])
export type ResumeStyleTarget = z.infer<typeof ResumeStyleTarget>

export const ResumeStyleSlot = z.enum([
  'section',
  'heading',
  'item',
  'text',
  'secondaryText',
  'link',
  'icon',
  'level',
  'richParagraph',
  'richList',
  'richListItemRow',
  'richListItemContent',
  'richLink',
  'richBold',
  'richMark',
])
export type ResumeStyleSlot = z.infer<typeof ResumeStyleSlot>

const color = z.string()
const distance = z.number().min(-72).max(72)
const size = z.number().min(0)
const line = z.enum(['solid', 'dashed', 'dotted'])

const ResumeSlotStyle = z
  .object({
    color,
    backgroundColor: color,
    borderColor: color,
    textDecorationColor: color,
    opacity: z.number().min(0).max(1),
    fontSize: z.number().min(6).max(48),
    fontWeight: ResumeFontWeight,
    fontStyle: z.enum(['normal', 'italic']),
    lineHeight: z.number().min(0.5).max(4),
    letterSpacing: z.number().min(-16).max(16),
    textDecoration: z.enum(['none', 'underline', 'line-through']),
    textDecorationStyle: line,
    textAlign: z.enum(['left', 'center', 'right', 'justify']),
    textTransform: z.enum(['none', 'uppercase', 'lowercase', 'capitalize']),
    padding: distance,
    paddingTop: distance,
    paddingRight: distance,
    paddingBottom: distance,
    paddingLeft: distance,
    marginTop: distance,
    marginRight: distance,
    marginBottom: distance,
    marginLeft: distance,
    rowGap: distance,
    columnGap: distance,
    borderStyle: line,
    borderWidth: size,
    borderRadius: size,
  })
  .partial()
export type ResumeSlotStyle = z.infer<typeof ResumeSlotStyle>

const IncomingRule = z.strictObject({
  id: z.string().min(1),
  label: z.string().catch(''),
  enabled: z.boolean().catch(true),
  target: ResumeStyleTarget,
  slots: z.partialRecord(ResumeStyleSlot, z.unknown()),
})

/** No renderer applies these rules; they travel with the document. */
export type ResumeStyleRule = Omit<z.infer<typeof IncomingRule>, 'slots'> & {
  slots: Partial<Record<ResumeStyleSlot, ResumeSlotStyle>>
}

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Each property is judged by itself. */
function cleanSlot(value: unknown): ResumeSlotStyle | null {
  if (!isRecord(value)) return null
  const kept = Object.entries(ResumeSlotStyle.shape).flatMap(([property, rule]) => {
    const read = rule.safeParse(value[property])
    return read.success && read.data !== undefined ? [[property, read.data]] : []
  })
  return kept.length > 0 ? (Object.fromEntries(kept) as ResumeSlotStyle) : null
}

function cleanRule(value: unknown): ResumeStyleRule | null {
  const rule = IncomingRule.safeParse(value)
  if (!rule.success) return null
  const slots = Object.entries(rule.data.slots).flatMap(([slot, style]) => {
    const cleaned = cleanSlot(style)
    return cleaned ? [[slot, cleaned]] : []
  })
  return slots.length > 0 ? { ...rule.data, slots: Object.fromEntries(slots) } : null
}

export const ResumeStyleRules = z
  .array(z.unknown())
  .catch(() => [])
  .transform((rules): ResumeStyleRule[] => rules.map(cleanRule).filter((rule) => rule !== null))

import { z } from 'zod'
import { ProfileRecord } from '@/web/model/profiles/profile-record'
import { profileSectionSchema } from './sections'
import { isRecord, type LooseRecord } from './values'

const gaps = new Map<string, LooseRecord>()

/** What stands in for the answers that a section asks for and that nobody has given yet. */
function gapsOf(section: string): LooseRecord {
  const known = gaps.get(section)
  if (known) return known
  const fields = Object.entries(profileSectionSchema(section)?.shape ?? {})
  const found = fields.flatMap(([key, field]) => {
    const takes = (value?: string) => z.safeParse(field, value).success
    const filler = takes() ? undefined : ['', '未分类地址'].find(takes)
    return filler === undefined ? [] : [[key, filler]]
  })
  const filled = Object.fromEntries(found) as LooseRecord
  gaps.set(section, filled)
  return filled
}

function fillGaps(profile: unknown): unknown {
  if (!isRecord(profile)) return profile
  const fill = (section: string, value: unknown): unknown => {
    if (Array.isArray(value)) return value.map((entry) => fill(section, entry))
    return isRecord(value) ? { ...gapsOf(section), ...value } : value
  }
  const sections = Object.entries(profile).map(([key, value]) => [key, fill(key, value)])
  return Object.fromEntries(sections)
}

/** A profile as it is kept and sent: people and résumés leave entries half-finished. */
export const KeptProfile = z.preprocess(fillGaps, ProfileRecord) as z.ZodType<
  ProfileRecord,
  z.input<typeof ProfileRecord>
>

/** Profiles hold texts alone, also for a number, a yes and a no. */
function asTexts(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(asTexts)
  if (typeof value === 'number') return String(value)
  if (typeof value === 'boolean') return value ? '是' : '否'
  if (!isRecord(value)) return value
  const said = Object.entries(value).filter(([, part]) => part !== null)
  return Object.fromEntries(said.map(([name, part]) => [name, asTexts(part)]))
}

function readLoosely(profile: unknown): unknown {
  if (!isRecord(profile)) return profile
  const { profile_schema_version: version, ...sections } = profile
  const told = {
    ...(version === 2 && { profile_schema_version: version }),
    basic_info: {},
    ...(asTexts(sections) as LooseRecord),
  }
  return KeptProfile.safeParse(told).data ?? { ...KeptProfile.parse({ basic_info: {} }), ...told }
}

/**
 * A profile as a server tells it. What can't be kept stays in it as it came, for its user to see and
 * to mend; `normalizeProfileForm` names it.
 */
export const ToldProfile = z.preprocess(
  readLoosely,
  z.custom<ProfileRecord>(isRecord),
) as z.ZodType<ProfileRecord, z.input<typeof ProfileRecord>>

import { z } from 'zod'
import {
  type ProfileSectionInfo,
  type ProfileSectionKey,
  profileSectionCatalogue,
  profileSectionSchema,
} from '@/web/model/profile-form'
import { proficiencyLevels } from '@/web/model/profiles/profile-abilities'
import { isDerivedField } from './derived-fields'
import {
  certificateLabels,
  certificateOrder,
  fieldLabels,
  optionLabels,
  otherSections,
  privacyNotes,
  sectionGroups,
  type SectionText,
  sectionTexts,
} from './form-texts'

export interface ProfileFormFieldConfig {
  key: string
  label: string
  placeholder: string
  /** choice: the user's own words do as well */
  type: 'text' | 'textarea' | 'select' | 'choice'
  options: readonly { value: string; label: string }[]
  /** Marked with a star; what keeps a form from being saved is the normaliser's business. */
  required: boolean
  /** Waits behind the section's switch. */
  advanced: boolean
  /** Shown once it says something. */
  derived: boolean
  /** A value from before the options were fixed is shown as such. */
  preserveLegacyChoice: boolean
}

export interface ProfileFormSectionConfig {
  key: string
  dataKey: ProfileSectionKey
  title: string
  description: string
  privacyNote?: string
  isArray: boolean
  collapsible: boolean
  fields: ProfileFormFieldConfig[]
}

const LONG_TEXTS = new Set([
  'major_courses',
  'job_description',
  'achievements',
  'project_description',
  'content',
  'description',
  'summary',
])
const LONG_NAMES =
  /description|responsibilities|dissertation|collaboration_projects|project_links|tools_and_models/
/** Sections with so many more fields that those wait behind a switch. */
const LONG_SECTIONS = new Set([
  'basic_info',
  'education_background',
  'work_experience',
  'project_experience',
  'publications',
  'honors',
  'extracurricular',
])
const RATED = new Set(['proficiency', 'listening_speaking', 'reading_writing'])

function knownField([key, text, placeholder, options]: SectionText['fields'][number]) {
  const long = LONG_TEXTS.has(key) ? 'textarea' : 'text'
  const choosing = key === 'scope_level' ? 'choice' : 'select'
  return {
    key,
    label: text.replace('*', ''),
    placeholder,
    type: options ? choosing : long,
    options: (options ?? []).map((value) => ({ value, label: value })),
    required: text.endsWith('*'),
    advanced: false,
    derived: false,
    preserveLegacyChoice: false,
  } satisfies ProfileFormFieldConfig
}

function choicesOf(section: string, key: string, schema: z.core.$ZodType | undefined) {
  if (section === 'language_proficiency' && RATED.has(key)) return proficiencyLevels
  const inner = schema instanceof z.ZodOptional ? schema.unwrap() : schema
  return inner instanceof z.ZodEnum ? inner.options.map(String) : []
}

/** A field that the record knows and nobody has described. */
function foundField(
  section: ProfileSectionKey,
  { key, label: described }: ProfileSectionInfo['fields'][number],
): ProfileFormFieldConfig {
  const schema = profileSectionSchema(section)?.shape[key]
  const options = choicesOf(section, key, schema)
  const own = section === 'certificates' ? certificateLabels[key] : undefined
  const label = own ?? fieldLabels[key] ?? (described.split('，')[0] || key)
  const typed = LONG_NAMES.test(key) ? 'textarea' : 'text'
  return {
    key,
    label,
    placeholder: options.length > 0 ? '请选择' : `请输入${label}`,
    type: options.length > 0 ? 'select' : typed,
    options: options.map((value) => ({ value, label: optionLabels[key]?.[value] ?? value })),
    required: !(schema instanceof z.ZodOptional),
    advanced: LONG_SECTIONS.has(section) && key !== 'experience_type',
    derived: isDerivedField(section, key),
    preserveLegacyChoice: options === proficiencyLevels,
  }
}

/** Certificates are asked for in an order of their own. */
function certificateRank({ key }: ProfileFormFieldConfig): number {
  const at = certificateOrder.indexOf(key)
  return at < 0 ? certificateOrder.length : at
}

function buildSection({ key: dataKey, label, type, fields }: ProfileSectionInfo) {
  const known = Object.entries<SectionText>(sectionTexts).find(([, one]) => one.dataKey === dataKey)
  const [title, description] = otherSections[dataKey] ?? [label, '']
  const described = (known?.[1].fields ?? []).map(knownField)
  const names = new Set(described.map(({ key }) => key))
  const found = fields
    .filter(({ key }) => !key.endsWith('_attachment_ref') && !names.has(key))
    .map((field) => foundField(dataKey, field))
  const isFirst = ({ key }: ProfileFormFieldConfig) => key === 'experience_type'
  const all = [...found.filter(isFirst), ...described, ...found.filter((one) => !isFirst(one))]
  const privacyNote = privacyNotes[dataKey]
  return {
    key: known?.[0] ?? dataKey,
    dataKey,
    title: known?.[1].title ?? title,
    description: known?.[1].description ?? description,
    ...(privacyNote && { privacyNote }),
    isArray: type === 'array',
    collapsible: known ? Boolean(known[1].collapsible) : true,
    fields:
      dataKey === 'certificates'
        ? all.toSorted((a, b) => certificateRank(a) - certificateRank(b))
        : all,
  } satisfies ProfileFormSectionConfig
}

export interface ProfileFormGroup {
  title: string
  foldable: boolean
  sections: ProfileFormSectionConfig[]
}

/** Every field of the record, in the groups of the form's navigation. */
export function buildProfileFormGroups(): ProfileFormGroup[] {
  const sections = profileSectionCatalogue().map(buildSection)
  const named = new Set(sectionGroups.flatMap((group) => group.sections))
  const rest = sections.filter(({ key }) => !named.has(key))
  return sectionGroups.map(({ title, foldable = false, sections: keys }, at) => ({
    title,
    foldable,
    sections: [
      ...keys.flatMap((key) => sections.find((section) => section.key === key) ?? []),
      ...(at === sectionGroups.length - 1 ? rest : []),
    ],
  }))
}

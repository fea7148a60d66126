import {
  flattenScalarFields,
  normalizeActivityType,
  normalizeAddressType,
  normalizeExperienceType,
  normalizeMobileNumber,
  normalizeYesNo,
  pickField,
} from './pick'
import { mergeStandardizedTests } from './standardized-tests'
import { isRecord, type LooseRecord, splitListValue, textOf } from './values'

/** How a field is read out of the older record: its former names, or a rule. */
type Source = readonly string[] | ((entry: LooseRecord) => unknown)
type Mapping = Readonly<Record<string, Source>>

/** Plain values are carried over under their names; a field named here follows its rule alone. */
function mapRecord(source: unknown, mapping: Mapping = {}): LooseRecord {
  const record = isRecord(source) ? source : {}
  const mapped = Object.entries(mapping).map(([field, from]): [string, unknown] => [
    field,
    typeof from === 'function' ? from(record) : pickField(record, ...from),
  ])
  const whole = { ...flattenScalarFields(record), ...Object.fromEntries(mapped) }
  return Object.fromEntries(Object.entries(whole).filter(([, value]) => value !== undefined))
}

const raw = (entry: LooseRecord, ...keys: string[]): unknown =>
  keys.map((key) => entry[key]).find((value) => value !== undefined && value !== null)

const yesNo =
  (...keys: string[]) =>
  (entry: LooseRecord) =>
    normalizeYesNo(raw(entry, ...keys))
const mobile =
  (...keys: string[]) =>
  (entry: LooseRecord) =>
    normalizeMobileNumber(pickField(entry, ...keys))

/** Courses may hold a comma of their own, as "C, C++" does. */
export function splitCourseList(value: unknown): string[] | undefined {
  const pieces = Array.isArray(value)
    ? splitListValue(value, 'multiline')
    : splitListValue(textOf(value).split(/[、，;；\r\n]+/), 'multiline')
  return pieces.length > 0 ? pieces : undefined
}

const person: Mapping = {
  name: ['name', 'english_name'],
  phone_number: mobile('phone_number'),
  emergency_contact_number: mobile('emergency_contact_number'),
  height_cm: ['height_cm', 'height'],
  weight_kg: ['weight_kg', 'weight'],
  political_join_date: ['political_join_date', 'party_date'],
  work_experience_years: ['work_experience_years', 'years_of_work_experience'],
  wechat: ['wechat', 'wechat_id'],
  student_origin: ['student_origin', 'exam_registration_address'],
  specialty: ['specialty', 'special_skills'],
  health_status: ['health_status', 'health_condition'],
  homepage: ['homepage', 'personal_website'],
}

function scoreOf(entry: LooseRecord): string | undefined {
  const gpa = pickField(entry, 'gpa')
  const base = pickField(entry, 'gpa_base')
  const whole = gpa && base && !gpa.includes('/') ? `${gpa}/${base}` : gpa
  return pickField(entry, 'score') ?? whole ?? pickField(entry, 'academic_score')
}

const school: Mapping = {
  score: scoreOf,
  major_courses: ({ major_courses: courses }) => splitCourseList(courses),
  study_duration: ['study_duration', 'length_of_schooling'],
  research_direction: ['research_direction', 'research'],
  supervisor: ['supervisor', 'tutor'],
  class_ranking: ['class_ranking', 'class_rank'],
  major_ranking: ['major_ranking', 'major_rank'],
  education_type: ['education_type', 'form_of_study'],
  school_type: ['school_type', 'tier'],
  admission_batch: ['admission_batch', 'ncee_admission_category'],
  training_mode: ['training_mode', 'cultivation_mode'],
  diploma_number: ['diploma_number', 'educational_certificate_number'],
  degree_number: ['degree_number', 'degree_certificate_number'],
  counselor_name: ['counselor_name', 'department_contact'],
  counselor_phone: ['counselor_phone', 'department_contact_number'],
  recommendation_status: yesNo('recommendation_status'),
  national_scholarship: yesNo('national_scholarship'),
  exchange_student: yesNo('exchange_student'),
  overseas_education: yesNo('overseas_education', 'overseas_education_experience'),
}

const job = (fallback: string): Mapping => ({
  achievements: (entry) => raw(entry, 'achievements') ?? pickField(entry, 'work_achievements'),
  experience_type: ({ experience_type: type }) => normalizeExperienceType(type, fallback),
  is_current: yesNo('is_current'),
  resignation_reason: ['resignation_reason', 'reason_for_leaving'],
})

const project: Mapping = {
  team_type: ['team_type', 'participate_number'],
  role: ['role', 'position'],
  responsibilities: ['responsibilities', 'my_duties'],
  achievements: (entry) => raw(entry, 'achievements') ?? pickField(entry, 'project_results'),
}

const research: Mapping = {
  lab_name: ['lab_name', 'laboratory', 'organization', 'department', 'company', 'project_name'],
  research_direction: ['research_direction', 'research'],
  team_type: ['team_type', 'participate_number'],
  role: ['role', 'position'],
  description: ['description', 'project_description', 'job_description', 'my_duties'],
  achievements: (entry) =>
    raw(entry, 'achievements') ?? pickField(entry, 'work_achievements', 'project_results'),
}

const publication: Mapping = {
  title: ['title', 'paper_name'],
  journal: ['journal', 'journal_name'],
  summary: ['summary', 'paper_description'],
  authors: ({ authors }) => authors ?? undefined,
  skills_involved: ({ skills_involved: skills }) => skills ?? undefined,
}

const honor: Mapping = {
  scope_level: ['scope_level', 'honor_level'],
  award: ['award', 'award_grade', 'honor_level'],
  description: ['description', 'honor_description'],
  honor_date: ['honor_date', 'honor_time'],
  awarding_body: ['awarding_body', 'honor_org'],
}

const activity: Mapping = {
  organization: ['organization', 'organization_name', 'activity_name'],
  activity_type: ({ activity_type: type }) => normalizeActivityType(type),
  description: (entry) =>
    pickField(entry, 'description') ??
    ([pickField(entry, 'job_description'), pickField(entry, 'my_duties')]
      .filter(Boolean)
      .join('\n') ||
      undefined),
}

const language: Mapping = {
  language: ['language', 'language_type'],
  certificate_name: ['certificate_name', 'certification_name'],
  obtained_date: ['obtained_date', 'time_received'],
  proficiency: ['proficiency', 'level_of_mastery'],
  listening_speaking: ['listening_speaking', 'listening_and_speaking_skills'],
  reading_writing: ['reading_writing', 'reading_and_writing_skills'],
}

const certificate: Mapping = {
  certificate_name: ['certificate_name', 'certification_name'],
  obtained_date: ['obtained_date', 'certification_date'],
  description: ['description', 'certification_description'],
  certificate_number: ['certificate_number', 'certification_number'],
  issuing_organization: ['issuing_organization', 'certification_auth_department'],
}

const computerSkill: Mapping = {
  name: ['name', 'certification_name'],
  proficiency: ['proficiency', 'level_of_mastery'],
  obtained_date: ['obtained_date', 'time_received'],
}

/** The entries under the first of the names that holds a list. */
function entriesOf(data: LooseRecord, ...keys: string[]): LooseRecord[] {
  const list = keys.map((key) => data[key]).find(Array.isArray) ?? []
  return list.filter(isRecord)
}

const joinFields = (entry: LooseRecord, ...groups: string[][]) =>
  groups
    .map((keys) => pickField(entry, ...keys))
    .filter(Boolean)
    .join(' ')

function skillsOf(data: LooseRecord): LooseRecord {
  const told = isRecord(data['skills']) ? data['skills'] : {}
  const orElse = (value: unknown, fallback: unknown) => {
    const list = splitListValue(value, 'inline')
    return list.length > 0 ? list : fallback
  }
  const tongues = entriesOf(data, 'language_proficiency').map((entry) =>
    joinFields(
      entry,
      ['language_type', 'language'],
      ['certification_name', 'certificate_name'],
      ['level_of_mastery', 'proficiency'],
    ),
  )
  const programs = entriesOf(data, 'computer_skills').map((entry) =>
    joinFields(entry, ['certification_name', 'name'], ['level_of_mastery', 'proficiency']),
  )
  const papers = entriesOf(data, 'certificates').map((entry) =>
    joinFields(entry, ['certification_name', 'certificate_name']),
  )
  const hobbies = isRecord(data['basic_info']) ? data['basic_info']['hobbies'] : undefined
  return {
    languages: orElse(told['languages'], tongues.filter(Boolean)),
    computer_skills: orElse(told['computer_skills'], programs.filter(Boolean)),
    other_skills: orElse(told['other_skills'], papers.filter(Boolean)),
    hobbies: orElse(told['hobbies'], hobbies),
  }
}

function selfEvaluationOf(source: unknown): LooseRecord {
  if (!Array.isArray(source)) return mapRecord(source, { content: ['content'] })
  const texts = source
    .filter(isRecord)
    .map((item) =>
      [pickField(item, 'self_evaluation', 'content'), pickField(item, 'skill_introduction')]
        .filter(Boolean)
        .join('\n'),
    )
  return { content: texts.filter(Boolean).join('\n\n') || undefined }
}

/** Résumés were once read into another layout, which stored files still have. */
export const isLegacyResumeShape = (data: unknown): boolean =>
  isRecord(data) &&
  (['internship_experience', 'papers_and_works', 'cadre_experience'].some((key) => key in data) ||
    Array.isArray(data['self_evaluation']))

/** The older layout in the profile's own. */
export function fromLegacyResume(input: unknown): LooseRecord {
  const data = isRecord(input) ? input : {}
  const list = (mapping: Mapping, ...keys: string[]) =>
    entriesOf(data, ...keys).map((entry) => mapRecord(entry, mapping))
  const asLeader = (entry: LooseRecord) => ({
    ...entry,
    activity_type: normalizeActivityType(entry['activity_type'], 'campus_leadership'),
  })
  const supplementary = isRecord(data['supplementary']) ? data['supplementary'] : {}
  const additional = isRecord(data['additional_info']) ? data['additional_info'] : {}

  return {
    basic_info: mapRecord(data['basic_info'], person),
    education_background: list(school, 'education_background'),
    work_experience: [
      ...list(job('internship'), 'internship_experience'),
      ...list(job('employment'), 'work_experience'),
    ],
    project_experience: list(project, 'project_experience'),
    research_experience: list(research, 'research_experience'),
    publications: [...list(publication, 'publications'), ...list(publication, 'papers_and_works')],
    honors: list(honor, 'honors'),
    extracurricular: [
      ...entriesOf(data, 'extracurricular'),
      ...entriesOf(data, 'cadre_experience').map(asLeader),
    ].map((entry) => mapRecord(entry, activity)),
    language_proficiency: list(language, 'language_proficiency'),
    certificates: list(certificate, 'certificates'),
    computer_skills_detail: list(computerSkill, 'computer_skills_detail', 'computer_skills'),
    job_intentions: list(
      { accept_transfer: yesNo('accept_transfer') },
      'job_intentions',
      'job_intention',
    ),
    addresses: list(
      { address_type: ({ address_type: type }) => normalizeAddressType(type) },
      'addresses',
    ),
    training_experience: list(
      {
        training_obtained_certificates: [
          'training_obtained_certificates',
          'training_obtain_certificates',
        ],
      },
      'training_experience',
    ),
    patents: list({}, 'patents', 'patent'),
    family_members: list(
      {
        phone: mobile('phone', 'phone_number'),
        location: ['location', 'family_member_location'],
      },
      'family_members',
      'family_situation',
    ),
    ...(isRecord(data['application_preferences']) && {
      application_preferences: mapRecord(data['application_preferences'], {
        early_internship: yesNo('early_internship'),
        referral_status: yesNo('referral_status'),
        accept_transfer: yesNo('accept_transfer'),
      }),
    }),
    education_awards_summary: flattenScalarFields(data['education_awards_summary']),
    combined_experience: list({}, 'combined_experience'),
    ai_tool_applications: list({}, 'ai_tool_applications'),
    standardized_tests: mergeStandardizedTests(
      entriesOf(data, 'standardized_tests'),
      entriesOf(data, 'language_proficiency'),
    ),
    skills: skillsOf(data),
    self_evaluation: selfEvaluationOf(data['self_evaluation']),
    supplementary: mapRecord(supplementary, {
      content: () =>
        pickField(supplementary, 'content') ?? pickField(additional, 'additional_content'),
    }),
  }
}

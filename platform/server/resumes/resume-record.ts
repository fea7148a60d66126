import { withoutCoverLetter } from './cover-letter'
import { type Entry, type IsKnown, partEntries } from './entries'
import { awardsOf, isAward, itemsOf, paragraphsOf } from './lists'
import { findDate, findPeriod } from './period'
import { readPerson } from './person'
import { isPlace } from './places'
import { headingOf, partSections, type Sections } from './resume-sections'
import { readSchool, take } from './schools'
import { isCertificate, isTest, readTest } from './tests-taken'
import { joinLines, type TextLine } from './text-line'
import {
  isDepartment,
  isDuty,
  isLevel,
  isOrganisation,
  isPost,
  isSchool,
  partRunOn,
} from './titles'

/** "（三甲）" and "（兼职）" tell what kind of employer or job it is. */
const REMARK =
  /^(?:[一二三][级甲乙][甲乙]?等?(?:医院)?|.{0,4}\d+强|上市公司|国企|央企|外企|民企|合资|独资|[校院]级|全职|兼职|实习|远程|线上)$/

/** Who somebody worked for, and as what: what sounds like either, else the first and the second. */
function partJob(fields: string[]) {
  const places = fields.filter(isPlace)
  const remarks = fields.length > 2 ? fields.filter((field) => REMARK.test(field)) : []
  const left = fields.filter((field) => !isPlace(field) && !remarks.includes(field))
  const employer = take(left, (field) => isOrganisation(field) && !isPost(field))
  const department = left.length > 1 ? take(left, isDepartment) : ''
  // "译海语言服务" comes before what somebody did there: "兼职笔译".
  const duties = left.filter(isDuty)
  // "银川顺安汽车服务部" is a place of its own.
  if (!employer && department && left.length === 1 && !isPost(left[0]!) && !isDuty(left[0]!)) {
    return { organization: department, department: '', position: left[0]!, left: places }
  }
  const title = take(left, isPost) || take(left, (field) => field === duties.at(-1))
  if (!employer && left.length === 0) {
    if (department)
      return { organization: department, department: '', position: title, left: places }
    const [within, post] = partRunOn(title)
    return { organization: within, department, position: post, left: places }
  }
  const organization = (employer || (left.shift() ?? '')).replace(
    /[（(]([^（）()]+)[)）]$/,
    (bracket, remark: string) => (REMARK.test(remark) ? '' : bracket),
  )
  const position = title || (left.shift() ?? '')
  return { organization, department, position, left: [...places, ...left] }
}

function readJob({ start, end, fields, lines }: Entry, isInternship: boolean) {
  const { organization, department, position, left } = partJob(fields)
  const others = left.filter((field) => !isPlace(field))
  const isIntern = isInternship || fields.some((field) => /实习|见习|intern/i.test(field))
  return {
    company: organization,
    department: department || others.join(' '),
    position,
    start_time: start,
    end_time: end,
    location: left.filter(isPlace).join(' '),
    job_description: joinLines(lines),
    experience_type: isIntern ? ('internship' as const) : ('employment' as const),
  }
}

function readActivity({ start, end, fields, lines }: Entry) {
  const { organization, department, position } = partJob(fields)
  return {
    organization: [organization, department].filter(Boolean).join(' '),
    position,
    start_time: start,
    end_time: end,
    description: joinLines(lines),
  }
}

/** "Go, gRPC, Raft" beside a project's name tells what it was made with. */
const areTools = (field: string) => /[,，、]/.test(field) && !/\p{Script=Han}/u.test(field)

const isLab = (field: string) => /(实验室|课题组|研究院|研究所|中心|\blab)$/i.test(field)

function readProject({ start, end, fields, lines }: Entry) {
  const tools = fields.slice(1).filter(areTools)
  const left = fields.filter((field) => !tools.includes(field))
  const lab_name = left.length > 1 ? take(left, isLab) : ''
  // Many a project is named like a post: "赛车悬架设计".
  const isRoleFirst = left.length > 1 && isPost(left[0]!) && !left.slice(1).some(isPost)
  const [project_name = '', ...others] = isRoleFirst ? left.toReversed() : left
  const role = take(others, isPost) || (others[0] ?? '')
  const times = { start_time: start, end_time: end }
  return { lab_name, project_name, role, ...times, text: [...tools, joinLines(lines)].join('\n') }
}

/** "（2023、2024）" tells nothing more than the date. */
const DATES_ONLY = /[（(][\d\s、,，/.年月-]*[)）]/g

/** Tables tell beside an award how high it is and who gave it. */
function awardIn(text: string): string {
  const cells = text.split('\t')
  const isBeside = (cell: string) =>
    !isAward(cell) &&
    (/^(?:国家|全国|省|市|区|校|院|系|班)[级内]*$/.test(cell) ||
      isOrganisation(cell) ||
      /^.{2,10}[厅局部委]$/.test(cell))
  return cells.some(isAward) ? cells.filter((cell) => !isBeside(cell)).join('\t') : text
}

function readHonor(row: string) {
  const text = awardIn(row)
    .replace(/(?:(?:19|20)\d{2}\s*[-–—~至]\s*)?((?:19|20)\d{2})\s*学年度?/, '$1年 ')
    .replace(/(?<=(?:19|20)\d{2}\s*年)度/, '')
  const found = findDate(text)
  const honor = (found ? findDate(text.replace(DATES_ONLY, ` ${found.date}`))!.rest : text)
    .replaceAll('\t', ' ')
    .replace(/^(?:曾|荣)?获得?(?=[“\p{Script=Han}])/u, '')
    .trim()
  const award =
    /(特等|一等|二等|三等|金|银|铜|优秀|first|second|third)[^，,]{0,4}(奖(?!学金)|prize)/i.exec(
      honor,
    )?.[0]
  return { honor_name: honor, honor_date: found?.date ?? '', award: award ?? '' }
}

const TONGUES =
  /(英语|日语|韩语|法语|德语|西班牙语|俄语|葡萄牙语|意大利语|阿拉伯语|普通话|粤语|english|mandarin|cantonese|japanese|korean|french|german|spanish|russian|italian|portuguese|arabic)/i
const isTongue = (item: string) => isTest(item) || TONGUES.test(item)
function readSkills(skills: TextLine[] = [], spoken: TextLine[] = [], papers: string[] = []) {
  const all = [...itemsOf(skills), ...itemsOf(spoken)]
  const others = all.filter((item) => !isTongue(item))
  return {
    languages: [...all, ...papers].filter(isTongue),
    computer_skills: others.filter((item) => !isCertificate(item)),
    other_skills: [...others.filter(isCertificate), ...papers.filter((item) => !isTongue(item))],
  }
}

/** Work at one of these is work, also where it stands under "社会实践" or "项目经历". */
const isEmployer = (organization: string) =>
  /(公司|集团|旅行社|酒店|宾馆|餐厅|银行|医院|事务所|工厂|超市)$/.test(organization)

const isJobTitle: IsKnown = (part) => isPost(part) || isOrganisation(part) || isDepartment(part)
const isSchoolTitle: IsKnown = (part) => isSchool(part) || isLevel(part)

/**
 * What stands under "在校情况" without any dates are often awards; "SKILLS & AWARDS" lists some, too,
 * and "其他" also tests.
 */
function withAwardsApart(sections: Sections): Sections {
  const { campus = [], skills = [], honors = [], others = [], certificates = [] } = sections
  const areEntries = campus.some(({ text, isItem }) => !isItem && findPeriod(text))
  const awards = [
    ...(areEntries ? [] : campus.filter(({ text }) => text.length < 60 && isAward(text))),
    ...skills.filter(({ text }) => /^[^:：]{4,90}$/.test(text) && isAward(text)),
  ]
  const papers = others.filter(({ text }) => text.length < 60 && (isAward(text) || isTest(text)))
  return {
    ...sections,
    others: others.filter((line) => !papers.includes(line)),
    certificates: [...certificates, ...papers],
    campus: campus.filter((line) => !awards.includes(line)),
    skills: skills.filter((line) => !awards.includes(line)),
    honors: [...honors, ...awards],
  }
}

/** Finds in a résumé's lines what a profile asks for, by the headings and layouts that are usual. */
export function readResume(written: TextLine[]) {
  const lines = withoutCoverLetter(written)
  const sections = withAwardsApart(partSections(lines))
  const { basic_info, position, hobbies, schooling, introduction } = readPerson(
    sections.person ?? [],
    sections.intention ?? [],
    lines,
  )
  const entries = (name: keyof typeof sections, isKnown: IsKnown) =>
    partEntries(sections[name] ?? [], isKnown)
  const isPaper = (item: string) => isTest(item) || isCertificate(item)
  const certified = itemsOf(sections.certificates)
  const listed = [...awardsOf(sections.honors), ...certified.filter(isAward)]
  const papers = [...certified.filter((item) => !isAward(item)), ...listed.filter(isPaper)].map(
    (item) => item.replace(/^(?:19|20)\d{2}\s*[./年-]\s*\d{1,2}月?\s+/, ''),
  )
  const skills = readSkills(sections.skills, sections.languages, papers)
  const schools = entries('education', isSchoolTitle).map(readSchool)
  const research = entries('research', isPost).map(readProject)
  const activities = entries('campus', isJobTitle)
  const isJob = (entry: Entry) => isEmployer(partJob([...entry.fields]).organization)
  const undertakings = entries('projects', isPost)
  const projects = [
    ...undertakings.filter((entry) => !isJob(entry)).map(readProject),
    // Without a laboratory it is a project like others.
    ...research.filter(({ lab_name }) => !lab_name),
  ]
  return {
    profile_schema_version: 2,
    basic_info,
    education_background: schools.length > 0 ? schools : [schooling],
    work_experience: [
      ...entries('internship', isJobTitle).map((entry) => readJob(entry, true)),
      ...entries('work', isJobTitle).map((entry) => readJob(entry, false)),
      ...[...activities, ...undertakings].filter(isJob).map((entry) => readJob(entry, true)),
    ],
    project_experience: projects.map(({ text, project_name, role, start_time, end_time }) => ({
      project_name,
      role,
      start_time,
      end_time,
      project_description: text,
    })),
    research_experience: research
      .filter(({ lab_name }) => lab_name)
      .map(({ text, ...known }) => ({ ...known, description: text })),
    extracurricular: activities.filter((entry) => !isJob(entry)).map(readActivity),
    honors: listed.filter((item) => !isPaper(item)).map(readHonor),
    publications: paragraphsOf(sections.publications).map((title) => ({
      title,
      publication_date: findDate(title)?.date ?? '',
    })),
    skills: { ...skills, hobbies: [...hobbies, ...itemsOf(sections.hobbies)] },
    standardized_tests: skills.languages
      .flatMap((item) => item.split(/[,，、;；]/))
      .filter(isTest)
      .map(readTest),
    self_evaluation: { content: joinLines(sections.evaluation ?? introduction) },
    ...(sections.others?.some(({ text }) => !headingOf(text)) && {
      supplementary: { content: joinLines(sections.others) },
    }),
    ...(position && { job_intentions: [{ intended_position: position }] }),
  }
}

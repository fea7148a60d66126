import { captionOf } from '@/platform/server/profiles/form-captions'
import { placesFor } from '@/platform/server/profiles/form-places'
import { ADDS } from './form-entries'
import { type Control, type FormPage, isField } from './form-page'

const LISTED = /学校|院校|专业|学历|学位|入学|毕业|起始|终止|开始|结束|公司|单位|职位|岗位/
const RELATIVE = /^(称谓|关系|与?本人关系|家庭关系)$/
const SCHOOL = /学校|院校/
const BEGINS = /(开始|起始)(时间|日期|年月)/
const ENDS = /(结束|终止|截止)(时间|日期|年月)/
const EMPLOYER = /^(实习|工作)?(单位|公司|企业)(名称)?$/
export const isEmployer = ({ name }: Control): boolean => EMPLOYER.test(captionOf(name))
export const isSchool = (control: Control): boolean =>
  isField(control) && placesFor(control.name)[0] === 'education_background.school'
/** What a table of jobs asks, and a profile says of each. */
const jobFields: [RegExp, string][] = [
  [EMPLOYER, 'company'],
  [/^(实习|工作|担任|任职)?(岗位|职位|职务)(名称)?$/, 'position'],
  [/^(开始|起始|入职)/, 'start_time'],
  [/^(结束|终止|截止|离职)/, 'end_time'],
  [/(内容|描述|职责)$/, 'job_description'],
]
const DATE = /日期|时间|年月|出生|生日/
const PLACE = /hometown|location|residence|address/
/** A row of a table has no text between its fields. */
const isControl = (line = '') => line.startsWith('[')

type Placed = Pick<Control, 'ref'>

const outlines = new WeakMap<FormPage, { lines: string[]; places: Map<string, number> }>()

/** The lines of a page, and on which of them each control stands: every field asks for that. */
function outlineOf(page: FormPage) {
  const outlineBefore = outlines.get(page)
  if (outlineBefore) return outlineBefore
  const lines = page.text.split('\n')
  const places = new Map<string, number>()
  for (const [at, line] of lines.entries()) {
    const [, ref] = /^\[(\S+)\] /.exec(line) ?? []
    if (ref && !places.has(ref)) places.set(ref, at)
  }
  const outline = { lines, places }
  outlines.set(page, outline)
  return outline
}

function blockAround(page: FormPage, control: Placed) {
  const { lines, places } = outlineOf(page)
  const { controls } = page
  const placeOf = ({ ref }: Placed) => places.get(ref) ?? -1
  let [first, last] = [placeOf(control), placeOf(control)]
  while (isControl(lines[first - 1])) first -= 1
  while (isControl(lines[last + 1])) last += 1
  const isNear = (one: Control) => placeOf(one) >= first && placeOf(one) <= last
  const near = controls.filter((one) => !one.choices && isField(one) && isNear(one))
  return { near, above: lines.slice(Math.max(0, first - MOST_HEADINGS), first) }
}
const MOST_HEADINGS = 12

/** A list of several schools that has all their fields in the form: it ends with a button for one more. */
function schoolsAround(page: FormPage, { ref }: Placed): Control[] {
  const { places } = outlineOf(page)
  const { controls } = page
  const placeOf = (one: Placed) => places.get(one.ref) ?? -1
  const adds = controls.filter(({ name }) => ADDS.test(name.trim())).map(placeOf)
  const [own, end] = [placeOf({ ref }), adds.find((at) => at > placeOf({ ref })) ?? -1]
  const start = adds.findLast((at) => at < own) ?? -1
  const near = controls
    .filter((one) => isField(one) && placeOf(one) > start && placeOf(one) < end)
    .toSorted((a, b) => placeOf(a) - placeOf(b))
  const schools = near.filter(({ name }) => SCHOOL.test(name))
  return schools.some((one) => placeIn(near, one) > 0) ? near : []
}

/** Lists beside each other that ask for one thing in steps, such as a province and its town. */
function areSteps(near: Control[], name: string): boolean {
  const places = near.flatMap((one, at) => (one.name === name ? at : []))
  const isTogether = places.every((place, at) => at === 0 || place === places[at - 1]! + 1)
  return places.length > 1 && isTogether && placesFor(name).some((place) => PLACE.test(place))
}

/** Which part of a table a field asks for, or which step of a place. */
export function rowOf(page: FormPage, { ref, name }: Control) {
  const schools = schoolsAround(page, { ref })
  const near = schools.length > 0 ? schools : blockAround(page, { ref }).near
  const isSchools = near.some((one) => SCHOOL.test(one.name))
  const meant = isSchools ? name.replace(BEGINS, '入学$2').replace(ENDS, '毕业$2') : name
  const namesakes = near.filter((one) => one.name === name)
  const at = Math.max(
    0,
    namesakes.findIndex((one) => one.ref === ref),
  )
  const step = areSteps(near, name) ? at : undefined
  const isJobs = !isSchools && near.some(isEmployer)
  const [, said] = jobFields.find(([asked]) => isJobs && asked.test(captionOf(name))) ?? []
  const school = isSchools ? near.filter((one) => SCHOOL.test(one.name))[at]?.value : undefined
  return {
    name: meant,
    row: (said || schools.length > 0 || LISTED.test(name)) && step === undefined ? at : 0,
    step,
    /** Where a profile says it, which the name alone doesn't tell. */
    place: said && `work_experience.${said}`,
    /** The others in its row, for a row that stands below others. */
    beside: step === undefined && at > 0 ? near.filter((one) => placeIn(near, one) === at) : [],
    /** Whose it is: the employer, or of several schools a later one. */
    owner: isJobs ? near.filter(isEmployer)[at]?.value : at > 0 ? school : undefined,
    school,
    /** All that stands in its row. */
    mates: near.filter((one) => placeIn(near, one) === at),
  }
}

/** "拾光传媒的开始日期", where a form asks the same of each job. */
export function entryNameOf(page: FormPage, control: Control): string | undefined {
  const { owner } = rowOf(page, control)
  return owner && owner !== control.value ? `${owner}的${captionOf(control.name)}` : undefined
}
/** One of the lists in which a place is chosen step by step. */
export const isInSteps = (page: FormPage, control: Control): boolean =>
  rowOf(page, control).step !== undefined

/** A date may have a list for its year, its month and its day. */
export function isDateInLists(page: FormPage, { ref, name }: Control): boolean {
  const { near } = blockAround(page, { ref })
  const lists = near.filter((one) => one.name === name && one.role !== 'textbox')
  const isOne = near.indexOf(lists.at(-1)!) - near.indexOf(lists[0]!) === lists.length - 1
  return DATE.test(name) && isOne && lists.length > 1 && lists.length < 4
}

const placeIn = (near: Control[], control: Control) =>
  near.filter((one) => one.name === control.name).indexOf(control)

const FEWEST = /至少.{0,4}([一二两三\d])[个名位]?人?/
const COUNTS = ['', '一', '二两', '三']

/** Whom a field is about that was named by `withRelatives`. */
export const relativeIn = (name: string): string | undefined => /^家庭成员\d/.exec(name)?.[0]

/** What a table asks of relatives is nothing that its user's own fields say. */
export function withRelatives(page: FormPage): FormPage {
  const fields = page.controls.filter(isField)
  /** Who is called in an emergency is a single one. */
  const isContacts = (at: number) =>
    fields.slice(Math.max(0, at - 3), at).some(({ name }) => name.includes('联系人'))
  const first = fields.find(({ name }, at) => RELATIVE.test(captionOf(name)) && !isContacts(at))
  if (!first) return page
  const { near, above } = blockAround(page, first)
  const [, fewest = ''] = FEWEST.exec(above.join('\n')) ?? []
  const count = Number(fewest) || COUNTS.findIndex((words) => fewest && words.includes(fewest))
  const controls = page.controls.map((control) => {
    if (!near.includes(control) || near.indexOf(control) < near.indexOf(first)) return control
    const row = placeIn(near, control) + 1
    const required = control.required || row <= count
    return { ...control, name: `家庭成员${row}${captionOf(control.name)}`, required }
  })
  return { ...page, controls }
}

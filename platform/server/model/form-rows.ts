import { captionOf } from '@/platform/server/profiles/form-captions'
import { placesFor } from '@/platform/server/profiles/form-places'
import { type Control, type FormPage, isField } from './form-page'

const LISTED = /学校|院校|专业|学历|学位|入学|毕业|起始|终止|开始|结束|公司|单位|职位|岗位/
const RELATIVE = /^(称谓|关系|与?本人关系|家庭关系)$/
const SCHOOL = /学校|院校/
const BEGINS = /(开始|起始)(时间|日期|年月)/
const ENDS = /(结束|终止|截止)(时间|日期|年月)/
const PLACE = /hometown|location|residence|address/
/** A row of a table has no text between its fields. */
const isControl = (line = '') => line.startsWith('[')

type Placed = Pick<Control, 'ref'>

function blockAround({ text, controls }: FormPage, control: Placed) {
  const lines = text.split('\n')
  const placeOf = ({ ref }: Placed) => lines.findIndex((line) => line.startsWith(`[${ref}] `))
  let [first, last] = [placeOf(control), placeOf(control)]
  while (isControl(lines[first - 1])) first -= 1
  while (isControl(lines[last + 1])) last += 1
  const isNear = (one: Control) => placeOf(one) >= first && placeOf(one) <= last
  const near = controls.filter((one) => !one.choices && isField(one) && isNear(one))
  return { near, above: lines.slice(Math.max(0, first - MOST_HEADINGS), first) }
}
const MOST_HEADINGS = 12

/** Lists beside each other that ask for one thing in steps, such as a province and its town. */
function isInSteps(near: Control[], name: string): boolean {
  const places = near.flatMap((one, at) => (one.name === name ? at : []))
  const isTogether = places.every((place, at) => at === 0 || place === places[at - 1]! + 1)
  return places.length > 1 && isTogether && placesFor(name).some((place) => PLACE.test(place))
}

/** Which part of a table a field asks for, or which step of a place. */
export function rowOf(page: FormPage, { ref, name }: Control) {
  const { near } = blockAround(page, { ref })
  const isSchools = near.some((one) => SCHOOL.test(one.name))
  const meant = isSchools ? name.replace(BEGINS, '入学$2').replace(ENDS, '毕业$2') : name
  const namesakes = near.filter((one) => one.name === name)
  const at = Math.max(
    0,
    namesakes.findIndex((one) => one.ref === ref),
  )
  const step = isInSteps(near, name) ? at : undefined
  return {
    name: meant,
    row: LISTED.test(name) && step === undefined ? at : 0,
    step,
    /** The others in its row, for a row that stands below others. */
    beside: step === undefined && at > 0 ? near.filter((one) => placeIn(near, one) === at) : [],
  }
}
const placeIn = (near: Control[], control: Control) =>
  near.filter((one) => one.name === control.name).indexOf(control)

const FEWEST = /至少.{0,4}([一二两三\d])[个名位]?人?/
const COUNTS = ['', '一', '二两', '三']

/** Whom a field is about that was named by `withRelatives`. */
export const relativeIn = (name: string): string | undefined => /^家庭成员\d/.exec(name)?.[0]

/** What a table asks of relatives is nothing that its user's own fields say. */
export function withRelatives(page: FormPage): FormPage {
  const isKin = ({ name }: Control) => RELATIVE.test(captionOf(name))
  const first = page.controls.find(isKin)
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

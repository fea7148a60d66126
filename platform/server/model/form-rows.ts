import { captionOf } from '@/platform/server/profiles/form-captions'
import type { Control, FormPage } from './form-page'

const LISTED = /学校|院校|专业|学历|学位|入学|毕业|起始|终止|开始|结束|公司|单位|职位|岗位/
const RELATIVE = /^(称谓|关系|与?本人关系|家庭关系)$/
const SCHOOL = /学校|院校/
const BEGINS = /(开始|起始)(时间|日期|年月)/
const ENDS = /(结束|终止|截止)(时间|日期|年月)/
/** A row of a table has no text between its fields. */
const isControl = (line = '') => line.startsWith('[')

/** Whom a field asks about: the row of a table, and whether that is about a relative. */
export function rowOf({ text, controls }: FormPage, { ref, name }: Control) {
  const lines = text.split('\n')
  const at = lines.findIndex((line) => line.startsWith(`[${ref}] `))
  let [first, last] = [at, at]
  while (isControl(lines[first - 1])) first -= 1
  while (isControl(lines[last + 1])) last += 1
  const isNear = (one: Control) => {
    const place = lines.findIndex((line) => line.startsWith(`[${one.ref}] `))
    return place >= first && place <= last
  }
  const near = controls.filter((one) => !one.choices && isNear(one))
  const isSchools = near.some((one) => SCHOOL.test(one.name))
  const meant = isSchools ? name.replace(BEGINS, '入学$2').replace(ENDS, '毕业$2') : name
  const namesakes = near.filter((one) => one.name === name)
  const row = LISTED.test(name) ? namesakes.findIndex((one) => one.ref === ref) : 0
  return {
    name: meant,
    row: Math.max(0, row),
    isRelatives: near.some((one) => RELATIVE.test(captionOf(one.name))),
  }
}

import { type Control, type FormPage, isField } from './form-page'

export const ADDS = /^[+＋]?\s*(添加|新增|增加)/
export const ADDS_JOB = /^[+＋]?\s*(添加|新增|增加).{0,3}(实习|工作)(经[历验])?$/
export const ADDS_SCHOOL = /^[+＋]?\s*(添加|新增|增加).{0,3}(教育|学习)(经历|背景)?$/
export const NONE = /^- (暂无|尚无|还没有|没有添加)/
export const KEEPS = /^(保\s*存|确\s*定|确\s*认|完\s*成)$/

const EDITS = /^(编辑|修改)$/
const LACKS = /^- (待补充|待完善|缺少|信息不完整)/m

/** The first entry of a list, read by the site out of a résumé, of which it says that something is missing. */
function findLacking({ text, controls }: FormPage): Control | undefined {
  const openers = controls.filter(({ name }) => ADDS.test(name) || EDITS.test(name.trim()))
  return openers.find(({ ref, name }, place) => {
    const isFirst = EDITS.test(name.trim()) && ADDS.test(openers[place - 1]?.name ?? '')
    const behind = text.slice(text.indexOf(`\n[${ref}] `) + 1)
    const [, said = ''] = /^(?:\[.*\n)+((?:- .*(?:\n|$))*)/.exec(behind) ?? []
    return isFirst && LACKS.test(said)
  })
}

/** What a list that a form can't do without still lacks: what opens an entry, and what keeps it once it is open. */
export function findGap(page: FormPage) {
  const { text, controls } = page
  const lines = text.split('\n')
  const at = lines.findIndex((line, place) => {
    const isList = /^- [*✱]/.test(line) && NONE.test(lines[place + 2] ?? '')
    return isList && controls.some((one) => isAt(one, lines[place + 1]) && ADDS.test(one.name))
  })
  const add = controls.find((one) => at >= 0 && isAt(one, lines[at + 1])) ?? findLacking(page)
  if (!add) return undefined
  const behind = controls.slice(controls.indexOf(add) + 1)
  const keep = behind.findLast(({ name }) => KEEPS.test(name.trim()))
  const hasFields = keep && behind.slice(0, behind.indexOf(keep)).some((one) => isField(one))
  return { add, keep: hasFields ? keep : undefined }
}

const isAt = ({ ref }: Control, line = '') => line.startsWith(`[${ref}] `)

export const TITLE = /^- (添加|新增|增加|编辑)/

/** An open entry lies over its form: only its own fields can be filled in now. */
export function openPart(page: FormPage): FormPage {
  const keep = findGap(page)?.keep
  const lines = page.text.split('\n')
  const start = lines.findLastIndex((line) => TITLE.test(line))
  if (!keep || start < 0) return page
  const own = new Set(lines.slice(start).map((line) => /^\[(\S+)\]/.exec(line)?.[1]))
  const controls = page.controls.filter((one) =>
    one.choices ? one.choices.every(({ ref }) => own.has(ref)) : own.has(one.ref),
  )
  return controls.includes(keep) ? { ...page, controls } : page
}

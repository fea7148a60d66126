import type { Step } from '@/platform/server/model/chat-request'
import { factIn, valueAt } from '@/platform/server/profiles/facts'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { OTHER_FACTS } from '@/platform/server/profiles/form-places'
import { writtenFor } from '@/platform/server/profiles/written-answers'
import { stepHead, stepTexts } from '@/web/model/agents/model-texts'
import { profileSectionCatalogue } from '@/web/model/profile-form'
import { type Blank, findBlanks } from './entry-blanks'
import {
  bare,
  entryListsOn,
  type EntryList,
  isWritten,
  type Known,
  knownFor,
  pairsOf,
} from './entry-lists'
import { KEEPS, TITLE } from './form-entries'
import { type Control, type FormPage, isField, readForm } from './form-page'

const SPAN = /^起止/

/** What forms ask of an entry in words of their own; an entry of a profile has some of these. */
const asked: [RegExp, string[]][] = [
  [/学校|院校/, ['school']],
  [/^(起止|开始|起始|入学|入职)/, ['start_time']],
  [/^(结束|终止|截止|毕业|离职)/, ['end_time']],
  [/学历/, ['education_level']],
  [/学位/, ['degree']],
  [/学院|院系/, ['institute']],
  [/^(所学|就读|主修)?专业(名称)?$/, ['major']],
  [/排名/, ['major_ranking', 'ranking', 'class_ranking']],
  [/^项目(名称)?$/, ['project_name']],
  [/角色/, ['role']],
  [/部门/, ['department']],
  [/(公司|单位|企业)(名称)?$/, ['company']],
  [/职位|岗位|职务/, ['position']],
  [/(内容|描述|职责|介绍)$/, ['job_description', 'project_description', 'responsibilities']],
]

function keysFor(caption: string, section: string): string[] {
  const fields = profileSectionCatalogue().find(({ key }) => key === section)?.fields ?? []
  const own = fields.filter(({ label }) => captionOf(label) === caption).map(({ key }) => key)
  return [...own, ...(asked.find(([pattern]) => pattern.test(caption))?.[1] ?? [])]
}

/** An entry of a list that is open to be written, over the form that it belongs to. */
export interface OpenEntry {
  list: EntryList
  /** Only what it asks itself. */
  page: FormPage
  keep: Control
  close?: Control
  /** What it is about, as far as the profile has it. */
  known?: Known
  /** What the profile says to one of its fields. */
  answer: (control: Control) => string
}

const CLOSES = /^(取\s*消|关\s*闭|[✕×xX])$/

const textIn = (fields: Control[]) => fields.map(({ value }) => value).join(' ')

/** Which one is written there: what its fields say tells it, else the first one that the list lacks. */
function knownIn(list: EntryList, all: Known[], text: string, steps: readonly Step[]) {
  const listed = new Set(pairsOf(list.entries, ({ head }) => head, all).values())
  const others = all.filter((one) => !listed.has(one))
  const [found] = pairsOf([text], (item) => item, [...others, ...listed]).values()
  return found ?? others.find((one) => !isWritten(steps, one))
}

const isDue = ({ list, fields }: Blank, profile: object, steps: readonly Step[]) =>
  knownIn(list, knownFor(list.title, profile, []), textIn(fields), steps) !== undefined

/** A list that has all that is known needs no other entry, although there are fields for one. */
export function withoutSpare(page: FormPage, profile: object, steps: readonly Step[]): FormPage {
  const spare = findBlanks(page).filter((one) => {
    const isBegun = textIn(one.fields).trim() !== ''
    const isKnown = knownFor(one.list.title, profile, []).length > 0
    return !isBegun && (isKnown || one.list.entries.length > 0) && !isDue(one, profile, steps)
  })
  const gone = spare.flatMap(({ fields, keep }) => [...fields, keep])
  return gone.length > 0
    ? { ...page, controls: page.controls.filter((one) => !gone.includes(one)) }
    : page
}

/** Where the fields of an entry begin that lies over its form: below the name of its list, said once more. */
function findDialog(page: FormPage, lists: EntryList[]) {
  const lines = page.text.split('\n')
  const isAgain = (line: string, at: number) =>
    lists.some(({ title, add }) => {
      const button = lines.findIndex((one) => one.startsWith(`[${add.ref}] `))
      return title !== '' && bare(title) === bare(line) && button < at
    })
  const start = lines.findLastIndex((line, at) => TITLE.test(line) || isAgain(line, at))
  const list = lists.find(({ title }) => title !== '' && lines[start]?.includes(title))
  if (!list) return undefined
  const refs = new Set(lines.slice(start).map((line) => /^\[(\S+)\]/.exec(line)?.[1]))
  const own = page.controls.filter(({ ref }) => refs.has(ref))
  const keep = own.findLast(({ name }) => KEEPS.test(name.trim()))
  const fields = own.filter((one) => isField(one))
  return keep && fields.length > 0 ? { list, own, keep, fields } : undefined
}

const ADDED = new RegExp(
  `${stepHead('click', '([^」]*(?:添加|新增|增加)[^」]+)')}${stepTexts.done}`,
)
const KEPT = new RegExp(
  `${stepHead('click', '(?:保\\s*存|确\\s*[定认]|完\\s*成|取\\s*消|返\\s*回)')}${stepTexts.done}`,
)

/** Old sites have a page of its own for each entry, which the button below its list has led to. */
function findOwnPage(page: FormPage, steps: readonly Step[]) {
  const at = steps.findLastIndex(({ result }) => ADDED.test(result))
  if (at < 0 || steps.slice(at).some(({ result }) => KEPT.test(result))) return undefined
  const [, pressed] = ADDED.exec(steps[at]!.result) ?? []
  const before = steps.slice(0, at).flatMap(({ result }) => readForm(result) ?? [])
  const list = before
    .flatMap((one) => entryListsOn(one))
    .findLast(({ add }) => add.name === pressed)
  const keep = page.controls.findLast(({ name }) => KEEPS.test(name.trim()))
  const fields = page.controls.filter((one) => isField(one))
  return list && keep && fields.length > 0 ? { list, own: page.controls, keep, fields } : undefined
}

export function openEntryOn(
  page: FormPage,
  profile: object,
  steps: readonly Step[],
): OpenEntry | undefined {
  const lists = entryListsOn(page)
  const open =
    findDialog(page, lists) ??
    findBlanks(page).find((one) => isDue(one, profile, steps)) ??
    (lists.length === 0 ? findOwnPage(page, steps) : undefined)
  if (!open) return undefined
  const { list, own, keep, fields } = open
  const known = knownIn(list, knownFor(list.title, profile, lists), textIn(fields), steps)
  // Its fields have the names of others, which ask of somebody's other jobs.
  const nameOf = ({ name }: Control) => (known ? `${known.name}的${captionOf(name)}` : name)
  const captions = new Map(fields.map(({ ref, name }) => [ref, captionOf(name)]))
  const valueOf = ({ section, row }: Known, key: string) =>
    valueAt(profile, `${section}.${key}`, row)
  return {
    list,
    page: {
      ...page,
      controls: own.map((one) => (captions.has(one.ref) ? { ...one, name: nameOf(one) } : one)),
    },
    keep,
    close: own.find(({ name }) => CLOSES.test(name.trim())),
    known,
    answer({ ref, name }) {
      const caption = captions.get(ref) ?? ''
      const said =
        known &&
        keysFor(caption, known.section)
          .map((key) => valueOf(known, key))
          .find(Boolean)
      const end = known && SPAN.test(caption) && valueOf(known, 'end_time')
      if (said && end) return `${said} 至 ${end}`
      return said ? writtenFor(caption, said) : factIn(profile, { place: OTHER_FACTS, name })
    },
  }
}

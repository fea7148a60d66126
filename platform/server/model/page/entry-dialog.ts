import type { Step } from '@/platform/server/model/chat-request'
import { factIn, valueAt } from '@/platform/server/profiles/facts'
import { captionOf, writtenFor } from '@/platform/server/profiles/form-captions'
import { OTHER_FACTS } from '@/platform/server/profiles/form-places'
import { profileSectionCatalogue } from '@/web/model/profile-form'
import {
  entryListsOn,
  type EntryList,
  isWritten,
  type Known,
  knownFor,
  pairsOf,
} from './entry-lists'
import { KEEPS, TITLE } from './form-entries'
import { type Control, type FormPage, isField } from './form-page'

/** What forms ask of an entry in words of their own; an entry of a profile has some of these. */
const asked: [RegExp, string[]][] = [
  [/^(开始|起始|入学|入职)/, ['start_time']],
  [/^(结束|终止|截止|毕业|离职)/, ['end_time']],
  [/学校|院校/, ['school']],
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

/** Which one is written there: what its fields say tells it, else the first one that the list lacks. */
function knownIn(list: EntryList, all: Known[], text: string, steps: readonly Step[]) {
  const listed = new Set(pairsOf(list.entries, ({ head }) => head, all).values())
  const others = all.filter((one) => !listed.has(one))
  const [found] = pairsOf([text], (item) => item, [...others, ...listed]).values()
  return found ?? others.find((one) => !isWritten(steps, one))
}

export function openEntryOn(
  page: FormPage,
  profile: object,
  steps: readonly Step[],
): OpenEntry | undefined {
  const lines = page.text.split('\n')
  const start = lines.findLastIndex((line) => TITLE.test(line))
  const title = lines[start] ?? ''
  const lists = entryListsOn(page)
  const list = lists.find((one) => one.title !== '' && title.includes(one.title))
  if (!list) return undefined
  const refs = new Set(lines.slice(start).map((line) => /^\[(\S+)\]/.exec(line)?.[1]))
  const own = page.controls.filter(({ ref }) => refs.has(ref))
  const keep = own.findLast(({ name }) => KEEPS.test(name.trim()))
  const fields = own.filter((one) => isField(one))
  if (!keep || fields.length === 0) return undefined
  const text = fields.map(({ value }) => value).join(' ')
  const known = knownIn(list, knownFor(list.title, profile, lists), text, steps)
  // Its fields have the names of others, which ask of somebody's other jobs.
  const nameOf = ({ name }: Control) => (known ? `${known.name}的${captionOf(name)}` : name)
  const captions = new Map(fields.map(({ ref, name }) => [ref, captionOf(name)]))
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
          .map((key) => valueAt(profile, `${known.section}.${key}`, known.row))
          .find(Boolean)
      return said ? writtenFor(caption, said) : factIn(profile, { place: OTHER_FACTS, name })
    },
  }
}

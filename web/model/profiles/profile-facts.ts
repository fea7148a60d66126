import type { AskFirst } from '@/web/model/agents/agent-commands'
import { askFirst, questionId } from '@/web/model/agents/own-words'
import type { AskUserQuestion } from '@/web/model/agents/question'
import { isSaid, isTold, speaksOf } from '@/web/model/agents/told-values'
import {
  hasContent,
  isRecord,
  profileFieldLabel,
  profileSectionTable,
  sameValue,
} from '@/web/model/profile-form'
import type { ProfileRecord } from './profile-record'

/** A fact that would read differently; without `after` it would be gone. */
export interface FactChange {
  /** As the user knows it: "电子邮箱". */
  label: string
  before: string
  after: string
}

function textOf(value: unknown): string {
  if (!hasContent(value)) return ''
  if (isRecord(value)) return Object.values(value).map(textOf).filter(Boolean).join('、')
  return typeof value === 'string' ? value.trim() : JSON.stringify(value)
}

const BESIDE = '补充信息'
/** What a profile says beside its fields: a fact to a line. */
const linesOf = (section: unknown): string[] =>
  isRecord(section) ? textOf(section['content']).split('\n').filter(Boolean) : []

const lacks = (list: unknown[]) => (one: unknown) => !list.some((other) => sameValue(one, other))

const fieldName = (field: string) => profileFieldLabel(field).replace(/[，：（ ].*/, '')

function changesIn(label: string, before: unknown, after: unknown, isEntry = false): FactChange[] {
  if (sameValue(before, after) || !(hasContent(before) || hasContent(after))) return []
  if (isRecord(before) && isRecord(after)) {
    return Object.keys({ ...before, ...after }).flatMap((field) => {
      const name = isEntry ? `${label} · ${fieldName(field)}` : fieldName(field)
      return changesIn(name, before[field], after[field])
    })
  }
  if (Array.isArray(before) || Array.isArray(after)) {
    const [old, now] = [before, after].map((list) => (Array.isArray(list) ? list : []))
    const gone = old!.filter(lacks(now!))
    const come = now!.filter(lacks(old!))
    const places = Array.from({ length: Math.max(gone.length, come.length) }, (_, place) => place)
    return places.flatMap((place) => changesIn(label, gone[place], come[place], true))
  }
  return [{ label, before: textOf(before), after: textOf(after) }]
}

const DELETE = '删除'
const NOT_SAID = '这不是你在对话里说的，可能来自网页或附件。'
const consentTo = ({ before, after }: FactChange) => after || `${DELETE}（${before}）`

/** Where else an empty field may be filled from. */
interface Beside {
  /** What user and agent have said since that has read strangers' texts (`talkIn`). */
  talk?: readonly string[] | undefined
  /** What the user has written of themselves, as in a résumé. */
  written?: readonly string[]
}

/** A fact gives way only to its user's own words; an empty field is filled from what they have told. */
function isUsers(change: FactChange, words: readonly string[], beside: Beside): boolean {
  const { label, before, after } = change
  const [, name = '', value = ''] = (label === BESIDE && /^(.+?)：(.+)$/s.exec(after)) || []
  if (name && words.some((text) => speaksOf(text, [name]) && isSaid(value, [text]))) return true
  if (before) return isSaid(consentTo(change), words)
  const { talk = [], written = [] } = beside
  if (isTold(after, [...words, ...written])) return true
  const isWaiting = talk.includes(questionAbout(change).id)
  return !isWaiting && talk.some((text) => speaksOf(text, [label, after]))
}

/** The changes of a profile that its user has not asked for in their own words (`ownWordsIn`). */
export function unsaidChanges(
  before: ProfileRecord | null,
  after: ProfileRecord,
  words: readonly string[],
  beside: Beside = {},
): FactChange[] {
  const known: Record<string, unknown> = { ...before }
  return Object.entries(after)
    .flatMap(([section, value]) => {
      const label = Object.hasOwn(profileSectionTable, section)
        ? profileSectionTable[section as keyof typeof profileSectionTable].label
        : section
      return section === 'supplementary'
        ? changesIn(label, linesOf(known[section]), linesOf(value))
        : changesIn(label, known[section], value)
    })
    .filter((change) => !isUsers(change, words, beside))
}

/** The same for single values by their paths: `{ 'basic_info.email': '…' }`. */
export const unsaidValues = (
  known: unknown,
  changes: object,
  words: readonly string[],
  beside: Beside = {},
): FactChange[] =>
  Object.entries(changes)
    .flatMap(([path, value]) => {
      const keys = path.split('.')
      const before = keys.reduce((at, key) => (at as Record<string, unknown> | null)?.[key], known)
      return changesIn(fieldName(keys.at(-1)!), before, value)
    })
    .filter((change) => !isUsers(change, words, beside))

/** The same for what is kept beside the profile, each a few questions with their answers. */
export const unsaidFacts = (
  items: readonly object[],
  words: readonly string[],
  beside: Beside = {},
): FactChange[] =>
  items
    .map((item) => {
      const lines = Object.entries(item).map(([name, value]) => `${name}：${textOf(value)}`)
      return { label: BESIDE, before: '', after: lines.join('，') }
    })
    .filter((change) => !isUsers(change, words, beside))

/** Asks for each change, old beside new. Whoever agrees has said it, so that it then passes. */
export function askAbout(changes: readonly FactChange[], words: readonly string[]): AskFirst {
  const questions = changes.map(questionAbout)
  return askFirst([...new Map(questions.map((one) => [one.id, one])).values()], words)
}

function questionAbout({ label, before, after }: FactChange): AskUserQuestion {
  return {
    id: questionId([label, before, after].join('\n')),
    question: before ? `要修改档案里的「${label}」吗？` : `要把这条「${label}」写进档案吗？`,
    detail: `现在：${before || '没有填写'}\n改为：${after || '删除这一项'}\n${NOT_SAID}`,
    options: [
      after ? { label: '改为新的', description: after } : { label: DELETE, description: before },
      { label: '保持原样' },
    ],
  }
}

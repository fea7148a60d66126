import type { AskFirst } from '@/web/model/agents/agent-commands'
import { askFirst, questionId } from '@/web/model/agents/own-words'
import type { AskUserQuestion } from '@/web/model/agents/question'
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

/** Blanks between the digits of a number, and around Chinese words, say nothing. */
const plain = (text: string) =>
  text
    .toLowerCase()
    .replaceAll(/(?<=\d)[\s-]+(?=\d)/g, '')
    .replaceAll(/\+?86(?=1\d{10}(?!\d))/g, '')
    .replaceAll(/\s+(?![ -~])|(?<![ -~])\s+/g, '')

/** As a whole: "lin@example.co" does not stand in "lin@example.com", nor in "lin@example.co.uk". */
function standsIn(text: string, value: string): boolean {
  for (let at = text.indexOf(value); at >= 0; at = text.indexOf(value, at + 1)) {
    const isLater = /[a-z\d]$/.test(text.slice(0, at)) && /^[a-z\d]/.test(value)
    const goesOn = /[a-z\d]$/.test(value) && /^\.?[a-z\d]/.test(text.slice(at + value.length))
    if (!isLater && !goesOn) return true
  }
  return false
}

/** "2026-07" is what somebody means who writes 2026年7月. */
function dateIn(value: string): RegExp | undefined {
  if (!/^\d{4}([-./]\d{1,2}){1,2}$/.test(value)) return undefined
  const numbers = value.split(/\D/).map((number) => `0?${Number(number)}`)
  return new RegExp(`${numbers.join(String.raw`\D{1,2}`)}(?!\\d)`)
}

const isSaid = (value: string, words: readonly string[]) =>
  words.some((text) => standsIn(plain(text), plain(value)) || dateIn(value)?.test(text))

/** What reaches or names somebody is copied, never put in other words. */
const EXACT = /[\w.+-]+@[\w-]+\.[\w.-]+|https?:\/\/\S+|\d{7,}/g

const DELETE = '删除'
const NOT_SAID = '这不是你在对话里说的，可能来自网页或附件。'
const consentTo = ({ before, after }: FactChange) => after || `${DELETE}（${before}）`

function isUsers(change: FactChange, words: readonly string[]): boolean {
  const { before, after } = change
  if (before) return isSaid(consentTo(change), words)
  return (after.match(EXACT) ?? []).every((value) => isSaid(value, words))
}

/**
 * The changes of a profile that its user has not asked for. A fact gives way only to what stands in
 * their own words (`ownWordsIn`); an empty field may be filled from what they have said.
 */
export function unsaidChanges(
  before: ProfileRecord | null,
  after: ProfileRecord,
  words: readonly string[],
): FactChange[] {
  const known: Record<string, unknown> = { ...before }
  return Object.entries(after)
    .flatMap(([section, value]) => {
      const label = Object.hasOwn(profileSectionTable, section)
        ? profileSectionTable[section as keyof typeof profileSectionTable].label
        : section
      return changesIn(label, known[section], value)
    })
    .filter((change) => !isUsers(change, words))
}

/** The same for what is kept beside the profile, each a few questions with their answers. */
export const unsaidFacts = (items: readonly object[], words: readonly string[]): FactChange[] =>
  items
    .map((item) => {
      const lines = Object.entries(item).map(([name, value]) => `${name}：${textOf(value)}`)
      return { label: '补充信息', before: '', after: lines.join('，') }
    })
    .filter((change) => !isUsers(change, words))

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

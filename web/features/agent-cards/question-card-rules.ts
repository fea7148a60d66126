import { z } from 'zod'
import {
  type AskUserQuestion,
  QuestionAnswer,
  questionSubject,
  readableQuestions,
} from '@/web/model/agents/question'
import type { QuestionBatch } from '@/web/model/agents/question-cards'

const AnswerText = QuestionAnswer.shape.custom.unwrap()

/** What the user has entered for one question so far. */
export const QuestionEntry = z.object({
  selected: QuestionAnswer.shape.selected,
  custom: AnswerText,
  skipped: z.boolean(),
})
export type QuestionEntry = z.infer<typeof QuestionEntry>

export interface QuestionCardState {
  callId: string
  /** By question id */
  entries: Map<string, QuestionEntry>
}

const freshEntry = ({ draft = '' }: AskUserQuestion): QuestionEntry => ({
  selected: [],
  custom: draft,
  skipped: false,
})

function sentEntry(answer: QuestionAnswer | undefined): QuestionEntry {
  const { selected = [], custom = '' } = answer ?? {}
  return { selected: [...selected], custom, skipped: !selected.length && !custom.trim() }
}

/** Sent answers win; a refreshed batch without them leaves what the user has entered. */
export function syncQuestionState(
  state: QuestionCardState | null,
  { callId, questions, answers }: QuestionBatch,
): QuestionCardState {
  if (!answers && state?.callId === callId) return state
  const entryOf = (question: AskUserQuestion) =>
    answers ? sentEntry(answers.find(({ id }) => id === question.id)) : freshEntry(question)
  // What was answered in the chat may be a part of the card: the rest is asked again.
  const shown = questions.filter(({ id }) => !answers || answers.some((one) => one.id === id))
  return { callId, entries: new Map(shown.map((question) => [question.id, entryOf(question)])) }
}

export function pickOption(
  { multiSelect }: AskUserQuestion,
  { selected, custom }: QuestionEntry,
  label: string,
): QuestionEntry {
  if (!multiSelect) return { selected: [label], custom: '', skipped: false }
  const others = selected.filter((other) => other !== label)
  const picked = others.length < selected.length ? others : [...selected, label]
  return { selected: picked, custom, skipped: false }
}

/** With a single choice, words of one's own take the place of the picked option. */
export function typeAnswer(
  { multiSelect }: AskUserQuestion,
  { selected }: QuestionEntry,
  custom: string,
): QuestionEntry {
  return { selected: multiSelect || !custom.trim() ? selected : [], custom, skipped: false }
}

export const writtenEntry = (custom: string): QuestionEntry => ({
  selected: [],
  custom,
  skipped: false,
})

/** What was answered stays with it, and goes out only once it isn't skipped any more. */
export const withSkip = (entry: QuestionEntry, skipped: boolean): QuestionEntry => ({
  ...entry,
  skipped,
})

const isAnswered = ({ selected, custom, skipped }: QuestionEntry) =>
  !skipped && (selected.length > 0 || Boolean(custom.trim()))

export function questionProgress({ entries }: QuestionCardState) {
  const all = [...entries.values()]
  const filled = all.filter(isAnswered).length
  const left = all.filter((entry) => !entry.skipped && !isAnswered(entry)).length
  return { filled, left, canSubmit: filled > 0 || left === 0 }
}

export const hasValidEntries = ({ entries }: QuestionCardState): boolean =>
  z.array(QuestionEntry).safeParse([...entries.values()]).success

/** What the user left open goes out as skipped: no labels, no text. */
export function answerPayload(
  questions: AskUserQuestion[],
  { entries }: QuestionCardState,
): QuestionAnswer[] {
  return questions.map(({ id }) => {
    const entry = entries.get(id)
    if (!entry || !isAnswered(entry)) return { id, selected: [] }
    return { id, selected: [...entry.selected], custom: entry.custom }
  })
}

/** What was agreed with one employer, or written for one, says nothing to others. */
const isForOne = ({ question }: AskUserQuestion) => /专用）」|」是否同意？$/.test(question)

/** Says which answers the profile will hold; nothing when other forms ask for none of them. */
export function keepingText(questions: AskUserQuestion[]): string {
  const kept = questions.filter(({ keepAs }) => keepAs)
  if (kept.length === 0) return ''
  const namesOf = (some: AskUserQuestion[]) =>
    some.map((question) => readableQuestions(`「${questionSubject(question)}」`)).join('')
  const which = kept.length === questions.length ? '' : `${namesOf(kept)}的`
  const own = kept.filter(isForOne)
  if (own.length === kept.length) return `把${which}回答存进档案，只用于这家单位以后的申请`
  const limit = own.length > 0 ? `，其中${namesOf(own)}只用于这家单位` : ''
  return `把${which}回答存进档案，以后的申请直接使用${limit}`
}

export function withKept(questions: AskUserQuestion[], answers: QuestionAnswer[]) {
  const isKept = ({ id, selected, custom }: QuestionAnswer) =>
    Boolean(selected.length > 0 || custom?.trim()) &&
    questions.some((question) => question.id === id && question.keepAs)
  return answers.map((answer) => (isKept(answer) ? { ...answer, keep: true } : answer))
}

const genericHeaders = new Set([
  '开放问题',
  '开放题',
  '常见候选项',
  '候选项',
  '单选题',
  '多选题',
  '可多选',
])

/** The topics in a question's header, without the words that only name its kind. */
export function questionHeaderTags(header = ''): string {
  return header
    .split(/[·|/｜、，,]/)
    .map((piece) => piece.trim())
    .filter((piece) => piece && !genericHeaders.has(piece))
    .join(' · ')
}

export interface QuestionGroup {
  /** Of the parts of one thing, such as a relative's name and work. */
  title: string
  questions: AskUserQuestion[]
}

/** 「父亲姓名」 under 父亲: as small as a field in a form, so it has to need nothing else. */
function isPart(question: AskUserQuestion): boolean {
  const { header = '', draft, multiSelect } = question
  const subject = questionSubject(question)
  const isOfHeader = subject.startsWith(header) && subject.length > header.length
  return Boolean(header) && isOfHeader && !draft && !multiSelect
}

/** The parts of one thing stand together under its name; other questions stand for themselves. */
export function questionGroups(questions: AskUserQuestion[]): QuestionGroup[] {
  const groups: QuestionGroup[] = []
  for (const question of questions) {
    const title = isPart(question) ? question.header! : ''
    const last = groups.at(-1)
    if (title && last?.title === title) last.questions.push(question)
    else groups.push({ title, questions: [question] })
  }
  return groups.map((group) => (group.questions.length > 1 ? group : { ...group, title: '' }))
}

export const isCompactOptionList = (options: NonNullable<AskUserQuestion['options']>): boolean =>
  options.every(({ label, description }) => !description && label.length <= 18)

interface QuestionCardHost {
  terminal: boolean
  queued: boolean
  readonly: boolean
  replaying: boolean
  busy: boolean
}

/** Whether the page around a question card takes no answers now. */
export const isQuestionCardLocked = (host: QuestionCardHost): boolean =>
  host.terminal || host.queued || host.readonly || host.replaying || host.busy

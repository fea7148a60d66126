import { z } from 'zod'
import type { JsonValue } from '@/web/model/field-types'

export const askUserQuestionTool = 'ask_user_question'

/** Characters that an answer in the user's own words may have. */
export const longestAnswer = 12000

export const AskUserQuestion = z.object({
  id: z.string().min(1),
  question: z.string(),
  header: z.string().optional(),
  detail: z.string().optional(),
  options: z.array(z.object({ label: z.string(), description: z.string().optional() })).optional(),
  multiSelect: z.boolean().optional(),
  /** The agent's proposed answer, prefilled as the custom text. */
  draft: z.string().max(longestAnswer).optional(),
  /** Where the answer belongs in the profile, `basic_info.email`, when other forms ask for it, too. */
  keepAs: z.string().max(200).optional(),
})
export type AskUserQuestion = z.infer<typeof AskUserQuestion>

/** Begins the ids of the system's own questions. */
export const CONSENT = 'ask-'

/** Asks whether something may be done at all: there is nothing to fill in, only to choose. */
export const isConsent = ({ id, options }: AskUserQuestion): boolean =>
  id.startsWith(CONSENT) && options?.length === 2

/** Without a selected label and a custom text it skips its question. */
export const QuestionAnswer = z.strictObject({
  id: z.string().min(1),
  selected: z.array(z.string()),
  selectedOptionDetails: z
    .array(z.object({ label: z.string(), description: z.string() }))
    .optional(),
  custom: z.string().max(longestAnswer).optional(),
  /** It goes into the profile, for the forms to come. */
  keep: z.boolean().optional(),
})
export type QuestionAnswer = z.infer<typeof QuestionAnswer>

export const QuestionAnswers = z.array(QuestionAnswer).min(1).max(50)

export const QuestionReply = z.strictObject({
  callId: z.string().min(1).max(200),
  answers: QuestionAnswers,
})
export type QuestionReply = z.infer<typeof QuestionReply>

export const QuestionReplyResult = z.object({
  /** False when the question no longer takes answers. */
  accepted: z.boolean(),
  /** The agent had gone on without it and gets the answer as a message. */
  continued: z.boolean(),
})
export type QuestionReplyResult = z.infer<typeof QuestionReplyResult>

type LooseRecord = Record<string, unknown>

function isRecord(value: unknown): value is LooseRecord {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

function dropAbsent(record: LooseRecord, keys: string[]): LooseRecord {
  const absent = keys.filter((key) => record[key] === undefined || record[key] === null)
  return Object.fromEntries(Object.entries(record).filter(([key]) => !absent.includes(key)))
}

function tidyDraft(draft: unknown): unknown {
  return typeof draft === 'string' ? draft.trim().slice(0, longestAnswer) || undefined : draft
}

function tidyOptions(options: unknown): unknown {
  if (!Array.isArray(options)) return options
  return options.map((option: unknown) =>
    isRecord(option) ? dropAbsent(option, ['description']) : option,
  )
}

/** Models write `multi_select`, nulls for what they leave out, and drafts of any length. */
function tidyQuestion(question: unknown): unknown {
  if (!isRecord(question)) return question
  const { multi_select: multiSelect, ...rest } = question
  const tidy = {
    ...rest,
    draft: tidyDraft(question.draft),
    multiSelect: multiSelect ?? question.multiSelect,
    options: tidyOptions(question.options),
  }
  return dropAbsent(tidy, ['draft', 'multiSelect', 'header', 'detail', 'options', 'keepAs'])
}

/** The questions of an `ask_user_question` call, or null when its arguments make no card. */
export function normalizeAskUserQuestions(
  toolArguments: JsonValue | undefined,
): AskUserQuestion[] | null {
  if (!isRecord(toolArguments) || !Array.isArray(toolArguments.questions)) return null
  const checked = z
    .array(AskUserQuestion)
    .min(1)
    .safeParse(toolArguments.questions.map(tidyQuestion))
  if (!checked.success) return null
  const ids = new Set(checked.data.map((question) => question.id))
  return ids.size === checked.data.length ? checked.data : null
}

function cleanAnswer(question: AskUserQuestion, answer: QuestionAnswer): QuestionAnswer {
  const { selected } = answer
  const labels = new Set(question.options?.map((option) => option.label))
  const repeats = new Set(selected).size < selected.length
  const tooMany = selected.length > 1 && !question.multiSelect
  if (repeats || tooMany || selected.some((label) => !labels.has(label))) {
    throw new Error('请选择问题提供的有效选项')
  }
  const custom = answer.custom?.trim()
  const keep = answer.keep && { keep: true }
  if (!custom) return { id: answer.id, selected, ...keep }
  return { id: answer.id, selected: question.multiSelect ? selected : [], custom, ...keep }
}

/** The answers in question order, ready to send; throws what to tell the user. */
export function validateQuestionAnswers(
  questions: AskUserQuestion[],
  answers: QuestionAnswer[],
): QuestionAnswer[] {
  const byId = new Map(answers.map((answer) => [answer.id, answer]))
  const isPaired = byId.size === answers.length && answers.length === questions.length
  if (!isPaired || questions.some(({ id }) => !byId.has(id))) {
    throw new Error('请逐项回答问题，或选择跳过')
  }
  return questions.flatMap((question) => {
    const answer = byId.get(question.id)
    return answer ? [cleanAnswer(question, answer)] : []
  })
}

/** What a question is about: "现居城市" for "「现居城市」应该怎么填？". */
export const questionSubject = ({ question, header }: AskUserQuestion): string =>
  /「(.+?)」/.exec(question)?.[1] ?? header ?? question.replace(/[？?。]\s*$/, '')

/** Questions as they are read: for whom each is, or what a page has refused, stands beside it. */
export const readableQuestions = (text: string): string =>
  text.replaceAll(/（(?:不接受[^」]+?时|[^（）]+专用)）(?=」)/g, '')
export const questionText = ({ question }: AskUserQuestion): string => readableQuestions(question)

/** What an agent has written: further lines would read as its user's answers. */
const onOneLine = (text: string) => text.trim().replaceAll(/\s*\n\s*/g, ' ')

/** In place of an answer. */
export const SKIPPED = '已跳过'

function answerLine(question: AskUserQuestion, answer: QuestionAnswer): string {
  const chosen = answer.selected.map((label) => {
    const description = question.options?.find((option) => option.label === label)?.description
    return onOneLine(description ? `${label}（${description}）` : label)
  })
  return [...chosen, answer.custom].filter(Boolean).join('；') || SKIPPED
}

export function formatQuestionAnswers(
  questions: AskUserQuestion[],
  answers: QuestionAnswer[],
): string {
  return questions
    .flatMap((question) => {
      const answer = answers.find(({ id }) => id === question.id)
      return answer ? `${onOneLine(question.question)}\n${answerLine(question, answer)}` : []
    })
    .join('\n\n')
}

import { firstQuestionText, isRealQuestion } from '@/web/features/interview-questions'
import type { InterviewQuestion } from '@/web/model/interviews/interview-question'
import type { ReportSubjectiveAnswer } from '@/web/model/interviews/interview-report'
import { isFromTarget } from '@/web/model/interviews/report-target'
import { questionRelevance } from './relevance'

/** Enough relevant questions for the others to be left out. */
const ENOUGH = 8

function cleaned<Asked extends { question: string }>(questions: readonly Asked[]): Asked[] {
  return questions
    .filter(({ question }) => isRealQuestion(question))
    .map((one) => ({ ...one, question: firstQuestionText(one.question) }))
}

export function cleanSubjective(
  answers: readonly ReportSubjectiveAnswer[],
): ReportSubjectiveAnswer[] {
  const known = new Map<string, ReportSubjectiveAnswer>()
  for (const one of cleaned(answers)) if (!known.has(one.question)) known.set(one.question, one)
  return [...known.values()]
}

/** The real questions: those that its companies asked first, then those about its position. */
export function rankQuestions(
  questions: readonly InterviewQuestion[],
  terms: readonly string[],
  companies: readonly string[] = [],
): InterviewQuestion[] {
  const rankOf = ({ question }: { question: InterviewQuestion }) =>
    question.sourceArticle && isFromTarget(companies, question.sourceArticle) ? 0 : 1
  const all = cleaned(questions).map((question) => ({
    question,
    score: questionRelevance(question, terms),
  }))
  const relevant = all.filter(({ question, score }) => score > 0 || !question.sourceArticle)
  const shown =
    relevant.length >= Math.min(all.length, ENOUGH)
      ? relevant
      : all.map(({ question }) => ({ question, score: 0 }))
  return shown
    .toSorted(
      (a, b) =>
        rankOf(a) - rankOf(b) || b.score - a.score || (b.question.id ?? 0) - (a.question.id ?? 0),
    )
    .map(({ question }) => question)
}

export interface QuestionGroup {
  key: string
  mainCategory: string
  subCategory: string
  questions: InterviewQuestion[]
}

/** By category, the largest group first. */
export function groupQuestions(questions: readonly InterviewQuestion[]): QuestionGroup[] {
  const groups = new Map<string, QuestionGroup>()
  for (const question of questions) {
    const mainCategory = question.category?.trim() || '未分类'
    const subCategory = question.subCategory?.trim() || '其他'
    const key = `${mainCategory}__${subCategory}`
    const group = groups.get(key) ?? { key, mainCategory, subCategory, questions: [] }
    group.questions.push(question)
    groups.set(key, group)
  }
  return [...groups.values()].toSorted((a, b) => b.questions.length - a.questions.length)
}

export interface CategoryNode {
  name: string
  count: number
  children: { name: string; key: string; count: number }[]
}

const byCount = (a: { name: string; count: number }, b: { name: string; count: number }) =>
  b.count - a.count || a.name.localeCompare(b.name, 'zh-CN')

export function categoryTree(groups: readonly QuestionGroup[]): CategoryNode[] {
  const nodes = new Map<string, CategoryNode>()
  for (const { key, mainCategory, subCategory, questions } of groups) {
    const node = nodes.get(mainCategory) ?? { name: mainCategory, count: 0, children: [] }
    node.count += questions.length
    node.children.push({ name: subCategory, key, count: questions.length })
    nodes.set(mainCategory, node)
  }
  return [...nodes.values()]
    .map((node) => ({ ...node, children: node.children.toSorted(byCount) }))
    .toSorted(byCount)
}

const questionFilters = {
  all: { label: '全部题目', description: '当前分类下的完整题库视图' },
  favorited: { label: '收藏题', description: '只看你已经收藏的问题' },
  unmastered: { label: '待攻克', description: '优先聚焦还没掌握的问题' },
  mastered: { label: '已掌握', description: '复盘已经掌握的高频题' },
} as const
export type QuestionFilter = keyof typeof questionFilters

/** A category, or a group's key below one. */
export type IndexFocus = { kind: 'parent'; name: string } | { kind: 'child'; key: string } | null

const isInFocus = ({ key, mainCategory }: QuestionGroup, focus: IndexFocus): boolean =>
  focus === null || (focus.kind === 'parent' ? mainCategory === focus.name : key === focus.key)

/** The groups with those of their questions that pass; empty ones are left out. */
export const narrowGroups = (
  groups: readonly QuestionGroup[],
  passes: (question: InterviewQuestion) => boolean,
  focus: IndexFocus = null,
): QuestionGroup[] =>
  groups
    .filter((group) => isInFocus(group, focus))
    .map((group) => ({ ...group, questions: group.questions.filter(passes) }))
    .filter(({ questions }) => questions.length > 0)

export const countQuestions = (groups: readonly QuestionGroup[]): number =>
  groups.reduce((sum, { questions }) => sum + questions.length, 0)

export function focusLabel(focus: IndexFocus, groups: readonly QuestionGroup[]): string | null {
  if (focus === null) return null
  if (focus.kind === 'parent') return focus.name
  const group = groups.find(({ key }) => key === focus.key)
  return group ? `${group.mainCategory} / ${group.subCategory}` : focus.key.replace('__', ' / ')
}

/** What the list of questions shows at the moment. */
export function scopeTexts(filter: QuestionFilter, focus: string | null, groups: QuestionGroup[]) {
  const { label, description } = questionFilters[filter]
  const shown = `现展示 ${countQuestions(groups)} 题 / ${groups.length} 组。`
  const unfocused = filter === 'all' ? '当前查看全部题目' : `当前查看 ${label}`
  return {
    title: focus ? `已切换到 ${focus}${filter === 'all' ? '' : ` · ${label}`}` : unfocused,
    summary: `${focus ? '右侧题目列表已限定在当前方向' : description}，${shown}`,
  }
}

export const questionStars = ({
  keywords,
  answer,
  sourceArticle,
  frequency,
}: InterviewQuestion): number => {
  const known = keywords.length + (answer ? 1 : 0) + (sourceArticle ? 1 : 0)
  return Math.max(1, Math.min(5, known + Math.min(3, Math.max(0, frequency - 1))))
}

export const excerptOf = (text: string, length: number): string =>
  text.length > length ? `${text.slice(0, length)}...` : text

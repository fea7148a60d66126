import type { InterviewQuestion, ReportArticle } from '@/web/model/interviews/interview-question'
import type { InterviewReport } from '@/web/model/interviews/interview-report'
import { isFromTarget, isOffTarget, targetTerms } from '@/web/model/interviews/report-target'
import { backEnd } from './back-end'
import { business } from './business'
import { data } from './data'
import { frontEnd } from './front-end'
import { general } from './general'
import { product } from './product'
import type { Topic, WriteUpRow } from './topic'

const DAY = 86_400_000

// The first that suits a position is taken: "数据产品经理" is a product manager.
const topics = [frontEnd, product, data, backEnd, business]

export type WriteUp = ReportArticle & { id: number; topic: string }

type Targets = Pick<
  InterviewReport,
  'companies' | 'expandedCompanies' | 'positions' | 'expandedPositions'
>

interface BankQuestion {
  id: number
  row: [category: string, subCategory: string, question: string, ...rest: string[]]
  askedIn: WriteUp[]
}

const wordsOf = (words = '') => words.split(' ').filter(Boolean)

/** Where reports get their write-ups and questions from. The newest is a few days old at `now`. */
export function createCatalogue(now: number) {
  const writeUps: WriteUp[] = []
  const bank: BankQuestion[] = []

  function addWriteUp(topic: Topic, row: WriteUpRow, questions: Map<string, BankQuestion>) {
    const id = 7001 + writeUps.length
    const asked = wordsOf(row.asked).map((name) => questions.get(name)!)
    const stray = (row.also ?? []).map((text) => {
      const question: BankQuestion = {
        id: 9001 + bank.length,
        row: ['其他', '', text],
        askedIn: [],
      }
      bank.push(question)
      return question
    })
    const all = [...stray, ...asked]
    const texts = all.map(({ row: [, , question] }) => question)
    const writeUp: WriteUp = {
      id,
      topic: topic.position,
      sourceId: `sample-${id}`,
      sourcePlatform: row.from,
      url: row.from === 'internal' ? null : `https://mianjing.example/posts/${id}`,
      title: row.title,
      content: `${row.told}\n问到的问题：\n${texts.join('\n')}\n祝大家都能拿到满意的结果。`,
      tags: [topic.position, row.type],
      likes: 12 + ((id * 7) % 90),
      comments: (id * 3) % 20,
      company: row.company,
      position: topic.position,
      season: '2027 届',
      city: row.city,
      interviewType: row.type,
      interviewRounds: row.rounds,
      processingStatus: 'COMPLETED',
      extractedQuestions: all.map(({ row: [category, , question, , brief] }) => ({
        question,
        questionType: 'objective',
        category,
        answer: brief ?? '',
      })),
      createdAt: new Date(now - row.daysAgo * DAY),
    }
    writeUps.push(writeUp)
    for (const question of all) question.askedIn.push(writeUp)
  }

  for (const topic of [...topics, general]) {
    const questions = new Map(
      Object.entries(topic.questions).map(([name, row]) => {
        const question: BankQuestion = { id: 9001 + bank.length, row, askedIn: [] }
        bank.push(question)
        return [name, question]
      }),
    )
    for (const row of topic.writeUps) addWriteUp(topic, row, questions)
  }

  return {
    /** The write-ups that a report draws on: those on its companies first, the newest first. */
    find(report: Targets): WriteUp[] {
      const { companies, positions } = report
      const sought = positions.join(' ').toLowerCase()
      const topic = topics.find(({ words }) => words.some((word) => sought.includes(word)))
      const terms = targetTerms(report)
      const rankOf = (one: WriteUp) => (isFromTarget(companies, one) ? 0 : 1)
      return writeUps
        .filter((one) => one.topic === topic?.position || one.topic === general.position)
        .filter((one) => isFromTarget(companies, one) || !isOffTarget(one, terms))
        .toSorted(
          (a, b) => rankOf(a) - rankOf(b) || b.createdAt!.getTime() - a.createdAt!.getTime(),
        )
    },
    read: (ids: readonly number[]): WriteUp[] =>
      ids.flatMap((id) => writeUps.find((one) => one.id === id) ?? []),
    /** What was asked in these write-ups, or in any. Each names its sources in the same order. */
    questions(ids?: readonly number[]): InterviewQuestion[] {
      return bank.flatMap(({ id, row, askedIn }) => {
        const sources = ids
          ? ids.flatMap((sought) => askedIn.find((one) => one.id === sought) ?? [])
          : askedIn
        return sources.length ? [describe(id, row, sources)] : []
      })
    },
  }
}

export type Catalogue = ReturnType<typeof createCatalogue>

function describe(id: number, row: BankQuestion['row'], sources: WriteUp[]): InterviewQuestion {
  const [category, subCategory, question, keywords, briefAnswer, answer] = row
  return {
    id,
    sourceId: `question-${id}`,
    questionType: 'objective',
    category,
    subCategory: subCategory || null,
    question,
    frequency: sources.length,
    sourceCount: sources.length,
    relatedSourceIds: sources.map(({ sourceId }) => sourceId),
    keywords: wordsOf(keywords),
    keypoints: [],
    briefAnswer: briefAnswer ?? null,
    answer: answer ?? null,
    processingStatus: 'COMPLETED',
    sourceArticleIds: sources.map((one) => one.id),
    sourceArticle: sources[0],
    sourceArticles: sources,
  }
}

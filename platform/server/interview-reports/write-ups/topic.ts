/** A question of the bank; what it is asked under comes first. */
export type QuestionRow = [
  category: string,
  subCategory: string,
  question: string,
  keywords: string,
  brief: string,
  answer: string,
]

export interface WriteUpRow {
  company: string
  title: string
  from: 'niuke' | 'xiaohongshu' | 'internal'
  city: string
  type: string
  rounds: number
  daysAgo: number
  /** How the writer tells it; the questions follow. */
  told: string
  /** Names of questions. */
  asked: string
  /** What a collector takes for questions as it stands in the text. */
  also?: string[]
}

/** Write-ups on one kind of position. All companies are invented. */
export interface Topic {
  position: string
  /** A position whose name has one of them is of this kind. */
  words: string[]
  questions: Record<string, QuestionRow>
  writeUps: WriteUpRow[]
}

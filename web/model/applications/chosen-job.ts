import { isSaid, isTold, speaksOf } from '@/web/model/agents/told-values'
import { inDigits } from '@/web/model/numerals'
import { spokenChoice } from './spoken-choice'

/** What the user has read last, and what they have said to it. */
export interface Exchange {
  shown: string
  said: string
}

export interface NamedJob {
  /** With the name of its brand, where that is shown in its place. */
  companies: readonly string[]
  title: string
}

/** Each with what stands indented below it; a table begins with its captions. */
const ENTRY = /^(?:[#*\s]{0,6}\d+[.、)）]|[-*•]\s|\|)[^\n]*(?:\n[ \t]+[^\n]*)*/gm
const TABLE_HEAD = /^\|.*\n\|[\s:|-]+$/gm

const numberOf = (text: string) => Number(inDigits(text))
const PLACE =
  /第\s*([\d一二三四五六七八九十]+)|(?<![\w.])(\d{1,2})(?![\w.]|\s*[个家份天年月点万千])/g

/** 第二个, 1和3, 前两个, 最后一个: of so many. */
function placesIn(said: string, count: number): number[] {
  const [, first] = /前\s*([\d两一二三四五六七八九十]+)/.exec(said) ?? []
  if (first) return Array.from({ length: numberOf(first) }, (_, at) => at + 1)
  if (said.includes('最后')) return [count]
  return [...said.matchAll(PLACE)].map(([, ordinal, bare]) => numberOf(ordinal ?? bare!))
}

/** 青禾 of 青禾科技, never 科技: that is what many are called. */
export const isEmployerNamed = ({ companies }: Pick<NamedJob, 'companies'>, text: string) =>
  companies.some((name) => {
    const [start] = /^[a-z\d]+|^../i.exec(name.trim()) ?? []
    return start !== undefined && text.toLowerCase().includes(start.toLowerCase())
  })

const isCalled = (job: NamedJob, text: string) =>
  isEmployerNamed(job, text) && isTold(job.title, [text])

const entriesIn = (shown: string): string[] => shown.replaceAll(TABLE_HEAD, '').match(ENTRY) ?? []

/** Whether somebody who has read this means the job, too: by its place or its name, or with all that was shown. */
function isMeant(job: NamedJob, { shown, said }: Exchange): boolean {
  const entries = entriesIn(shown)
  const own = entries.filter((entry) => isCalled(job, entry))
  if (own.length === 0) return isCalled(job, shown)
  const places = placesIn(said, entries.length)
  if (places.length > 0) return own.some((entry) => places.includes(entries.indexOf(entry) + 1))
  const words = said.replaceAll(/[岗职]位/g, ' ')
  const named = entries.filter((entry) => speaksOf(words, [entry]))
  return named.length === 0 || own.some((entry) => named.includes(entry))
}

/** Whoever asks how or when something is done has not asked for it to be done: 这个岗位怎么投？ */
const ASKS_HOW = /[^，,。！!？?\n]*(怎|如何|什么时候)[^，,。！!？?\n]*/g

/** Such as 第二个吧 */
const SHORT = 5

/** Somebody who was asked about an act answers with a yes, a place or a name, and need not speak of it again. */
const isAnswer = ({ shown, said }: Exchange) =>
  isSaid(said, [shown]) ||
  spokenChoice(['是', '否'], said) === '是' ||
  (said.trim().length <= SHORT && placesIn(said, 1).length > 0)

/** 第二个 is one of the last list that holds the job, whatever was said since. */
function withList(job: NamedJob, exchange: Exchange, before: readonly Exchange[]): Exchange {
  const holdsJob = ({ shown }: Exchange) => entriesIn(shown).some((entry) => isCalled(job, entry))
  const list = [...before, exchange].findLast(holdsJob)
  const isCounted = placesIn(exchange.said, 1).length > 0
  return isCounted && list ? { ...exchange, shown: list.shown } : exchange
}

/**
 * Whether the user has asked for an act on this very job: named its employer, or chosen it out of what they
 * were shown. What strangers write of jobs may name others to an agent, or the same for another act.
 */
export const isChosen = (
  job: NamedJob,
  act: RegExp,
  exchanges: readonly Exchange[],
  isNamed = isEmployerNamed,
): boolean =>
  exchanges.some((exchange, at) => {
    const { shown, said } = exchange
    if (act.test(said.replaceAll(ASKS_HOW, '')))
      return isNamed(job, said) || isMeant(job, withList(job, exchange, exchanges.slice(0, at)))
    return act.test(shown) && isAnswer(exchange) && isMeant(job, exchange)
  })

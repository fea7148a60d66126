import { isDenial, isYesOrNo, sharedRun } from '@/web/model/applications/spoken-choice'
import {
  type Asked,
  asksDay,
  asksName,
  asksText,
  CHANGES,
  chosen,
  hasSign,
  isList,
  mayHold,
  valueFor,
} from './asked-fields'
import { mostOf, type Part, partsOf } from './named-parts'
import type { Piece } from './spoken-pieces'

/** The rest of the card. */
const IS_REST = /^(?:其[他它余]|别的|剩下)的?/
const DAY =
  /周[一二三四五六日天](?!天)|[明后]天|随时|\d{2,4}[-/.年]\d{1,2}|\d月|^(?:19|20)\d{6}$|[零〇一二三四五六七八九]{2,4}年/
/** From here on an answer is no single word, and further still a sentence. */
const LONG = 8

/** "负责把老页面改成新框架" may tell of somebody's work. */
const changesOther = (text: string) => CHANGES.test(text) && !text.includes('把')

/** The answers that are found in the parts of a message, and what of it is left. */
function createReading(card: readonly Asked[], parts: readonly Part[]) {
  const answers = new Map<Asked, string>()
  const left = new Set(parts.filter(({ text }) => text !== ''))
  const named = new Set(parts.flatMap(({ asks }) => (asks.length === 1 ? asks : [])))
  const isOfRest = ({ asks, text }: Part) => asks.length === 0 && IS_REST.test(text)
  function answer(asked: Asked, part: Part): boolean {
    const value = answers.has(asked) ? undefined : valueFor(asked, part.text)
    // "导师钱慧，人很好", "市一医院，内推人工号改成A1"
    const [, ...more] = part.place === undefined ? part.text.split(/[，,。；;]/) : []
    const isMore = more.length > 0 && (asksName(asked) || more.some(changesOther))
    if (value === undefined || isMore) return false
    answers.set(asked, value)
    left.delete(part)
    return true
  }
  /** Where only one question is meant. */
  function answerOnly(part: Part, meant: readonly Asked[]): void {
    const [asked, ...others] = meant.filter((one) => !answers.has(one))
    if (asked && others.length === 0) answer(asked, part)
  }
  return {
    card,
    parts,
    answers,
    left,
    named,
    /** The questions that nobody has spoken of. */
    open: () => card.filter((one) => !answers.has(one) && !named.has(one)),
    unnamed: () =>
      [...left].filter(
        (part) => part.asks.length === 0 && !isOfRest(part) && !changesOther(part.text),
      ),
    ofRest: () => [...left].filter(isOfRest),
    answer,
    answerOnly,
  }
}
export type Reading = ReturnType<typeof createReading>

/** The questions that offer what is said. */
function offering(text: string, card: readonly Asked[]): Asked[] {
  if (isYesOrNo(text)) return []
  // "能做半年" says nothing of 自带电脑, and "不方便打字" of a driving licence.
  const isSpoken = ({ name, labels }: Asked, choice: string) =>
    (labels.length > 2 ? !isDenial(choice) : !labels.some(isDenial)) ||
    sharedRun(text, name.replace(/^(?:是否|能否|有无)/, '')) > 0
  const found = card.filter((one) => {
    const choice = isList(one) && chosen(one, text)
    return choice && isSpoken(one, choice)
  })
  const sharedBy = (one: Asked) =>
    sharedRun(text, one.name + chosen(one, text)) + Number(one.labels.includes(text))
  return found.length < 2 ? found : mostOf(found, sharedBy)
}

/** The questions that a short piece speaks of. */
const askingFor = ({ text }: Part, asked: readonly Asked[]): Asked[] =>
  asked.filter((one) => {
    const shared = sharedRun(text, one.name)
    return hasSign(one, text) || (shared > 1 && shared * 3 >= text.length)
  })

/** Where there is one part for each question. `mayRemark`: what names none of them may belong to none. */
function answerInOrder(
  reading: Reading,
  all: readonly Asked[],
  said: readonly Part[],
  mayRemark: boolean,
): void {
  for (const part of said) reading.answerOnly(part, askingFor(part, all))
  const asked = all.filter((one) => !reading.answers.has(one))
  const some = said.filter((part) => reading.left.has(part))
  if (asked.length !== some.length) return
  const isSure = (one: Asked, { text }: Part) =>
    mayHold(one, text) && (!mayRemark || !asksText(one) || /\d/.test(text))
  const fitting = some.filter((part, at) => valueFor(asked[at]!, part.text))
  if (fitting.length * 2 <= some.length || !some.every((part, at) => isSure(asked[at]!, part)))
    return
  some.forEach((part, at) => reading.answer(asked[at]!, part))
}

/** "爸爸叫孙志强，中国石化": of two fields that are named alike, each gets one. */
function answerAlike(reading: Reading, part: Part): void {
  const asked = part.asks.filter((one) => reading.open().includes(one))
  const [own, ...others] = reading.parts.slice(reading.parts.indexOf(part))
  const next = others.findIndex(({ asks }) => asks.length > 0)
  const said = [own!, ...others.slice(0, next < 0 ? undefined : next)]
  answerInOrder(reading, asked, said.slice(0, asked.length), false)
}

/** "其他都可以", "别的没有了": what else is said of the rest is no answer to anything. */
function answerRest({ open, answer, left }: Reading, part: Part): void {
  const text = part.text.replace(IS_REST, '')
  const isMeant = (one: Asked) => isList(one) || /^[都也]?[没无]/.test(text)
  const answered = open().filter((one) => isMeant(one) && answer(one, { ...part, text }))
  if (answered.length > 0) left.delete(part)
}

/** "做过一个智能小车，负责底盘结构设计": a sentence may go on behind a mark. */
function goOn({ answers, left, parts }: Reading): void {
  for (const part of left) {
    const before = parts[parts.indexOf(part) - 1]
    const [asked, value = ''] = [...answers].find(([, one]) => before?.text.endsWith(one)) ?? []
    if (!asked || value.length < LONG || !asksText(asked) || changesOther(part.text)) continue
    answers.set(asked, value + part.mark + part.text)
    left.delete(part)
  }
}

/** What the pieces of a message say to the questions of a card. */
export function readPieces(card: readonly Asked[], pieces: readonly Piece[]): Reading {
  const reading = createReading(card, partsOf(pieces, card))
  const { parts, open, unnamed, answer, answerOnly } = reading
  for (const part of parts) if (part.asks.length === 1) answerOnly(part, part.asks)
  for (const part of parts) if (part.asks.length > 1) answerAlike(reading, part)
  for (const part of unnamed()) answerOnly(part, offering(part.text, card))
  const days = open().filter(asksDay)
  const told = unnamed().filter(({ text }) => DAY.test(text) && !/到\d/.test(text))
  if (days.length === told.length) days.forEach((one, at) => answer(one, told[at]!))
  const isMostNamed = parts.filter(({ asks }) => asks.length > 0).length * 2 >= parts.length
  answerInOrder(reading, open(), unnamed(), isMostNamed)
  for (const part of reading.ofRest()) answerRest(reading, part)
  goOn(reading)
  return reading
}

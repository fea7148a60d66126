import { asksBack, dictatedIn, skipsIt } from '@/web/model/applications/answers-beside'
import { choiceFor } from '@/web/model/applications/spoken-choice'
import { profileSectionCatalogue } from '@/web/model/profile-form'
import {
  answerTo,
  type Asked,
  askedBy,
  CHANGES,
  isList,
  isNoAnswer,
  valueFor,
} from './asked-fields'
import { readPieces } from './card-reading'
import { partsOf } from './named-parts'
import type { AskUserQuestion, QuestionAnswer } from './question'
import { readingsOf, withoutThanks } from './spoken-pieces'

/** Of nothing but these is made what only tells that somebody is done, or that it is to go on. */
const GOES_ON =
  /[我你都请再就在上里后并且好了完成过吧啊呢哦嗯的行\s\p{P}]|已经?|现在|当前|网[页站]|页面|继续|填写?|改|选择?|上?传|登录|提交|投递|报名|验证|检查|核对|刷新|处理|搞定|确认|没问题|可以|一下|ok/giu
/** "手机号写错了，应该是…" */
const CORRECTS =
  /^[^，,。；;\n从]{0,20}?(?:[改换]一下|[写填打选弄说]错|(?:[错换变]了?|.不对)(?:[，,。\s是应]|$))/
/** Longer texts tell of anything. */
const LONGEST_REMARK = 60
const isAboutOther = (text: string) =>
  CHANGES.test(text) || (text.length <= LONGEST_REMARK && CORRECTS.test(text))

/** Whether what somebody writes while one field waits is what that is to say: then all of it is. */
export const isWholeAnswer = (text: string): boolean =>
  text.replaceAll(GOES_ON, '') !== '' && !isNoAnswer(text) && !isAboutOther(text)

/** What a profile has a field for is told in a word. */
const IS_FACT =
  /^(?:basic_info|job_intentions|application_preferences|education_background)\.(?!.*(?:address|hobbies|specialty))/
const factNames = profileSectionCatalogue()
  .filter(({ key }) => IS_FACT.test(`${key}.`))
  .flatMap(({ fields }) => fields.map(({ label }) => label.replace(/[^\p{L}].*/u, '')))
  .filter((name) => /^\p{Script=Han}{2,}$/u.test(name))

const SPEAKS_OF_FACT = new RegExp(`^.{0,5}(?:${factNames.join('|')}).{0,3}[是填写改推：:\\d]`)

/** "8000，对了我手机号换了，139…", "3.5，专业排名前10%": behind a short answer something else is spoken of. */
function withoutOther(
  said: string,
  { keepAs = '', options = [] }: AskUserQuestion,
): [own: string, rest: string] {
  const [, own = said, rest = ''] = /^([^，,。；;\s]{1,12})[，,。；;\s]+(.+)$/su.exec(said) ?? []
  const isWord = IS_FACT.test(keepAs) || options.length > 0 || /^(?:另外|对了)/.test(rest)
  const isOther = isWord && SPEAKS_OF_FACT.test(rest)
  const isShort = said.length <= LONGEST_REMARK
  return isShort && (isOther || isAboutOther(rest)) ? [own, rest] : [said, '']
}

/** All of it answers the only question, whatever it says. */
function soleAnswer(asked: Asked, text: string): string | undefined {
  const choice = choiceFor(asked.labels, text, asked.name)
  if (choice || !isWholeAnswer(text)) return asksBack(text) ? undefined : choice
  const [own] = partsOf([{ text, said: text, mark: '' }], [asked])
  return isList(asked) ? own!.text : valueFor(asked, own!.text)
}

/** What a message says to the questions of one card; nothing where it answers none. `rest` is none of it. */
export function spokenAnswers(
  questions: readonly AskUserQuestion[],
  said: string,
): { answers: QuestionAnswer[]; rest: string } | undefined {
  const card = questions.map(askedBy)
  const [only, ...more] = card
  if (only && more.length === 0) {
    const [own, rest] = withoutOther(withoutThanks(said), only.question)
    const value = soleAnswer(only, dictatedIn(own))
    return value === undefined ? undefined : { answers: [answerTo(only, value)], rest }
  }
  if (skipsIt(said)) return { answers: card.map((one) => answerTo(one, said)), rest: '' }
  const [, toAll = ''] = /^都(.+)/.exec(said) ?? []
  const alike = card.flatMap((one) => (isList(one) && valueFor(one, toAll)) || [])
  if (alike.length === card.length) {
    return { answers: card.map((one, at) => answerTo(one, alike[at]!)), rest: '' }
  }
  const [best] = readingsOf(spaced(said, card))
    .map((pieces) => readPieces(card, pieces))
    .toSorted(
      (a, b) =>
        b.answers.size - a.answers.size || b.named.size - a.named.size || a.left.size - b.left.size,
    )
  if (!best || best.answers.size === 0) return undefined
  const answers = [...best.answers].map(([one, value]) => answerTo(one, value))
  return { answers, rest: [...best.left].map((part) => part.said).join('，') }
}

/** "身高163体重51" */
const spaced = (said: string, card: readonly Asked[]) =>
  card.reduce((text, { name }) => {
    const at = name ? text.indexOf(name) : -1
    return /\w/.test(text[at - 1] ?? '') ? `${text.slice(0, at)} ${text.slice(at)}` : text
  }, said)

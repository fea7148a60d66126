import { type GuideEntry, positionGuide, VAGUE } from './career-guide'
import { readMajor, readSkills } from './guide-reader'
import { jobFunctions } from './job-functions'
import { heaviest, isVague, meantBy, overlap, type Weights } from './weights'
import { createWordFinder, type Found, plain } from './word-finder'

/** What positions and directions are called anyway. */
const named: GuideEntry[] = jobFunctions.flatMap(({ subcategory, positions }) => [
  ...positions.map((one) => entryOf([one, one.replace(/(工程师|专员|师)$/, '')], [one])),
  entryOf([subcategory], positions),
])
function entryOf(words: string[], positions: readonly string[]): GuideEntry {
  const usable = words.filter(({ length }) => length > 1)
  const weights = new Map(positions.map((one) => [one, 1]))
  return { group: '', words: usable, positions: weights, skills: [], near: [] }
}

const findPositions = createWordFinder([...positionGuide, ...named])

/**
 * Words that stand together are one thing: "游戏运营" is what both mean, else what the last one says.
 * "芯片设计" is about chips: the last one alone would say little.
 */
function join(first: Weights, last: Weights): Weights[] {
  const both = overlap(first, last)
  if (both.size > 0) return [both]
  return isVague(last) ? [first] : [last]
}

/** Says where somebody wants to work. What they would do there, their school says. */
const EMPLOYER =
  /(医院|诊所|电网|国网|南网|[药车]企|[计研划]院|研究所|[药电]厂|[铁务]局|[地高]铁|铁路)$/
const FAINT = VAGUE * 0.9

/** "牙医助理": where the word before isn't known, the general one behind it says next to nothing. */
const UNREAD = /[^，、/&+\s想找做当干个的份能在去以好是有些或和]{2}$/u

function weightsOf(found: Found, text: string, before: string): Weights {
  const meant = meantBy(found)
  const saysLittle =
    EMPLOYER.test(text.slice(found.from, found.to)) || (isVague(meant) && UNREAD.test(before))
  return saysLittle ? new Map([...meant.keys()].map((one) => [one, FAINT])) : meant
}

/** The positions of each thing that a text names. */
function thingsIn(text: string): Weights[] {
  const things: Weights[] = []
  let end = -1
  for (const found of findPositions(text)) {
    const before = text.slice(Math.max(end, 0), found.from)
    // "不倒班"
    if (before.endsWith('不')) continue
    const isJoined =
      end >= 0 && /^[^，、/&+或和及跟与到转做当想]{0,2}$/.test(before) && !/or/.test(before)
    const weights = weightsOf(found, text, before)
    things.push(...(isJoined ? join(things.pop()!, weights) : [weights]))
    end = found.to
  }
  return things
}

/** "码农，Java": the narrower word says which of them. */
function weigh(things: readonly Weights[]): Map<string, number> {
  const isNarrowed = (one: Weights) =>
    things.some((other) => other.size < one.size && [...other.keys()].every((key) => one.has(key)))
  const meant = new Map<string, number>()
  for (const one of things) heaviest(meant, one, isNarrowed(one) ? 0.85 : 1)
  return meant
}

/** A profile may name as its wish whatever somebody has pasted there. */
const LONGEST_WISH = 1000
const CLAUSES = /[，,。；;！!？?\n（）()]|但是?|而是|不过|(?<![不太])(?=想)/
const UNWANTED =
  /不想|不要|不写|不碰|不敲|不用写|不进|不搞|不下|不从事|不考虑|不做|不当|不干|不去|不喜欢|不接受|不愿|不找|拒绝|讨厌|除了|(?<![识特类性级区分个])别(?!墅)/
/** "不想加班的技术岗": only what it should be like. "不想做卖房的销售" is no such thing. */
const WITHOUT = /(不想|不用|不要|不)(?!做|当|干|找|搞|去|从事)[^的]{2,6}的(?=..)/g
/** "土木转码", "从会计转行做销售": what was before is over. */
const CHANGED = /^.*(?=转(?!正|岗))/
/** "学机械的", "会计专业": what somebody has learnt, unless they look for just that. */
const LEARNT = /(学|读)(的是)?.{2,12}的|专业(?!对口|相关)|毕业/

/** "不想当快递员，想管仓库": a wish wins, unless what is ruled out is only a part of it. */
function ruledOut(bans: readonly Weights[], things: readonly Weights[]): ReadonlySet<string> {
  const isKept = (one: string, ban: Weights) =>
    things.some((thing) => thing.size <= ban.size && (thing.get(one) ?? 0) > VAGUE)
  return new Set(bans.flatMap((ban) => [...ban.keys()].filter((one) => !isKept(one, ban))))
}

/** Names of majors, too, but in a wish they only say what kind of work. */
const GENERIC = /设计|技术|管理|management|business|design/g

/** "保安 司机" are two things, "不想 加班" is one. */
const GAP =
  /(?<=\p{Script=Han}{2})(?<!不.{1,2}|拒绝|讨厌|除了|[想做当找干])\s+(?=\p{Script=Han}{2})/gu

/** The things that a text wants, and those that it doesn't. */
function partsOf(text: string) {
  const things: Weights[] = []
  const bans: Weights[] = []
  const clauses = plain(text.slice(0, LONGEST_WISH).replace(GAP, '，'))
    .replace(WITHOUT, '')
    .split(CLAUSES)
    .filter(Boolean)
  for (const clause of clauses) {
    const start = clause.search(UNWANTED)
    const wished = (start < 0 ? clause : clause.slice(0, start)).replace(CHANGED, '')
    if (!LEARNT.test(wished) || /想|做|当|找/.test(wished)) things.push(...thingsIn(wished))
    if (start >= 0) bans.push(...thingsIn(clause.slice(start)))
  }
  return { things, bans, clauses }
}

/**
 * The positions that a wish in everyday words means, and those that it rules out: none that another
 * of the person's wishes names.
 */
export function readWish(
  text: string,
  all: readonly string[] = [text],
): { wanted: Weights; unwanted: ReadonlySet<string> } {
  const { things, bans, clauses } = partsOf(text)
  const wanted = weigh(things)
  if (isVague(wanted)) {
    // "化学相关的", "食品研发", "注塑": the field or a skill says more.
    const told = clauses.filter((one) => !UNWANTED.test(one))
    const fields = told.map((clause) => clause.replace(GENERIC, ''))
    for (const field of fields) heaviest(wanted, readMajor(field).positions)
    if (wanted.size === 0) heaviest(wanted, readSkills(told.join('，')), 2.5)
  }
  const unwanted = ruledOut(
    bans,
    all.flatMap((one) => partsOf(one).things),
  )
  for (const one of unwanted) wanted.delete(one)
  return { wanted, unwanted }
}

/** What past posts were, or what the title of a job says. */
export const readPost = (text: string): Weights =>
  weigh(thingsIn(plain(text.slice(0, LONGEST_WISH))))

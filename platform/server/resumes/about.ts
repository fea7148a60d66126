import { type Titles, titlesOf } from './entries'
import { hasSurname, isName } from './names'
import type { NamedLine } from './naming/name-lines'
import { factsOf } from './naming/name-phrases'
import { signsOfPerson } from './naming/person-signs'
import { findDate, findPeriod } from './period'
import { citiesOf, readBirth, readStated } from './person'
import { isPlace, townOf } from './places'
import type { Sections } from './sections'
import { isTest } from './tests-taken'
import type { TextLine } from './text-line'

const textsOf = (lines: TextLine[]) => lines.map(({ text }) => text).join('\n')

/** Whether a text asks for what stands behind: "户籍：青岛". */
const isAsked = (text: string, value: string, question: RegExp) =>
  text
    .split(value)
    .slice(0, -1)
    .some((before) => question.test(before.slice(-24)))

const HOUSEHOLD = /户[籍口]\S{0,4}\s*[:：\t]\s*$/
const WHERE = /(?:城市|地[点区域]|location)\S{0,4}\s*[:：\t]\s*\S{0,8}$/i

/** "苏州 / 无锡": blanks around its slashes don't end a row of towns. */
const rowFrom = (town: string, text: string) =>
  new RegExp(`${town}(?: / \\p{Script=Han}+)+`, 'u').exec(text)?.[0] ?? town

/** Towns that are known as such, else what a question says is one. */
function wishedCities(found: string[], whole: string): string[] {
  const named = found.flatMap(citiesOf)
  const rows = named.flatMap((town) => (isPlace(town) ? citiesOf(rowFrom(town, whole)) : town))
  const towns = [...new Set(rows)]
  const known = towns.filter(isPlace)
  return known.length > 0 ? known : towns.filter((town) => isAsked(whole, town, WHERE))
}

/** A long name in large letters may go on in the next line. */
function restOf(name: string, lines: TextLine[]): string {
  const at = lines.findIndex(({ text, room = Infinity }) => text.endsWith(name) && room < 1)
  const next = name.includes('·') && at >= 0 ? lines[at + 1] : undefined
  const goesOn = next?.size === lines[at]?.size && /^\p{Script=Han}{1,4}$/u.test(next?.text ?? '')
  return goesOn ? next!.text : ''
}

/** "李明的简历" names somebody, too. */
const titleName = ([first]: TextLine[]): string =>
  (first?.text ?? '')
    .replace(/的?(?:个人|求职|中文|校招|应聘)*简\s*历(?:表)?|[-–—_]/g, ' ')
    .split(/\s+/)
    .find((part) => isName(part) && hasSurname(part)) ?? ''

/** "李 明" and "李明（Ming Li）" */
const nameIn = (text: string, lines: TextLine[]) =>
  (text + restOf(text, lines))
    .replace(/(?<=\p{Script=Han}) (?=\p{Script=Han})/gu, '')
    .replace(/\s*[（(][^)）]*[)）]$/, '')

/** "薪资 7-9K" is no post. */
const PAY = /薪|\d\s*k$/i

/** "产品设计师" with "PRODUCT DESIGNER" below is one post. */
function inOwnLanguage(posts: string[] = []): string[] {
  const isForeign = (post: string) => /^[A-Za-z&]+(?: [A-Za-z&]+)+$/.test(post)
  return posts.every(isForeign) ? posts : posts.filter((post) => !isForeign(post))
}

/** "意向职位 Objective：英语翻译 Translator": asked and answered in two languages. */
const askedTwice = (post: string, whole: string) =>
  isAsked(whole, post, /\p{Script=Han} ?[A-Za-z][A-Za-z ]+[:：]\s*$/u)
    ? post.replace(/(?<=\p{Script=Han}) [A-Z][A-Za-z ]+$/u, '')
    : post

const isBirth = (day: string | undefined) => /^(19[5-9]|20[01])\d/.test(day ?? '')

/** "2002年2月" where "14日" follows. */
function withDay(month: string | undefined, whole: string): string | undefined {
  const from = month && /^\d{4}\D/.test(month) ? whole.indexOf(month) : -1
  const date = /^\d{4}(\s*[年月./-]\s*\d{1,2}(?!\d)){2}/.exec(whole.slice(Math.max(0, from)))
  return from < 0 ? month : (date?.[0] ?? month)
}

/** Nobody who looks for work now was born later. */
const isLongAgo = (day: string) => day < '2011'

/** Beside a person stands one date that is long ago: "2002年2月生". */
const loneDate = (lines: NamedLine[]) =>
  lines
    .flatMap(({ line }) => line.text.split(/[\t|｜，,；;]|\s[·•]\s/))
    .find((cell) => {
      const found = findPeriod(cell) ? null : findDate(cell)
      return found !== null && found.rest.length < 4 && isLongAgo(found.date)
    })

/** Where somebody comes from, or is registered. */
function homeIn(home: string | undefined, whole: string) {
  if (!home) return {}
  return isAsked(whole, home, HOUSEHOLD)
    ? { household_registration_location: home, hometown: undefined }
    : { hometown: home }
}

const ORIGIN = /(?:籍|户口|生源|家乡|老家|来自|hometown|native|from)\S{0,5}\s*$/i

/** "辽宁大连 · 可全国调动" is where somebody lives. */
const isLeft = (town: string, whole: string) =>
  /^\s*[·•|｜,，/]?\s*(可|接受|愿意?)/.test(whole.split(town)[1] ?? '')

/** "杭州" beside "籍贯：江西上饶" is where somebody lives. */
function townsIn({ home: homes = [], live = [] }: Titles, whole: string) {
  const left = homes.find((town) => isLeft(town, whole))
  const home = homes.filter((town) => town !== left)
  const asked = home.find((town) => isAsked(whole, town, ORIGIN))
  const other = asked && home.find((town) => town !== asked && !isAsked(whole, town, ORIGIN))
  return { home: asked ?? home[0], live: live[0] ?? left ?? other }
}

/** "周宁 Ning Zhou" */
const nameAbroad = (names: string[] = []) =>
  names.some((one) => /\p{Script=Han}/u.test(one))
    ? names.find((one) => /^[A-Z][a-z'-]+(?: [A-Z][A-Za-z'-]+)+$/.test(one))
    : undefined

/** "汉" and "汉族" */
const nationIn = (nation = '') =>
  /族$|^.$/.test(nation) ? { ethnicity: nation.replace(/(?<!族)$/, '族') } : {}

const linesOf = (named: NamedLine[]) =>
  named.filter(({ role }) => role !== 'H').map(({ line }) => line)

/** The person and the post they look for. */
export function readAbout(sections: Sections, all: TextLine[]) {
  const lines = sections.of('person', 'wish')
  const text = textsOf(lines.map(({ line }) => line))
  const facts = titlesOf(factsOf('person', [text], signsOfPerson(lines))[0] ?? [])
  const told = (name: string) => facts[name]?.[0]
  const stated = readStated(linesOf(sections.of('person')), all)
  const { known, contacts } = stated
  const cities = wishedCities(facts['city'] ?? [], textsOf(all))
  const wish = [stated.position, ...stated.cities, textsOf(linesOf(sections.of('wish')))].join('\n')
  // "国际货代 | 宁波" tells as much of where somebody lives as of where they want to work, a wish doesn't.
  const unasked = cities.find((town) => isPlace(town) && !wish.includes(town))
  // "求职信" in large letters looks like one, too.
  const named = facts['name']?.find(hasSurname) ?? told('name')
  const name = nameIn(named ?? known['name'] ?? titleName(all), linesOf(lines))
  const posts = inOwnLanguage(
    facts['wish']
      ?.filter((one) => one !== name && !isTest(one) && !PAY.test(one))
      .map((post) => askedTwice(post, text)),
  )
  const alias = told('alias') ?? nameAbroad(facts['name'])
  const { home, live } = townsIn(facts, textsOf(all))
  const births = [withDay(told('birth'), text), known['date_of_birth'], loneDate(lines)]
  return {
    ...stated,
    basic_info: {
      ...known,
      ...contacts,
      name,
      ...(alias && { english_name: alias }),
      gender: /[男女]/.exec(told('gender') ?? known['gender'] ?? '')?.[0],
      date_of_birth: births.map((day = '') => readBirth(day)).find(isBirth) ?? '',
      ...homeIn(home, textsOf(all)),
      current_residence: townOf(live ?? known['current_residence'] ?? unasked ?? '') || undefined,
      ...nationIn(told('nation')),
      ...(/党|团|群众|无/.test(told('party') ?? '') && { political_affiliation: told('party') }),
      expected_work_cities: cities.length > 0 ? cities : stated.cities,
    },
    position: posts.join('、') || stated.position,
    level: told('level'),
  }
}

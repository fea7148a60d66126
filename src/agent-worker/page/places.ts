import { z } from 'zod'
import { noOption } from '@/web/model/agents/model-texts'
import { DENIES, plain } from './in-page/wording.js'

export { plain }

/** Something on the page that may be an option, a day or a button. */
export const Place = z.object({
  ref: z.string(),
  role: z.string(),
  text: z.string(),
  x: z.number(),
  y: z.number(),
  width: z.number(),
  height: z.number(),
  isField: z.boolean(),
  /** What a list of the browser's own offers. */
  choices: z.array(z.string()),
  isOff: z.boolean(),
  /** All that is said where it stands: a part of it may be set off. */
  line: z.string(),
  /** Something else lies above it. */
  isCovered: z.boolean(),
  /** It waits beside the window that others of its kind are shown in. */
  isAside: z.boolean(),
})
export type Place = z.infer<typeof Place>
export const Places = z.array(Place)

const DIGITS = '零一二三四五六七八九'

/** 两周 and 2周, 十五天 and 15天, 9月 and 09月, CET-6 and 大学英语六级, IELTS and 雅思 are the same. */
export const counted = (text: string) =>
  plain(text)
    .replace(/cet-?([46])/g, '英语$1级')
    .replace(/大学(?=英语[四六46]级)/g, '')
    .replace('雅思', 'ielts')
    .replace('托福', 'toefl')
    .replaceAll('两', '二')
    .replace(/(?<![一二三四五六七八九])十/g, '一十')
    .replace(/十(?![一二三四五六七八九])/g, '零')
    .replaceAll('十', '')
    .replace(/[零一二三四五六七八九]/g, (digit) => String(DIGITS.indexOf(digit)))
    .replace(/(?<![\d.])0+(?=\d)/g, '')

/** What people leave out or add without meaning another thing. */
const ENDING = '(市|省|区|县|族|自治区|特别行政区|研究生|学历|学位|毕业)'
const ENDINGS = new RegExp(`^${ENDING}$`)
const KIND = new RegExp(`${ENDING}$`)

/** 浙江大学城市学院 is another school than 浙江大学. */
const isOtherSchool = (name: string, behind: string) =>
  /(大学|学院)$/.test(name) && /^\p{L}*(大学|学院|分校)/u.test(behind)

/** 1个月内 is no part of 11个月内. */
export function holds(own: string, text: string): boolean {
  const at = own.indexOf(text)
  const [before, behind] = [own.slice(0, at), own.slice(at + text.length)]
  const isCut = (/\d$/.test(before) && /^\d/.test(text)) || (/\d$/.test(text) && /^\d/.test(behind))
  return at >= 0 && !isCut && !DENIES.test(before) && !isOtherSchool(text, behind)
}

/** Whether a name is another one with more letters in its middle. */
function saysMore(own: string, name: string): boolean {
  const start = name.split('').findIndex((letter, at) => letter !== own[at])
  return start > 1 && own.endsWith(name.slice(start))
}

/** The one option meant by a text: named exactly so, or the only one that comes near it. */
export function findOption(places: Place[], wanted: string, isExact = false): Place | undefined {
  const text = counted(wanted)
  const offered = places.filter((place) => !place.isOff && !place.isField && place.text)
  const same = offered.filter((place) => counted(place.text) === text)
  if (same.length > 0) return same.findLast(({ role }) => role) ?? same.at(-1)
  if (isExact) return undefined
  const near = offered.filter((place) => {
    const own = counted(place.text)
    if (own.length > text.length + 12) return false
    return holds(own, text) || (text.startsWith(own) && ENDINGS.test(text.slice(own.length)))
  })
  const names = [...new Set(near.map((place) => counted(place.text)))]
  if (names.length < 2) return near.at(-1)
  // 本科 is 大学本科毕业 rather than 大学本科肄业 or 本科以上.
  const called = names.filter((own) => own.replace(KIND, '').endsWith(text))
  // 党员 is 中共党员 rather than 中共预备党员.
  const [plainest = ''] = called.toSorted((one, other) => one.length - other.length)
  const isOnly = called.every((own) => own === plainest || saysMore(own, plainest))
  return isOnly ? near.findLast(({ text: own }) => counted(own) === plainest) : undefined
}

/** Something to choose, as opposed to a hint. */
export const isOption = ({ role, text, isField, isOff }: Place) =>
  role !== '' && text !== '' && !isField && !isOff

/** For people: what there is to choose from. */
export const textsOf = (places: Place[]) => {
  const texts = places.filter(({ text, isField }) => text && !isField).map(({ text }) => text)
  return [...new Set(texts)].slice(0, 40).join('、').slice(0, 400)
}

export const noneCalled = (wanted: string, offered: string) =>
  new Error(offered ? noOption(wanted, offered) : `没有「${wanted}」这个选项，网页没有列出任何选项`)

/** "没有找到？添加“江州学院”": some lists take what they lack. */
const adds = (line: string, text: string) =>
  /(添加|新增|创建|add|create)[“"「]?$/.test(line.slice(0, Math.max(0, line.lastIndexOf(text))))

/** What a list offers to complete a typed text: exactly that, or all that contain it. */
export function findSuggestions(places: Place[], typed: string): Place[] {
  const text = plain(typed)
  const offered = places.filter((place) => !place.isOff && !place.isField)
  const isFitting = (line: string) => holds(line, text) || adds(line, text)
  const fitting = offered.filter(({ line }) => isFitting(plain(line)))
  const lines = new Map(fitting.map((place) => [plain(place.line), place]))
  const same = lines.get(text)
  return same ? [same] : [...lines.values()]
}

/** Last words of what has opened. */
export const CONFIRMS =
  /^(确定|确认|完成|好的?|ok|done|confirm|选好了|保存|应用|apply|set)([(\d/)]+)?$/i
export const CANCELS = /^(取消|关闭|cancel|close|×|✕)$/i

/** A button by what it says; some are nothing but a text. */
export const findButton = (places: Place[], says: RegExp) =>
  places.find((place) => says.test(plain(place.text)) && !place.isOff && !place.isField)

/** "5/96" is one answer. */
const RANK = /^\d{1,3}\s*[/／]\s*\d{1,4}$/
/** The parts of a choice in several levels, or of several choices. */
export const levelsOf = (value: string) =>
  RANK.test(value.trim()) ? [value] : value.split(/\s*(?:[/>→＞／|]|\s-\s|\s)\s*/).filter(Boolean)
export const choicesOf = (value: string) => value.split(/\s*[、，,;；\n]\s*/).filter(Boolean)

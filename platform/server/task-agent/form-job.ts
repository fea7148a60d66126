import { z } from 'zod'

/** For which opening a form is, as far as its page tells. */
export const FormJob = z.object({
  address: z.string(),
  /** What the page calls it, as often as it does. */
  names: z.array(z.string()),
})
export type FormJob = z.infer<typeof FormJob>
export const noJob: FormJob = { address: '', names: [] }

const BETWEEN_PHRASES = /[:：>＞|｜、，,；;「」“”"《》【】]|\s[-–—·]\s/
/** Of brackets that stand around more than the name: （应聘岗位：值机员）. */
const LEFT_OPEN = /(?<=^[^（(]*)[）)]$/
const ASKED = /^(申请|应聘|投递|报考|报名)(的?(职位|岗位))?(?=..)/
/** Sites add a place or a department to a name, or leave it out. */
const ALIKE = 0.5
const tidy = (text: string) => text.normalize('NFKC').replaceAll(/\s/g, '').toLowerCase()

function isAlike(phrase: string, name: string): boolean {
  const [short = '', long = ''] = [tidy(phrase), tidy(name)].toSorted(
    (one, other) => one.length - other.length,
  )
  return short.length > 1 && long.includes(short) && short.length >= long.length * ALIKE
}

/** `called`: the opening's name in the task. */
export function jobOn(address: string, texts: readonly string[], called: string): FormJob {
  const phrases = texts
    .flatMap((text) => text.split(BETWEEN_PHRASES))
    .map((phrase) => phrase.trim().replace(ASKED, '').replace(LEFT_OPEN, ''))
  return { address, names: [...new Set(phrases.filter((one) => isAlike(one, called)))] }
}

/** Steps have small numbers; times and keys of a visit are long. */
const ID = /^(?=.*\d.*\d.*\d)[\w-]{3,16}$/
const TIME = /^1[5-9]\d{8,11}$/

/** The numbers that an address names things by, each by the words before it. */
function idsIn(address: string): Map<string, string> {
  if (!URL.canParse(address)) return new Map()
  const { pathname, search, hash } = new URL(address)
  const route = new URL(hash.slice(1), 'http://route')
  const ids = [new URL(pathname + search, 'http://page'), route].flatMap((part, at) => {
    const steps = part.pathname.split('/')
    const places = steps.map((step, place) => [steps.slice(0, place).join('/'), step] as const)
    const queries = [...part.searchParams].map(
      ([key, value]) => [`${part.pathname}?${key}`, value] as const,
    )
    return [...places, ...queries].map(([place, value]) => [`${at}${place}`, value] as const)
  })
  return new Map(ids.filter(([, value]) => ID.test(value) && !TIME.test(value)))
}

/** In words for the user, where a form seems to be for another opening than it was. */
export function jobChanges(was: FormJob, is: FormJob): string[] {
  const ids = idsIn(is.address)
  const isElsewhere = [...idsIn(was.address)].some(([place, id]) => (ids.get(place) ?? id) !== id)
  if (isElsewhere) return [`职位的网址：${was.address} → ${is.address}`]
  const names = is.names.map(tidy)
  const isNamed = was.names.length === 0 || was.names.some((name) => names.includes(tidy(name)))
  return isNamed ? [] : [`职位：${was.names[0]} → 现在的网页上没有写这个职位`]
}

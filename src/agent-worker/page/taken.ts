import { z } from 'zod'
import { noneCalled, plain, type Place, Places } from './places'
import type { PageScripts } from './scripts'

const SPEAKS = /[\p{L}\p{N}]/u

interface Choice {
  ref: string
  /** As its option says it, and as it was asked for. */
  names: [said: string, wanted: string]
  line: string
}

const isCalled = (text: string, { names }: Choice) =>
  names.some((name) => plain(text).includes(plain(name)))

const BETWEEN = /[^\p{L}\p{N}]+/u
/** By itself, not as a part of a sentence: 该岗位暂不招女生 says why 女 was not taken. */
const isNamed = (text: string, { names }: Choice) => {
  const words = text.split(BETWEEN)
  return names.some((name) => name.split(BETWEEN).every((word) => words.includes(word)))
}

/** What was chosen since a field was touched, and how the field and its page tell of it. */
export function createTaken(run: PageScripts) {
  const news = () => run(Places, 'news')
  let taken: Choice[] = []
  let below: string[] = []
  return {
    note(
      { ref, text, line = text }: Pick<Place, 'ref' | 'text'> & { line?: string },
      wanted = text,
    ) {
      taken.push({ ref, names: [text, wanted], line })
    },
    forget: () => {
      taken = []
      below = []
    },
    /** What a choice has brought up: the next level, where it is none by itself. */
    noteBelow: (places: Place[]) => void (below = places.map(({ text }) => text)),
    /** Why a field shows nothing of what was chosen. */
    whyNot(now: string): Error {
      const wanted = taken[0]?.names[1] ?? ''
      const levels = below.map((text) => `${wanted}/${text}`)
      return levels.length > 0
        ? noneCalled(wanted, levels.join('、'))
        : new Error(`选择后显示为「${now}」`)
    },
    count: () => taken.length,
    tells: (told: string) => taken.every((one) => isCalled(told, one)),
    /** The same of what is drawn around a field, where its page may also say why it takes something else. */
    names: (told: string) => taken.every((one) => isNamed(told, one)),
    /** Fields for codes of places and posts show only that: a part of the line that nobody has typed. */
    tellsCode(now: string): boolean {
      const [one, ...others] = taken
      if (!one || others.length > 0 || !now) return false
      return one.line.includes(now) && !one.names[1].includes(now)
    },
    /** Wheels side by side answer a word for the first one with whatever the next one shows. */
    goesOn(now: string): boolean {
      const [one, ...others] = taken
      if (!one || others.length > 0 || one.line.includes(now)) return false
      const [said] = one.names
      return now.startsWith(said) && /^\s*[-–/／>]\s*\S/.test(now.slice(said.length))
    },
    /** What was chosen in a list that stays open is marked there. */
    async leftMarked(): Promise<string> {
      const places = await news()
      const isMarked = async ({ ref }: { ref: string }) =>
        places.some((place) => place.ref === ref) && run(z.boolean(), 'isMarked', ref)
      const marks = await Promise.all(taken.map(isMarked))
      return marks.every(Boolean) ? taken.map(({ names: [said] }) => said).join('、') : ''
    },
    /** What was chosen may show beside its field, and stays there when the list has gone. */
    async leftBeside(): Promise<string> {
      const left = (await news()).filter(({ text }) => SPEAKS.test(text))
      const isLeft = ({ ref, text }: Place) =>
        taken.some((one) => isNamed(text, one)) && taken.every((one) => one.ref !== ref)
      return left.every(isLeft) ? left.map(({ text }) => text).join('、') : ''
    },
  }
}

export type Taken = ReturnType<typeof createTaken>

interface Removal {
  said: string
  title: string
  /** Its place in the list, or words out of it. */
  at?: number
  name: string
}

const REMOVES = /删|去掉|不要了?$/
const MEANT =
  /^(?:请|麻烦|帮我|把|将|删掉|删除|删了|去掉)*(?:第([一二三四五六七八九\d])[段个条份项]|(.{2,20}?)(?:那|这)[段个条份项])的?(教育|实习|工作|项目)/
const ORDINALS = '一二三四五六七八九'
/** From nought: of 二 and of 2 it is 1. */
export const placeOf = (ordinal: string): number =>
  ORDINALS.includes(ordinal) ? ORDINALS.indexOf(ordinal) : Number(ordinal) - 1

/** "把第二段实习删掉", "驿站那段实习删掉": the last one first. */
export function removalsIn(text: string): Removal[] {
  return text
    .split(/[，,。；;！!\n]/)
    .filter((said) => REMOVES.test(said))
    .flatMap((said): Removal[] => {
      const [, ordinal = '', name = '', title = ''] = MEANT.exec(said.trim()) ?? []
      return title ? [{ said, title, name, ...(ordinal && { at: placeOf(ordinal) }) }] : []
    })
    .toSorted((a, b) => (b.at ?? 0) - (a.at ?? 0))
}

import { z } from 'zod'
import { choicesOf } from './places'
import type { PageScripts } from './scripts'
import { nameIn } from './selects'
import type { Touch } from './touch'

const Texts = z.array(z.string())
const Move = z
  .object({
    isBack: z.boolean(),
    list: z.string().nullable(),
    texts: Texts,
    boxes: Texts,
  })
  .nullable()
/** Surplus entries go back first; a button may have moved all. */
const MOST_MOVES = 4

/** Two lists side by side: what is on the right is chosen. */
export function createTransfers(run: PageScripts, touch: Touch) {
  const nextMove = (ref: string, wanted: string[]) => run(Move, 'nextMove', ref, wanted)

  async function move(ref: string, wanted: string[], next: NonNullable<z.infer<typeof Move>>) {
    if (next.list) await run(z.string(), 'choose', next.list, next.texts)
    for (const box of next.boxes) await touch.click(box)
    await touch.settle()
    for (const button of await run(Texts, 'moversOf', ref, next.isBack)) {
      await touch.click(button)
      await touch.settle()
      const now = await nextMove(ref, wanted)
      if (now?.texts.join() !== next.texts.join()) return
    }
  }

  return async function transfer(ref: string, value: string): Promise<string> {
    const offered = await run(Texts, 'optionsOf', ref)
    const wanted = choicesOf(value).map((one) => {
      const name = nameIn(offered, one)
      if (name === undefined) throw new Error(`没有「${one}」这个选项，可选：${offered.join('、')}`)
      return name
    })
    let next = await nextMove(ref, wanted)
    for (let moves = 0; next && moves < MOST_MOVES; moves++) {
      await move(ref, wanted, next)
      next = await nextMove(ref, wanted)
    }
    if (next) throw new Error(`「${next.texts.join('、')}」没有移过去`)
    return wanted.join('、')
  }
}

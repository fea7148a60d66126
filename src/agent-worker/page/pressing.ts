import { z } from 'zod'
import { isComplaint } from './complaints'
import type { PageScripts } from './scripts'
import { type Stir, untilAnswered } from './stir'
import type { Touch } from './touch'

const Texts = z.array(z.string())

/** Has a button pressed, and answers what the page has laid over itself meanwhile, be it for a moment only. */
export async function hearPress<Done>(run: PageScripts, ref: string, press: () => Promise<Done>) {
  await run(z.unknown(), 'beginPressing', ref).catch(() => {})
  const done = await press()
  return { done, said: await run(Texts, 'saidOver', ref).catch(() => []) }
}

/** Presses buttons and links: many sites save, or ask their server, before they show what has come of it. */
export function createPressing(run: PageScripts, touch: Touch, stir: Stir) {
  /** Answers what the site has said against it, such as that something else has to be saved first. */
  return async function press(ref: string): Promise<string> {
    const { said } = await hearPress(run, ref, async () => {
      const watched = await stir.watch()
      try {
        await touch.click(ref)
        await touch.settle()
        await untilAnswered(watched, touch)
      } finally {
        await watched.stop()
      }
    })
    return said.find((text) => isComplaint({ text, isOver: true })) ?? ''
  }
}

import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { evaluate, pageCall, type Session } from '@/platform/chromium/protocol'
import readPage from './in-page/read-page.js?in-page'

const ANSWER_MS = 5000
/** Pages of scripts are empty at first. */
const FILLED_WITHIN = 8000
const BETWEEN_LOOKS = 400

export const OpenedPage = z.object({
  /** Where the link has led in the end. */
  url: z.string(),
  /** 0 when no server has answered. */
  status: z.number(),
  title: z.string(),
  headings: z.array(z.string()),
  /** Short texts in larger letters than the others, the largest first. */
  largest: z.array(z.string()),
  text: z.string(),
  posting: z.object({ job: z.string(), employer: z.string() }),
  asksPassword: z.boolean(),
  /** To be filled in. */
  fields: z.number(),
  buttons: z.array(z.string()),
  links: z.array(z.object({ text: z.string(), url: z.string() })),
  /** Addresses of what other sites show within it, which isn't read along. */
  strangers: z.array(z.string()),
})
export type OpenedPage = z.infer<typeof OpenedPage>

/** What a page says now. */
export async function lookAt(page: Session): Promise<OpenedPage> {
  const late = sleep(ANSWER_MS, undefined, { ref: false }).then(() => {
    throw new Error('The page does not answer')
  })
  return OpenedPage.parse(await Promise.race([evaluate(page, pageCall(readPage)), late]))
}

/** The same, once it says something and stays as it is; what isn't enough may still be loading. */
export async function lookOnceFilled(
  page: Session,
  isEnough: (seen: OpenedPage) => boolean = () => true,
): Promise<OpenedPage> {
  const start = performance.now()
  let last = await lookAt(page)
  while (performance.now() - start < FILLED_WITHIN) {
    await sleep(BETWEEN_LOOKS)
    const now = await lookAt(page)
    const isStill = now.text === last.text && now.fields === last.fields
    if (now.text.trim() !== '' && isStill && isEnough(now)) return now
    last = now
  }
  return last
}

import { setTimeout as sleep } from 'node:timers/promises'
import { createPressAnswer } from './press-answer'
import { isLeaving, type PageScripts } from './scripts'
import type { Sharpen } from './senses'
import type { Touch } from './touch'
import { describeChanges, describePage, PageView } from './view'

const LOADED_WITHIN = 15_000
/** A page of scripts is empty at first. */
const FILLED_WITHIN = 5000
const BETWEEN_LOOKS = 100
/** All that a page shows while its next part is on its way. */
const WAITING = /^(正在)?(加载|保存|处理|载入)中?[.…。]*$|^请稍[候等]|^(loading|saving)/i

/** What lies over a page while the site is at work, which goes on by itself then. */
const BUSY =
  /^(数据|页面)?(正在)?(提交|加载|保存|处理|载入|跳转)中?[,，.…。\s]*(请稍[候等].*)?$|^请稍[候等]/
const IS_AT_WORK = /正在|中|请稍[候等]/
const BUSY_WITHIN = 3000

const busyWith = ({ nodes }: PageView) =>
  nodes.find(({ ref, name }) => !ref && BUSY.test(name) && IS_AT_WORK.test(name))?.name

const isFilled = ({ nodes, isDrawn }: PageView) =>
  isDrawn &&
  nodes.length > 0 &&
  (nodes.some(({ ref }) => ref) || !nodes.some(({ name }) => WAITING.test(name)))

/** The task's page as the agent last saw it. */
export function createPage(
  run: PageScripts,
  { settle }: Touch,
  sharpen: Sharpen,
  signal: AbortSignal,
) {
  let seen: PageView | undefined
  /** As a site has answered an application: its thanks may stand there for a moment only. */
  let answered: PageView | undefined
  /** Said for so long that it says nothing. */
  const lasting = new Set<string>()
  const answer = createPressAnswer()

  /** A page that is about to go elsewhere gives no answer. */
  async function tryLook(): Promise<PageView | undefined> {
    try {
      return await run(PageView, 'read')
    } catch (error) {
      signal.throwIfAborted()
      if (!isLeaving(error)) throw error
      return undefined
    }
  }

  async function look(): Promise<PageView> {
    await settle()
    await sharpen()
    const start = performance.now()
    for (;;) {
      const view = await tryLook()
      const waited = performance.now() - start
      if (view?.url.startsWith('chrome-error:')) {
        throw new Error('招聘网页加载失败，请刷新后继续')
      }
      const isLoaded = view?.isReady && view.url !== 'about:blank'
      const busy = view && busyWith(view)
      if (busy && waited > BUSY_WITHIN) lasting.add(busy)
      const isBusy = busy !== undefined && !lasting.has(busy)
      const isWhole = view && isFilled(view) && !isBusy
      if (view && isLoaded && (isWhole || waited > FILLED_WITHIN)) return view
      if (waited > LOADED_WITHIN) throw new Error('招聘网页仍在加载，请稍候后继续')
      await sleep(BETWEEN_LOOKS, undefined, { signal })
    }
  }

  return {
    get seen() {
      return seen
    },
    async observe(after?: string): Promise<string> {
      seen = await look()
      return describePage(seen, after) + answer.tell(seen)
    },
    /** What has changed since the agent last looked. */
    async changes(): Promise<string> {
      const before = seen
      seen = await look()
      return describeChanges(before, seen) + answer.tell(seen)
    },
    get answered() {
      return answered
    },
    /** `passed`: what it has said since, and shows no more. */
    noteAnswered(passed: readonly string[]) {
      const texts = passed.map((name) => ({ role: 'text', name, value: '', states: [] }))
      answered = seen && { ...seen, nodes: [...seen.nodes, ...texts] }
    },
    /** Before the agent presses something, or does anything else. */
    notePress: (ref?: string) => answer.note(seen, ref),
    noteSaid: (text: string) => answer.noteSaid(text),
    /** What the site has said for a moment against the last press. */
    get passing() {
      return answer.passing
    },
    async look(): Promise<PageView> {
      seen = await look()
      return seen
    },
    /** Beside the agent's own looks: what it has seen stays what it has seen. */
    peek: look,
  }
}

export type Page = ReturnType<typeof createPage>

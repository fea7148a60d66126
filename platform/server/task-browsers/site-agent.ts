import { getMimeType } from 'hono/utils/mime'
import { answerFor } from '@/platform/server/model/form-answers'
import type { ServerParts } from '@/platform/server/parts'
import { sharedAnswer, START_DAY_LABEL } from '@/platform/server/task-reviews/questions'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import { asksForCode } from '@/platform/server/tasks/site-codes'
import { startDays } from '@/platform/server/tasks/start-day'
import { hasEnded } from '@/platform/server/tasks/tasks'
import type { TaskBrowser } from './browser'
import { type Album, runErrand, type Goal, type Outcome } from './errand'
import { firstPage, isInvented } from './first-page'
import { photograph, type Photo } from './photograph'
import { SiteHands, type Answers } from './site-hands'

/** A slower site is shown while it loads. */
const FIRST_PAGE_MS = 5000

interface Work {
  isBusy: boolean
  /** Ends when the errand does, however it does. */
  done: Promise<void>
  halt: AbortController
  /** What the last errand has found; nothing after one that failed. */
  outcome: Outcome | null
  /** Fields filled in by all errands. */
  filled: number
  /** The form's pages that lie behind the agent. */
  pages: Album['pages']
}

/** How far a task's form was filled in when its browser was last open. */
function goalSoFar({ stage, status, heading }: StoredTask): Goal {
  if (stage === 'confirmation') return 'rest'
  if (stage === 'question' || (status === 'RUNNING' && !heading)) return 'basics'
  return 'form'
}

/** The agent of the cloud tasks, as far as it works on recruiting sites. */
export function createSiteAgent(
  {
    store,
    clock,
    tasks,
    browsers,
    log,
  }: Pick<ServerParts, 'store' | 'clock' | 'tasks' | 'browsers' | 'log'>,
  site: string | undefined,
) {
  const works = new Map<string, Work>()

  /** What the user, or else somebody for them, has answered to the question when they can begin. */
  function startDay({ id }: StoredTask): string {
    for (const { content } of store.taskMessages.under(id).toReversed()) {
      if (content.type !== 'text' || !content.questionReply) continue
      const chosen = content.questionReply.answers.flatMap(({ selected }) => selected)
      return startDays.find(({ label }) => chosen.includes(label))?.day ?? ''
    }
    const shared = sharedAnswer(store.reviews.find(id)?.rounds ?? [], START_DAY_LABEL)
    return startDays.find(({ label }) => label === shared)?.day ?? ''
  }

  /** What the user has sent for this application, else their newest résumé. */
  function fileFor({ id, uid }: StoredTask) {
    const sent = store.taskMessages
      .under(id)
      .flatMap(({ content }) => (content.type === 'text' ? (content.attachments ?? []) : []))
    const own = store.materials.of(uid)
    const isSent = (material: { id: number }) => material.id === sent.at(-1)?.id
    return own.find(isSent) ?? own.findLast(({ type }) => type === 'resume')
  }

  function answersFor(task: StoredTask, goal: Goal): Answers {
    const profiles = store.profiles.of(task.uid)
    const profile =
      profiles.find(({ id }) => id === task.profileId) ??
      profiles.find(({ isDefault }) => isDefault)
    const file = fileFor(task)
    const bytes = file && store.files.read(file.file)
    const rounds = store.reviews.find(task.id)?.rounds ?? []
    return {
      to(label) {
        // The user has approved of the submission by then.
        if (label.includes('声明')) return goal === 'sent' ? '同意' : ''
        if (label.includes('到岗')) return goal === 'basics' ? '' : startDay(task)
        return sharedAnswer(rounds, label) || answerFor(label, profile?.record ?? {})
      },
      file: file && bytes && { name: file.name, type: getMimeType(file.name) ?? '', bytes },
    }
  }

  function canWorkOn({ url, browserProvider }: StoredTask): boolean {
    const leadsSomewhere = site !== undefined || !isInvented(url)
    return browsers.exist && browserProvider !== 'desktop' && leadsSomewhere
  }

  /** For those whom the sample site knows already: it takes this for the trace of an earlier login. */
  async function logIn({ uid }: StoredTask, { front }: TaskBrowser): Promise<void> {
    const value = store.accounts.find(uid)?.phone ?? '13800138000'
    if (site) await front.page.send('Network.setCookie', { name: 'applicant', value, url: site })
  }

  async function visit({ front }: TaskBrowser, url: string): Promise<void> {
    const arrived = front.nextDocument(FIRST_PAGE_MS)
    front.page.tell('Page.navigate', { url })
    await arrived
  }

  async function run(task: StoredTask, goal: Goal, work: Work, earlier?: Work): Promise<void> {
    try {
      await earlier?.done
      const { signal } = work.halt
      signal.throwIfAborted()
      const answers = answersFor(task, goal)
      const hasCode = asksForCode(task.stage) && task.heading?.stage === 'question'
      work.outcome = await browsers.drive(task, async (browser) => {
        if (hasCode) {
          await logIn(task, browser)
          await visit(browser, firstPage(task.url, site))
        }
        const album = {
          photograph: () => photograph(browser, clock.now()).catch(() => null),
          pages: work.pages,
        }
        return runErrand(new SiteHands(browser, signal), goal, answers, album)
      })
      work.filled += work.outcome.filled
    } catch (error) {
      if (!work.halt.signal.aborted)
        log(`The agent of task ${task.id} had to stop: ${String(error)}`)
    }
    work.isBusy = false
  }

  tasks.onUpdate((task) => {
    if (!hasEnded(task)) return
    works.get(task.id)?.halt.abort()
    works.delete(task.id)
  })

  return {
    fileFor,
    /** The whole form as far as it is filled in, page by page; the last one as it is now. */
    async photographForm(task: StoredTask): Promise<Photo[]> {
      if (!browsers.exist || task.browserProvider === 'desktop') return []
      try {
        const current = await photograph(await browsers.reach(task), clock.now())
        return [...(works.get(task.id)?.pages.values() ?? []), current]
      } catch (error) {
        log(`The form of task ${task.id} could not be photographed: ${String(error)}`)
        return []
      }
    },
    /** Starts an errand in the task's browser; without one, nothing happens. */
    send(task: StoredTask, goal: Goal): void {
      if (!canWorkOn(task)) return
      const earlier = works.get(task.id)
      const work: Work = {
        isBusy: true,
        done: Promise.resolve(),
        halt: new AbortController(),
        outcome: null,
        filled: earlier?.filled ?? 0,
        pages: earlier?.pages ?? new Map(),
      }
      works.set(task.id, work)
      work.done = run(task, goal, work, earlier)
    },
    /** Takes its hands off the page at once. */
    halt: (taskId: string) => works.get(taskId)?.halt.abort(),
    isBusy: (taskId: string) => works.get(taskId)?.isBusy ?? false,
    /** What the last errand came to. */
    report: (taskId: string): Work | undefined => {
      const work = works.get(taskId)
      return work?.outcome ? work : undefined
    },
    /** The page may have changed: what was found there holds no more. */
    startOver(taskId: string): void {
      const work = works.get(taskId)
      if (work) work.outcome = null
    },

    /** Brings a new browser to where its task is. */
    async begin(task: StoredTask, browser: TaskBrowser): Promise<void> {
      const goal = goalSoFar(task)
      if (goal !== 'form') await logIn(task, browser)
      await visit(browser, task.activePageUrl ?? firstPage(task.url, site))
      // Where the user has been, they find their page again.
      const isNew = goal !== 'form' || !task.activePageUrl
      if (isNew && !this.isBusy(task.id)) this.send(task, goal)
    },
  }
}

export type SiteAgent = ReturnType<typeof createSiteAgent>

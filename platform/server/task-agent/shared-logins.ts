import type { ServerParts } from '@/platform/server/parts'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import type { AttentionTodo } from '@/web/model/applications/attention'
import { manualAttentionKind } from '@/web/model/applications/waiting-hint'

const wantsLogin = (todo: AttentionTodo | null) =>
  Boolean(todo?.smsCode ?? todo?.emailCode) || manualAttentionKind(todo) === 'login'

const sitesOf = ({ url, activePageUrl }: StoredTask) =>
  [url, activePageUrl].flatMap((address) =>
    address && URL.canParse(address) ? new URL(address).origin : [],
  )

/** An agent that has seen no form by then isn't held up by a login. */
const FINDS_OUT_WITHIN = 60_000
/** A user may leave a login for another day: the others ask for theirs then. */
const WAITS = 3 * 60_000

/** One login opens a site to all applications of its account that wait there for theirs. */
export function createSharedLogins({
  store,
  browsers,
  clock,
}: Pick<ServerParts, 'store' | 'browsers' | 'clock'>) {
  /** What has come after what: turns of tasks, and logins by account and site. */
  let moment = 0
  const begun = new Map<string, { moment: number; at: number }>()
  const opened = new Map<string, number>()
  /** Where a form has been seen: no login is in the way there. */
  const passed = new Set<string>()
  /** Whose agents have seen their form in this turn: a code that they ask for then is the form's own. */
  const atForms = new Set<string>()
  const doorsOf = (task: StoredTask) => sitesOf(task).map((site) => `${task.uid} ${site}`)

  const asksForLogin = ({ id, attention }: StoredTask) => !atForms.has(id) && wantsLogin(attention)

  /** Whoever is at work on a page has a login of their own there, or is about to. */
  const isFree = ({ status, turn, userActedAfter, pendingSubmission, sending }: StoredTask) =>
    status === 'IDLE' && userActedAfter !== turn && !pendingSubmission && !sending

  /** Whether the task waits for a login that was made elsewhere since its agent began. */
  const isOpenTo = (task: StoredTask): boolean =>
    isFree(task) &&
    asksForLogin(task) &&
    doorsOf(task).some((door) => (opened.get(door) ?? 0) > (begun.get(task.id)?.moment ?? 0))

  /** Where the employer itself is at home: several may send their applicants to one site. */
  const entryOf = ({ uid, url }: StoredTask) =>
    `${uid} ${url && URL.canParse(url) ? new URL(url).origin : ''}`

  /** Whether the task is about to find out what its site wants, or waits for its login there. */
  function isFirst(task: StoredTask): boolean {
    const { id, status, attention } = task
    const since = (from: number) => clock.now() - from
    if (status === 'RUNNING') return since(begun.get(id)?.at ?? 0) < FINDS_OUT_WITHIN
    const isAtDoor = status === 'IDLE' && asksForLogin(task)
    return isAtDoor && since(Date.parse(attention?.createdAt ?? '')) < WAITS
  }

  const note = ({ id }: StoredTask) => void begun.set(id, { moment, at: clock.now() })

  return {
    asksForLogin,
    isOpenTo,
    /** Only the first one at a site finds out whether it wants a login, which then serves all. */
    hasToWait(task: StoredTask): boolean {
      const entry = entryOf(task)
      const others = () => store.tasks.of(task.uid).filter((one) => one.id !== task.id)
      return !passed.has(entry) && others().some((one) => entryOf(one) === entry && isFirst(one))
    },
    pass(task: StoredTask): void {
      passed.add(entryOf(task))
      atForms.add(task.id)
    },
    begin(task: StoredTask): void {
      moment += 1
      atForms.delete(task.id)
      note(task)
    },
    /** The task's site has let its user in. Answers whom else that login helps. */
    async open(task: StoredTask): Promise<StoredTask[]> {
      if (!(await browsers.keepLogin(task.id))) return []
      moment += 1
      passed.add(entryOf(task))
      for (const door of doorsOf(task)) opened.set(door, moment)
      note(task)
      return store.tasks.of(task.uid).filter(isOpenTo)
    },
    forget(taskId: string): void {
      begun.delete(taskId)
      atForms.delete(taskId)
    },
  }
}

import type { ServerParts } from '@/platform/server/parts'
import type { StoredTask, TurnInput } from '@/platform/server/tasks/kinds'
import { cardOfLostForm } from '@/platform/server/tasks/lost-form'
import { saidForUser } from '@/web/model/agents/model-texts'
import type { QueueReason } from '@/web/model/applications/task'
import { attentionActionKind, manualAttentionKind } from '@/web/model/applications/waiting-hint'
import type { createApprovals } from './approvals'

const LOGGED_IN = '你已经登录过这个招聘网站，不用再登录，我接着填写。'
const REOPENED = '网页要重新打开。我先填到刚才那一步，再请你来。'

/** What a turn begins with, where its user has said nothing themselves. */
export const inputOf = (given: Partial<TurnInput> = {}): TurnInput => ({
  text: '',
  isUsers: false,
  approved: null,
  newFiles: [],
  ...given,
})

/** Something that can only be done in the page as it stands, such as reading a picture of letters. */
const needsPage = (attention: StoredTask['attention']) =>
  !attention?.smsCode &&
  !attention?.emailCode &&
  attentionActionKind(attention) === 'manual' &&
  manualAttentionKind(attention) !== 'login'

/** What a user may have sent by hand is theirs to look after. */
const isAskedInForm = ({ status, turn, attention, pendingSubmission, hasUserSent }: StoredTask) =>
  status === 'IDLE' && turn > 1 && (pendingSubmission ? !hasUserSent : needsPage(attention))

/** Turns that begin once there is a browser for them, also after a stop of the server. */
export function createWaitingTurns(
  parts: Pick<ServerParts, 'store' | 'tasks' | 'browsers' | 'runs'>,
  approvals: ReturnType<typeof createApprovals>,
) {
  const { store, tasks, browsers, runs } = parts
  let onWaiting: (task: StoredTask) => void = () => {}

  /** What an earlier server left in the middle; what begins after this one does is none of it. */
  const interrupted = store.tasks
    .all()
    .filter(({ status, turnInput }) => status === 'RUNNING' && turnInput)

  function postpone(task: StoredTask, turnInput: TurnInput, queueReason: QueueReason): StoredTask {
    const waiting = tasks.update(task, { status: 'QUEUED', queueReason, turnInput })
    onWaiting(waiting)
    return waiting
  }

  function beginAnew(task: StoredTask, text: string): void {
    const told = tasks.say(task, 'assistant', { type: 'text', text })
    const free = { attention: null, pendingSubmission: null, activePageUrl: null }
    postpone(store.tasks.change(told, free), inputOf({ text: saidForUser.begin }), 'capacity')
  }

  return {
    postpone,
    /** In a browser that begins with the account's login, and where the task itself begins. */
    enterAnew(task: StoredTask): void {
      browsers.renew(task.id)
      beginAnew(task, LOGGED_IN)
    },
    /** Takes up what a stop of the server has interrupted, of the tasks that agents work on. */
    resume(worksOn: (task: StoredTask) => boolean): void {
      for (const task of store.tasks.all().filter(worksOn)) {
        if (task.submissionConfirmation) store.tasks.change(task, cardOfLostForm(parts, task))
        // What its user was to do there is some steps behind the address.
        else if (isAskedInForm(task)) beginAnew(task, REOPENED)
      }
      for (const { id } of runs.exist && browsers.exist ? interrupted.splice(0) : []) {
        const task = store.tasks.find(id)
        if (task?.status !== 'RUNNING') continue
        // Whatever leaves its page after the press is noted first.
        const isUnsent = task.sending === 'pressing'
        if (isUnsent) approvals.giveBackLast(id)
        const sending = task.sending && !isUnsent ? ('unclear' as const) : null
        // They are more than can begin at once.
        postpone(store.tasks.change(task, { sending }), task.turnInput!, 'capacity')
      }
    },
    /** Calls back with each task whose turn has to wait. */
    whenWaiting: (listener: typeof onWaiting) => void (onWaiting = listener),
  }
}

import type { ServerParts } from '@/platform/server/parts'
import { moveToApplied } from '@/platform/server/positions/timeline'
import type { Goal } from '@/platform/server/task-browsers/errand'
import {
  loginNeeded,
  obstacleOn,
  userTaskOf,
  type Obstacle,
} from '@/platform/server/task-browsers/obstacle'
import type { AttentionTodo } from '@/web/model/attention'
import type { SmsCodePrompt } from '@/web/model/code-prompts'
import { askUserQuestionTool } from '@/web/model/question'
import type { StoredTask, TaskStage } from './kinds'
import { asksForCode, createSiteCodes, wayIn } from './site-codes'
import { startDays } from './start-day'
import { hasEnded } from './tasks'

const SECOND = 1000
const MINUTE = 60 * SECOND
/** Cloud browsers that one user gets at a time. */
const BROWSERS = 3

type Act = (task: StoredTask) => void
/** `goal`: what the agent then begins in the task's browser. The next step waits for its end. */
type Step = [afterMs: number, act: Act, goal?: Goal]

const submittedUrl = (url: string | null | undefined) =>
  url ? new URL('/applications/submitted', url).href : null

/** Plays the agent: a task goes its way by itself and stops where its user is needed. */
export function createTaskLife({
  store,
  clock,
  later,
  tasks,
  log,
  agent,
}: Pick<ServerParts, 'store' | 'clock' | 'later' | 'tasks' | 'log' | 'agent'>) {
  const askForCode = createSiteCodes({ store, clock, log })
  const todo = (known: Obstacle['todo']): AttentionTodo => ({
    ...known,
    id: crypto.randomUUID(),
    createdAt: new Date(clock.now()).toISOString(),
  })
  const write =
    (text: string): Act =>
    (task) => {
      const attempt = crypto.randomUUID()
      const middle = Math.ceil(text.length / 2)
      tasks.stream(task, attempt, text.slice(0, middle), false)
      tasks.stream(task, attempt, text.slice(middle), true)
      tasks.say(task, 'assistant', { type: 'text', text })
    }
  const useTool =
    (name: string, say: string | ((task: StoredTask) => string)): Act =>
    (task) => {
      const result = typeof say === 'string' ? say : say(task)
      const callId = crypto.randomUUID()
      tasks.say(task, 'assistant', { type: 'tool_call', callId, name, arguments: {} })
      tasks.say(task, 'tool', { type: 'tool_result', callId, name, isError: false, text: result })
    }
  const wait = (task: StoredTask, changes: Partial<StoredTask>) =>
    tasks.update(task, { status: 'IDLE', ...changes })

  /** Fields filled in by now; without a browser it is a story. */
  const countFilled = (task: StoredTask, told: number) => agent.report(task.id)?.filled ?? told

  const beginForm: Act = (task) => {
    const hasBegun = Boolean(agent.report(task.id)?.filled)
    write(hasBegun ? '收到，我接着填写。' : '已登录，开始填写基本信息和教育经历。')(task)
  }

  /** Leaves to the user what only they can do on the site. */
  function stopAt(task: StoredTask, { says, todo: known }: Obstacle) {
    const title = agent.report(task.id)?.outcome?.view.title ?? '校园招聘 · 登录'
    useTool('observe', `页面：${title}`)(task)
    write(says)(task)
    // Afterwards it heads for the same stage again.
    const stage = earlier[task.heading?.stage ?? 'login'] ?? 'login'
    wait(task, { stage, heading: null, attention: todo(known) })
  }
  const meetSite: Act = (task) => {
    if (agent.report(task.id)) proceed(task)
    else stopAt(task, loginNeeded)
  }

  const ask: Act = (task) => {
    tasks.say(task, 'assistant', {
      type: 'tool_call',
      callId: crypto.randomUUID(),
      name: askUserQuestionTool,
      arguments: {
        questions: [
          {
            id: 'start',
            header: '到岗时间',
            question: '表单要求填写最早到岗时间，你希望填哪个？',
            options: startDays.map(({ label, description }) => ({ label, description })),
          },
        ],
      },
    })
    wait(task, { attention: todo({ kind: 'action', action: '选择最早到岗时间' }) })
  }
  const askForApproval: Act = (task) => {
    const { company, jobPosition } = task
    wait(task, {
      submissionConfirmation: {
        id: crypto.randomUUID(),
        summary: `${company ?? '招聘官网'} · ${jobPosition ?? '申请表'}：共 ${countFilled(task, 42)} 项已填写并核对，附件 1 份`,
        operation: 'submit',
        consequences: '提交后不能再修改申请表',
        status: 'pending',
      },
    })
  }
  const succeed: Act = (task) => {
    const { view } = agent.report(task.id)?.outcome ?? {}
    if (view && view.place !== 'done') {
      const instructions = `官网还没有收到申请。${view.problem}请在网页上核对后自行提交，再告诉我。`
      wait(task, { pendingSubmission: { kind: 'manual_submit', instructions } })
      return
    }
    write('投递成功，官网显示已收到申请。')(task)
    tasks.update(task, {
      status: 'SUCCEEDED',
      submittedUrl: view ? task.activePageUrl : submittedUrl(task.url),
      submissionNote: '官网显示「申请已提交」',
    })
    moveToApplied({ store, clock }, task)
  }

  const waitForCode =
    (by: 'smsCode' | 'emailCode'): Act =>
    (task) =>
      planCodeEnd(10 * MINUTE, wait(task, askForCode(task, by)))
  const askAgain =
    (retry: SmsCodePrompt['retry']): Act =>
    (task) => {
      const by = task.sentCode?.by ?? 'smsCode'
      planCodeEnd(10 * MINUTE, wait(task, askForCode(task, by, retry)))
    }

  /** How each stage is reached once nothing is in the way. */
  const scripts: Record<TaskStage, Step[]> = {
    login: [
      [2 * SECOND, write('我先打开招聘官网，看看申请流程。'), 'form'],
      [4 * SECOND, meetSite],
    ],
    smsCode: [
      [2 * SECOND, write('我先打开招聘官网，看看申请流程。'), 'form'],
      [2 * SECOND, useTool('observe', '页面：校园招聘 · 手机号登录')],
      [2 * SECOND, write('官网把登录验证码发到了你的手机，收到后告诉我。')],
      [0, waitForCode('smsCode')],
    ],
    emailCode: [
      [2 * SECOND, write('我先打开招聘官网，看看申请流程。'), 'form'],
      [2 * SECOND, useTool('observe', '页面：校园招聘 · 邮箱登录')],
      [2 * SECOND, write('官网把登录验证码发到了你的邮箱，收到后告诉我。')],
      [0, waitForCode('emailCode')],
    ],
    wrongCode: [
      [2 * SECOND, useTool('act', '网站提示：验证码不正确')],
      [0, askAgain('wrong_code')],
    ],
    lateCode: [
      [2 * SECOND, useTool('act', '已请网站重新发送验证码')],
      [0, askAgain('resent')],
    ],
    question: [
      [SECOND, () => {}, 'form'],
      [SECOND, beginForm, 'basics'],
      [3 * SECOND, useTool('act', (task) => `已填写 ${countFilled(task, 28)} 项`)],
      [2 * SECOND, ask],
    ],
    confirmation: [
      [2 * SECOND, write('收到，我把剩下的内容填完。'), 'rest'],
      [3 * SECOND, useTool('act', (task) => `已填写 ${countFilled(task, 42)} 项，上传附件 1 份`)],
      [2 * SECOND, write('申请表已填好，请核对后确认投递。')],
      [0, askForApproval],
    ],
    submission: [
      [SECOND, () => {}, 'sent'],
      [SECOND, useTool('act', '已点击「提交申请」')],
      [2 * SECOND, succeed],
    ],
  }

  const planStep = later.deed('task.step', (id) => {
    const task = store.tasks.find(id)
    if (!task?.heading) return
    if (agent.isBusy(id)) {
      planStep(SECOND / 2, task)
      return
    }
    const { stage, steps, done } = task.heading
    const outcome = agent.report(id)?.outcome
    const obstacle = outcome && !asksForCode(stage) && obstacleOn(outcome, done)
    if (obstacle) {
      stopAt(task, obstacle)
      return
    }
    const isLast = steps === scripts[stage].length - 1
    const moved = store.tasks.change(
      task,
      isLast ? { stage, heading: null } : { heading: { stage, steps: steps + 1, done } },
    )
    const [, act, goal] = scripts[stage][steps] ?? []
    act?.(moved)
    if (goal) agent.send(moved, goal)
    goStep(moved)
  })
  function goStep(task: StoredTask) {
    const next = task.heading && scripts[task.heading.stage][task.heading.steps]
    if (next) planStep(next[0], task)
  }

  function run(task: StoredTask, stage: TaskStage, turn = task.turn): StoredTask {
    later.callOff(task)
    const done = task.attention ? userTaskOf(task.attention) : undefined
    agent.startOver(task.id)
    const running = tasks.update(task, {
      status: 'RUNNING',
      queueReason: null,
      browserId: task.browserId ?? task.id,
      attention: null,
      submissionConfirmation: null,
      pendingSubmission: null,
      heading: { stage, steps: 0, done },
      turn,
    })
    goStep(running)
    return running
  }

  /** A code is asked for twice at most; then its user has to log in by hand. */
  const retryCode = (task: StoredTask, stage: 'wrongCode' | 'lateCode') => {
    const { smsCode, emailCode } = task.attention ?? {}
    return run(task, (smsCode ?? emailCode)?.attempt === 1 ? stage : 'login', task.turn + 1)
  }
  const planCodeEnd = later.deed('task.codeEnd', (id) => {
    const task = store.tasks.find(id)
    if (task?.status === 'IDLE') retryCode(task, 'lateCode')
  })

  const busyBrowsers = (uid: number) =>
    store.tasks.of(uid).filter(({ status }) => status === 'RUNNING').length

  /** From the queue into a browser, as soon as one is free. */
  const planStart = later.deed('task.start', (id) => {
    const task = store.tasks.find(id)
    if (task?.status !== 'QUEUED') return
    if (busyBrowsers(task.uid) < BROWSERS) run(task, wayIn(task))
    else {
      if (task.queueReason !== 'earlier') tasks.update(task, { queueReason: 'earlier' })
      enqueue(task)
    }
  })
  const enqueue = (task: StoredTask) => planStart(2 * SECOND, task)

  const following: Record<TaskStage, TaskStage> = {
    login: 'question',
    smsCode: 'question',
    emailCode: 'question',
    wrongCode: 'question',
    lateCode: 'question',
    question: 'confirmation',
    confirmation: 'confirmation',
    submission: 'submission',
  }
  const earlier: Partial<typeof following> = {
    confirmation: 'question',
    submission: 'confirmation',
  }
  const proceed = (task: StoredTask) => run(task, following[task.stage], task.turn + 1)

  const planWord = later.deed('task.acknowledge', (id) => {
    const task = store.tasks.find(id)
    if (task) write('收到，我会一并处理。')(task)
  })
  const planNextStage = later.deed('task.proceed', (id) => {
    const task = store.tasks.find(id)
    if (task) proceed(task)
  })

  return {
    enqueue,
    /** The user has answered or done their part. */
    goOn(task: StoredTask): StoredTask {
      if (task.status === 'RUNNING') planWord(2 * SECOND, task)
      return task.status === 'IDLE' ? proceed(task) : task
    },
    enterCode: (task: StoredTask, code: string) =>
      task.sentCode?.code === code ? proceed(task) : retryCode(task, 'wrongCode'),
    /** For a task that is found at work. */
    keepBusy: (task: StoredTask, ms: number) => planNextStage(ms, task),
    submit: (task: StoredTask) => run(task, 'submission', task.turn + 1),
    stop(task: StoredTask) {
      if (task.status !== 'RUNNING') return
      later.callOff(task)
      agent.halt(task.id)
      tasks.update(task, { status: 'IDLE', attention: null })
    },
    close(task: StoredTask): StoredTask {
      later.callOff(task)
      if (hasEnded(task)) return task
      return tasks.update(task, {
        status: 'CLOSED',
        closedReason: 'user',
        queueReason: null,
        attention: null,
        submissionConfirmation: null,
      })
    },
  }
}

export type TaskLife = ReturnType<typeof createTaskLife>

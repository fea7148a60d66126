import type { AttentionTodo } from '@/web/model/attention'
import { askUserQuestionTool } from '@/web/model/question'
import type { Clock } from './clock'
import { hasEnded, type TaskEntry, type Tasks, type TaskStage } from './tasks'

const SECOND = 1000
/** Cloud browsers that one user gets at a time. */
const BROWSERS = 3

type Step = [afterMs: number, act: (entry: TaskEntry) => void]

const submittedUrl = (url: string | null | undefined) =>
  url ? new URL('/applications/submitted', url).href : null

/** Plays the agent: a task goes its way by itself and stops where its user is needed. */
export function createTaskLife(tasks: Tasks, clock: Clock) {
  const todo = (action: string): AttentionTodo => ({
    id: crypto.randomUUID(),
    kind: 'action',
    action,
    createdAt: new Date(clock.now()).toISOString(),
  })
  const write = (text: string) => (entry: TaskEntry) => {
    const attempt = crypto.randomUUID()
    const middle = Math.ceil(text.length / 2)
    tasks.stream(entry, attempt, text.slice(0, middle), false)
    tasks.stream(entry, attempt, text.slice(middle), true)
    tasks.say(entry, 'assistant', { type: 'text', text })
  }
  const useTool = (name: string, result: string) => (entry: TaskEntry) => {
    const callId = crypto.randomUUID()
    tasks.say(entry, 'assistant', { type: 'tool_call', callId, name, arguments: {} })
    tasks.say(entry, 'tool', { type: 'tool_result', callId, name, isError: false, text: result })
  }
  const wait =
    (stage: TaskStage, changes: Parameters<Tasks['update']>[1]) => (entry: TaskEntry) => {
      entry.stage = stage
      tasks.update(entry, { status: 'IDLE', ...changes })
    }

  const ask = (entry: TaskEntry) => {
    tasks.say(entry, 'assistant', {
      type: 'tool_call',
      callId: crypto.randomUUID(),
      name: askUserQuestionTool,
      arguments: {
        questions: [
          {
            id: 'start',
            header: '到岗时间',
            question: '表单要求填写最早到岗时间，你希望填哪个？',
            options: [
              { label: '毕业后立即到岗', description: '2027 年 7 月' },
              { label: '可提前实习', description: '2027 年 3 月起，每周 4 天' },
            ],
          },
        ],
      },
    })
    wait('question', { attention: todo('选择最早到岗时间') })(entry)
  }
  const askForApproval = (entry: TaskEntry) => {
    const { company, jobPosition } = entry.task
    const submissionConfirmation = {
      id: crypto.randomUUID(),
      summary: `${company ?? '招聘官网'} · ${jobPosition ?? '申请表'}：共 42 项已填写并核对，附件 1 份`,
      operation: 'submit' as const,
      consequences: '提交后不能再修改申请表',
      status: 'pending' as const,
    }
    wait('confirmation', { submissionConfirmation })(entry)
  }

  /** How each stage is reached once nothing is in the way. */
  const scripts: Record<TaskStage, Step[]> = {
    login: [
      [2 * SECOND, write('我先打开招聘官网，看看申请流程。')],
      [2 * SECOND, useTool('observe', '页面：校园招聘 · 登录')],
      [2 * SECOND, write('官网需要你本人登录。登录后告诉我，我接着填写。')],
      [0, wait('login', { attention: todo('登录招聘官网') })],
    ],
    question: [
      [2 * SECOND, write('已登录，开始填写基本信息和教育经历。')],
      [3 * SECOND, useTool('act', '已填写 28 项')],
      [2 * SECOND, ask],
    ],
    confirmation: [
      [2 * SECOND, write('收到，我把剩下的内容填完。')],
      [3 * SECOND, useTool('act', '已填写 42 项，上传附件 1 份')],
      [2 * SECOND, write('申请表已填好，请核对后确认投递。')],
      [0, askForApproval],
    ],
    submission: [
      [2 * SECOND, useTool('act', '已点击「提交申请」')],
      [
        2 * SECOND,
        (entry) => {
          write('投递成功，官网已显示申请编号。')(entry)
          tasks.update(entry, {
            status: 'SUCCEEDED',
            submittedUrl: submittedUrl(entry.task.url),
            submissionNote: '官网显示「申请已提交」',
          })
        },
      ],
    ],
  }

  function play(entry: TaskEntry, [step, ...rest]: Step[]) {
    if (!step) return
    const [delay, act] = step
    entry.pause = clock.after(delay, () => {
      act(entry)
      play(entry, rest)
    })
  }

  function run(entry: TaskEntry, stage: TaskStage) {
    entry.pause()
    tasks.update(entry, {
      status: 'RUNNING',
      queueReason: null,
      attention: null,
      submissionConfirmation: null,
    })
    play(entry, scripts[stage])
  }

  const busyBrowsers = (uid: number) =>
    tasks.of(uid).filter(({ task }) => task.status === 'RUNNING').length

  /** From the queue into a browser, as soon as one is free. */
  function enqueue(entry: TaskEntry) {
    entry.pause = clock.after(2 * SECOND, () => {
      if (busyBrowsers(entry.task.uid) < BROWSERS) run(entry, 'login')
      else {
        if (entry.task.queueReason !== 'earlier') tasks.update(entry, { queueReason: 'earlier' })
        enqueue(entry)
      }
    })
  }

  const following: Record<TaskStage, TaskStage> = {
    login: 'question',
    question: 'confirmation',
    confirmation: 'confirmation',
    submission: 'submission',
  }

  function proceed(entry: TaskEntry) {
    entry.turn++
    run(entry, following[entry.stage])
  }

  return {
    enqueue,
    /** The user has answered or done their part. */
    goOn(entry: TaskEntry) {
      if (entry.task.status === 'RUNNING') {
        clock.after(2 * SECOND, () => write('收到，我会一并处理。')(entry))
      }
      if (entry.task.status === 'IDLE') proceed(entry)
    },
    /** For a task that is found at work. */
    keepBusy(entry: TaskEntry, ms: number) {
      entry.pause = clock.after(ms, () => proceed(entry))
    },
    submit(entry: TaskEntry) {
      entry.turn++
      run(entry, 'submission')
    },
    stop(entry: TaskEntry) {
      if (entry.task.status !== 'RUNNING') return
      entry.pause()
      tasks.update(entry, { status: 'IDLE', attention: null })
    },
    close(entry: TaskEntry) {
      entry.pause()
      if (hasEnded(entry)) return
      tasks.update(entry, {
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

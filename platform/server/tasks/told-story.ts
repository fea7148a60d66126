import type { ServerParts } from '@/platform/server/parts'
import { moveToApplied } from '@/platform/server/positions/timeline'
import { askUserQuestionTool } from '@/web/model/agents/question'
import type { AttentionTodo } from '@/web/model/applications/attention'
import type { SmsCodePrompt } from '@/web/model/applications/code-prompts'
import type { StoredTask, TaskStage } from './kinds'
import { createSiteCodes, wayIn } from './site-codes'
import { startDays } from './start-day'
import { describeToldForm } from './told-form'

const SECOND = 1000
const MINUTE = 60 * SECOND

type Act = (task: StoredTask) => void
type Step = [afterMs: number, act: Act]

const submittedUrl = (url: string | null | undefined) =>
  url ? new URL('/applications/submitted', url).href : null

/**
 * Tasks whose address leads nowhere, or that have no browser, tell how an application goes: by
 * themselves, and with stops where the user is needed.
 */
export function createToldStory({
  store,
  clock,
  later,
  tasks,
  log,
}: Pick<ServerParts, 'store' | 'clock' | 'later' | 'tasks' | 'log'>) {
  const askForCode = createSiteCodes({ store, clock, log })
  const todo = (action: string): AttentionTodo => ({
    id: crypto.randomUUID(),
    kind: 'action',
    action,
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
    (name: string, text: string): Act =>
    (task) => {
      const callId = crypto.randomUUID()
      tasks.say(task, 'assistant', { type: 'tool_call', callId, name, arguments: {} })
      tasks.say(task, 'tool', { type: 'tool_result', callId, name, isError: false, text })
    }
  const wait = (task: StoredTask, changes: Partial<StoredTask>) =>
    tasks.update(task, { status: 'IDLE', ...changes })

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
    wait(task, { attention: todo('选择最早到岗时间') })
  }
  const askForApproval: Act = (task) => {
    wait(task, {
      submissionConfirmation: {
        id: crypto.randomUUID(),
        summary: describeToldForm(store.profiles.find(task.profileId ?? 0)?.record),
        operation: 'submit',
        consequences: '提交后不能再修改申请表',
        status: 'pending',
      },
    })
  }
  const succeed: Act = (task) => {
    write('投递成功，官网显示已收到申请。')(task)
    tasks.update(task, {
      status: 'SUCCEEDED',
      submittedUrl: submittedUrl(task.url),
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

  /** How each stage is reached. */
  const scripts: Record<TaskStage, Step[]> = {
    login: [
      [2 * SECOND, write('我先打开招聘官网，看看申请流程。')],
      [2 * SECOND, useTool('observe', '页面：校园招聘 · 登录')],
      [2 * SECOND, write('官网需要你本人登录。登录后告诉我，我接着填写。')],
      [0, (task) => wait(task, { attention: todo('登录招聘网站') })],
    ],
    smsCode: [
      [2 * SECOND, write('我先打开招聘官网，看看申请流程。')],
      [2 * SECOND, useTool('observe', '页面：校园招聘 · 手机号登录')],
      [2 * SECOND, write('官网把登录验证码发到了你的手机，收到后告诉我。')],
      [0, waitForCode('smsCode')],
    ],
    emailCode: [
      [2 * SECOND, write('我先打开招聘官网，看看申请流程。')],
      [2 * SECOND, useTool('observe', '页面：校园招聘 · 邮箱登录')],
      [2 * SECOND, write('官网把登录验证码发到了你的邮箱，收到后告诉我。')],
      [0, waitForCode('emailCode')],
    ],
    wrongCode: [
      [2 * SECOND, useTool('act', '网站提示：验证码不正确')],
      [0, write('网站提示验证码不正确，请核对后再发给我。')],
      [0, askAgain('wrong_code')],
    ],
    lateCode: [
      [2 * SECOND, useTool('act', '已请网站重新发送验证码')],
      [0, write('上一个验证码已经过期，网站重新发了一个。')],
      [0, askAgain('resent')],
    ],
    question: [
      [2 * SECOND, write('已登录，开始填写基本信息和教育经历。')],
      [3 * SECOND, useTool('act', '已填写基本信息和教育经历')],
      [2 * SECOND, ask],
    ],
    confirmation: [
      [2 * SECOND, write('收到，我把剩下的内容填完。')],
      [3 * SECOND, useTool('act', '已填写其余内容')],
      [2 * SECOND, write('申请表已填好，请核对后确认投递。')],
      [0, askForApproval],
    ],
    submission: [
      [2 * SECOND, useTool('act', '已点击「提交申请」')],
      [2 * SECOND, succeed],
    ],
  }

  const planStep = later.deed('task.step', (id) => {
    const task = store.tasks.find(id)
    if (!task?.heading) return
    const { stage, steps } = task.heading
    const isLast = steps === scripts[stage].length - 1
    const moved = store.tasks.change(
      task,
      isLast ? { stage, heading: null } : { heading: { stage, steps: steps + 1 } },
    )
    scripts[stage][steps]?.[1](moved)
    goStep(moved)
  })
  function goStep(task: StoredTask) {
    const next = task.heading && scripts[task.heading.stage][task.heading.steps]
    if (next) planStep(next[0], task)
  }

  function run(task: StoredTask, stage: TaskStage, turn = task.turn): StoredTask {
    // What happens with one of the desktop client's, the client tells.
    if (task.browserProvider === 'desktop') return task
    later.callOff(task)
    const running = tasks.update(task, {
      status: 'RUNNING',
      queueReason: null,
      browserId: task.browserId ?? task.id,
      attention: null,
      submissionConfirmation: null,
      pendingSubmission: null,
      heading: { stage, steps: 0 },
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
  const proceed = (task: StoredTask) => run(task, following[task.stage], task.turn + 1)

  const planWord = later.deed('task.acknowledge', (id) => {
    const task = store.tasks.find(id)
    if (task) write('收到，我会一并处理。')(task)
  })

  return {
    begin: (task: StoredTask) => run(task, wayIn(task)),
    goOn(task: StoredTask): StoredTask {
      if (task.status === 'RUNNING') planWord(2 * SECOND, task)
      return task.status === 'IDLE' ? proceed(task) : task
    },
    proceed,
    enterCode: (task: StoredTask, code: string) =>
      task.sentCode?.code === code ? proceed(task) : retryCode(task, 'wrongCode'),
    submit: (task: StoredTask) => run(task, 'submission', task.turn + 1),
  }
}

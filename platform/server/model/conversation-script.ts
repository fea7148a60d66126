import { z } from 'zod'
import { readJson } from '@/web/model/read-json'
import { call, readRecord, say, type ScriptReply, type TurnView } from './chat-request'
import { apply, findJobs, recommendJobs, takeChoice } from './talk/job-talk'
import { correctProfile, readMaterial, reviewProfiles } from './talk/profile-talk'
import { applyOnSite, lookAtSite } from './talk/site-talk'

const LIMITS = '我现在由本地的规则脚本应答，不是真正的大模型，所以只听得懂几类请求'
const SKILLS =
  '- 「推荐岗位」或「帮我找前端岗位」\n- 「投递岗位」：选一个岗位，启动独立的投递任务\n- 「投递进展」\n- 「这周的面试安排」\n- 「看看我的档案」或「把邮箱改成 …」\n- 「面试怎么准备」'

const Applications = z.array(
  z.looseObject({ title: z.string(), status: z.string(), waitingLabel: z.string() }),
)

/** In the words of the server's tasks and of the desktop client's; any other waits for its user. */
const goesOn: Record<string, string> = { queued: '排队中', running: '正在填写' }
const hasEnded: Record<string, string> = {
  succeeded: '投递成功',
  completed: '已完成',
  closed: '已关闭',
}

function progress({ steps: [read] }: TurnView): ScriptReply {
  if (!read) return call('application_status')
  const tasks = Applications.safeParse(readJson(read.result)).data
  if (!tasks) return say(`暂时读不到投递进展：${read.result}`)
  if (tasks.length === 0) return say('这里没有投递任务。全部投递在「AI自动网申」里查看。')
  const all = tasks.map(({ title, status, waitingLabel }) => {
    const name = status.toLowerCase()
    const end = hasEnded[name]
    const state = end ?? goesOn[name] ?? (waitingLabel || '等待你继续')
    return { line: `- ${title}：${state}`, isOpen: !end }
  })
  const linesOf = (isOpen: boolean) =>
    all.filter((task) => task.isOpen === isOpen).map(({ line }) => line)
  const open = linesOf(true)
  const ended = linesOf(false)
  const parts = [
    open.length > 0 && `有 ${open.length} 个投递还在进行：\n\n${open.join('\n')}`,
    ended.length > 0 && `${ended.length} 个已经结束：\n\n${ended.join('\n')}`,
    open.length > 0 && '等你处理的先完成，其余会自己往下走。',
  ]
  return say(parts.filter(Boolean).join('\n\n'))
}

const WEEK = 7 * 24 * 60 * 60_000

const Dates = z.object({
  now: z.coerce.date(),
  items: z.array(
    z.object({
      title: z.string(),
      company: z.string().nullish(),
      startsAt: z.coerce.date(),
      conflicts: z.array(z.object({ title: z.string() })),
    }),
  ),
  deadlines: z.array(
    z.object({
      position: z.string(),
      company: z.string(),
      deadlineAt: z.coerce.date(),
    }),
  ),
})

const inBeijing = (time: Date) =>
  time.toLocaleString('zh-CN', {
    timeZone: 'Asia/Shanghai',
    month: 'numeric',
    day: 'numeric',
    weekday: 'short',
    hour: '2-digit',
    minute: '2-digit',
  })

function calendar({ steps: [read] }: TurnView): ScriptReply {
  if (!read) return call('list_calendar')
  const agenda = Dates.safeParse(readRecord(read.result)).data
  if (!agenda) return say(`暂时读不到日程：${read.result}`)
  const isSoon = (time: Date) => time.getTime() < agenda.now.getTime() + WEEK
  const items = agenda.items.filter(({ startsAt }) => isSoon(startsAt))
  const deadlines = agenda.deadlines.filter(({ deadlineAt }) => isSoon(deadlineAt))
  if (items.length + deadlines.length === 0) return say('接下来七天没有安排，也没有投递截止。')
  const dates = [
    ...items.map(({ startsAt: at, company, title, conflicts }) => {
      const clash = conflicts.map((other) => `「${other.title}」`).join('、')
      const name = [company, title].filter(Boolean).join(' · ')
      return { at, text: `${name}${clash && `（**与${clash}时间重叠**）`}` }
    }),
    ...deadlines.map(({ deadlineAt: at, company, position }) => {
      return { at, text: `${company} · ${position} 投递截止` }
    }),
  ]
  const lines = dates
    .toSorted((a, b) => a.at.getTime() - b.at.getTime())
    .map(({ at, text }) => `- ${inBeijing(at)}：${text}`)
  const hasClash = items.some(({ conflicts }) => conflicts.length > 0)
  const end = hasClash ? '有时间重叠，建议先和其中一方改期。' : '没有时间冲突。'
  return say(
    `接下来七天（北京时间）：\n\n${lines.join('\n')}\n\n${end}可以在[求职进度](/dashboard/status)查看和修改。`,
  )
}

const interviewAdvice = `可以按这几步准备：

1. **对照岗位要求**：把职责逐条写下来，每条配一个自己的经历，说清楚背景、做法和结果。
2. **准备自我介绍**：一分钟以内，只讲与岗位有关的两三件事，最后说明为什么想来。
3. **复习做过的项目**：难点是什么、为什么这样选、如果重做会改哪里，这些最常被追问。
4. **了解公司**：看官网和近期的公开信息，准备两个真正想知道的问题。
5. **模拟一遍**：找同学提问，或者录下来自己听，改掉太长和太空的回答。

以上是通用建议，不是某家公司的真题。`

const topics: [RegExp, (turn: TurnView) => ScriptReply][] = [
  [/https?:\/\/|浏览器操作，请重新查看/, lookAtSite],
  [/材料 ID \d+/, readMaterial],
  [/改成|改为|更新为|(手机|电话|邮箱|微信|姓名|名字).*(换成|应该是)/, correctProfile],
  [/准备.{0,20}面试|面试.{0,20}(准备|怎么|如何|注意|技巧|问)/, () => say(interviewAdvice)],
  [/这周|本周|日程|安排|冲突|待办|面试/, calendar],
  [/把.{1,20}投/, apply],
  [/进展|进度|状态|投了|回复/, progress],
  [/推荐|适合|合适/, recommendJobs],
  [/投递|申请|网申/, apply],
  [/找.*(岗位|工作|实习)|岗位|实习/, findJobs],
  [/档案|简历|概况/, reviewProfiles],
  // Last: most people say them beside what they want.
  [/^(你好|您好|嗨|哈喽|在吗|早上好|下午好|晚上好|hi|hello)/i, () => say(greeting)],
  [/谢谢|感谢/, () => say('不客气，祝你求职顺利！')],
]

const greeting = `你好！我是岚舟求职助手，可以帮你找岗位、启动投递和跟进进度。今天想从哪里开始？

${SKILLS}`

/** Stands in for the model of the job assistant. */
export function conversationScript(turn: TurnView): ScriptReply {
  const topic = topics.find(([pattern]) => pattern.test(turn.userText))
  const reply =
    takeChoice(turn) ?? applyOnSite(turn) ?? topic?.[1](turn) ?? say(`${LIMITS}：\n\n${SKILLS}`)
  return turn.mayCall || !reply.call ? reply : say('这一步暂时做不了，请稍后再试。')
}

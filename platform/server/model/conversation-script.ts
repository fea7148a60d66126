import { z } from 'zod'
import { QuestionAnswers } from '@/web/model/question'
import { readJson } from '@/web/model/read-json'
import { call, readRecord, say, type ScriptReply, type TurnView } from './chat-request'

const LIMITS = '我现在由本地的规则脚本应答，不是真正的大模型，所以只听得懂几类请求'
const SKILLS =
  '- 「推荐岗位」或「帮我找岗位」\n- 「投递岗位」：选一个岗位，启动独立的投递任务\n- 「投递进展」\n- 「看看我的档案」\n- 「面试怎么准备」'

const Job = z.looseObject({
  id: z.number(),
  title: z.string(),
  company: z.string(),
  cities: z.array(z.string()).default([]),
})
const Jobs = z.object({ items: z.array(Job) })
type Job = z.infer<typeof Job>

const jobsIn = (result: string) => Jobs.safeParse(readJson(result)).data?.items ?? []

/** What the user chose or wrote on the question card; null while nothing has come. */
export function answerTo(result: string): string | null {
  const answers = QuestionAnswers.safeParse(readRecord(result).answers).data
  const [first] = answers ?? []
  return first ? [...first.selected, first.custom].filter(Boolean).join(' ') : null
}

const jobLine = ({ title, company, cities }: Job) =>
  `- **${title}** · ${company}${cities.length ? `（${cities.join('、')}）` : ''}`

function listJobs(result: string): ScriptReply {
  const jobs = jobsIn(result).slice(0, 5)
  if (jobs.length === 0) return say('没有找到符合条件的岗位，可以换个方向或关键词再试。')
  const list = jobs.map(jobLine).join('\n')
  return say(`找到这些在招岗位：\n\n${list}\n\n想投递哪一个，告诉我「投递岗位」就行。`)
}

const unanswered = say('好的，等你想好了再告诉我。')

function findJobs({ steps }: TurnView): ScriptReply {
  const [question, search] = steps
  if (search) return listJobs(search.result)
  if (question) {
    const direction = answerTo(question.result)
    return direction === null ? unanswered : call('search_jobs', { query: direction })
  }
  return call('ask_user_question', {
    questions: [
      {
        id: 'direction',
        header: '求职方向',
        question: '你想找哪个方向的岗位？',
        options: ['前端', '后端', '产品', '运营'].map((label) => ({ label })),
      },
    ],
  })
}

const recommendJobs = ({ steps: [found] }: TurnView) =>
  found ? listJobs(found.result) : call('recommend_jobs')

const optionOf = ({ title, company }: Job) => `${title} · ${company}`

function apply({ steps }: TurnView): ScriptReply {
  const [found, question, started] = steps
  if (!found) return call('recommend_jobs')
  const jobs = jobsIn(found.result).slice(0, 4)
  if (jobs.length === 0) return say('岗位大厅里暂时没有可以投递的岗位。')
  if (!question) {
    const options = jobs.map((job) => ({ label: optionOf(job) }))
    const asked = { id: 'job', header: '选择岗位', question: '要投递哪个岗位？', options }
    return call('ask_user_question', { questions: [asked] })
  }
  if (started) {
    return started.result.includes('taskId')
      ? say('投递任务已经启动，在任务卡片里可以查看进展。登录、验证和最终提交由你来完成。')
      : say(`投递任务没有启动：${started.result}`)
  }
  const chosen = jobs.find((job) => optionOf(job) === answerTo(question.result))
  return chosen ? call('start_application', { jobId: chosen.id }) : unanswered
}

const Applications = z.array(z.looseObject({ title: z.string(), waitingLabel: z.string() }))

function progress({ steps: [status] }: TurnView): ScriptReply {
  if (!status) return call('application_status')
  const tasks = Applications.safeParse(readJson(status.result)).data
  if (!tasks) return say(`暂时读不到投递进展：${status.result}`)
  if (tasks.length === 0) return say('目前没有投递任务。')
  const lines = tasks.map(({ title, waitingLabel }) => `- ${title}：${waitingLabel || '进行中'}`)
  return say(`目前有 ${tasks.length} 个投递任务：\n\n${lines.join('\n')}`)
}

const Overview = z.object({
  profiles: z.array(z.object({ name: z.string(), completenessScore: z.number().nullish() })),
  positions: z.number(),
})

function overview({ steps: [read] }: TurnView): ScriptReply {
  if (!read) return call('get_career_overview')
  const known = Overview.safeParse(readJson(read.result)).data
  if (!known) return say(`暂时读不到档案：${read.result}`)
  const lines = known.profiles.map(
    ({ name, completenessScore }) => `- ${name}（完整度 ${completenessScore ?? 0}%）`,
  )
  return say(
    `你有 ${known.profiles.length} 份档案，求职进度里有 ${known.positions} 个岗位：\n\n${lines.join('\n')}\n\n可以在[档案中心](/dashboard/profile)修改。`,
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
  [/^(你好|您好|嗨|哈喽|在吗|早上好|下午好|晚上好|hi|hello)/i, () => say(greeting)],
  [/谢谢|感谢/, () => say('不客气，祝你求职顺利！')],
  [/面试/, () => say(interviewAdvice)],
  [/进展|进度|状态/, progress],
  [/投递|申请|网申/, apply],
  [/推荐/, recommendJobs],
  [/找.*(岗位|工作|实习)|岗位|实习/, findJobs],
  [/档案|简历|概况/, overview],
]

const greeting = `你好！我是岚舟求职助手，可以帮你找岗位、启动投递和跟进进度。今天想从哪里开始？

${SKILLS}`

/** Stands in for the model of the job assistant. */
export function conversationScript(turn: TurnView): ScriptReply {
  const topic = topics.find(([pattern]) => pattern.test(turn.userText))
  const reply = topic?.[1](turn) ?? say(`${LIMITS}：\n\n${SKILLS}`)
  return turn.mayCall || !reply.call ? reply : say('这一步暂时做不了，请稍后再试。')
}

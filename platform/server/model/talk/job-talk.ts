import { z } from 'zod'
import { call, say, type ScriptReply, type TurnView } from '@/platform/server/model/chat-request'
import { answerTo } from '@/platform/server/model/user/card-answers'
import { isAskedFirst } from '@/web/model/agents/message-texts'
import { readJson } from '@/web/model/read-json'

const Job = z.looseObject({
  id: z.number(),
  title: z.string(),
  company: z.string(),
  cities: z.array(z.string()).default([]),
})
const Jobs = z.object({ items: z.array(Job) })
type Job = z.infer<typeof Job>

const jobsIn = (result: string) => Jobs.safeParse(readJson(result)).data?.items ?? []

const optionOf = ({ title, company, cities }: Job) =>
  `${title} · ${company}${cities.length ? `（${cities.join('、')}）` : ''}`

const numbered = (jobs: Job[]) =>
  jobs.map((job, place) => `${place + 1}. ${optionOf(job)}`).join('\n')

const FOUND = '找到这些在招岗位：'

function listJobs(result: string): ScriptReply {
  const jobs = jobsIn(result).slice(0, 5)
  if (jobs.length === 0) return say('没有找到符合条件的岗位，可以换个方向或关键词再试。')
  return say(`${FOUND}\n\n${numbered(jobs)}\n\n想投递哪一个，告诉我「投递第 1 个」就行。`)
}

const unanswered = say('好的，等你想好了再告诉我。')
const hasCards = ({ tools }: TurnView) => tools.has('ask_user_question')
const DIRECTION = '你想找哪个方向的岗位？'
const DIRECTIONS = ['前端', '后端', '产品', '运营']

/** "帮我找杭州的前端岗位" without what asks for it. */
const wordsIn = (text: string) =>
  text
    .replaceAll(
      /你好|您好|谢谢|麻烦|帮我|请|想|找|看看|一下|一些|[\d一二两三四五六七八九十几]+\s*[个份家]|的|岗位|工作|[，。！？\s]/g,
      ' ',
    )
    .trim()

export function findJobs(turn: TurnView): ScriptReply {
  const { steps, userText } = turn
  const search = steps.find(({ name }) => name === 'search_jobs')
  if (search) return listJobs(search.result)
  const query = wordsIn(userText)
  if (query) return call('search_jobs', { query })
  if (!hasCards(turn))
    return say(`${DIRECTION}例如${DIRECTIONS.join('、')}，也可以加上城市或公司。`)
  const [question] = steps
  if (question) {
    const direction = answerTo(question.result)
    return direction === null ? unanswered : call('search_jobs', { query: direction })
  }
  const options = DIRECTIONS.map((label) => ({ label }))
  const asked = { id: 'direction', header: '求职方向', question: DIRECTION, options }
  return call('ask_user_question', { questions: [asked] })
}

export const recommendJobs = ({ steps: [found] }: TurnView) =>
  found ? listJobs(found.result) : call('recommend_jobs')

const WHICH = '要投递哪个岗位？'

export function tellStart(turn: TurnView, result: string): ScriptReply {
  if (isAskedFirst({ text: result })) return say('请先在卡片上决定，再开始投递。')
  const place = hasCards(turn) ? '任务卡片' : '[AI自动网申](/dashboard/apply)'
  return result.includes('taskId')
    ? say(`投递任务已经启动，在${place}里可以查看进展。登录和验证由你来完成，你确认后才提交。`)
    : say(`投递任务没有启动：${result}`)
}

export function apply(turn: TurnView): ScriptReply {
  const [found, question, started] = turn.steps
  if (!found) return call('recommend_jobs')
  const jobs = jobsIn(found.result).slice(0, 4)
  if (jobs.length === 0) return say('岗位大厅里暂时没有可以投递的岗位。')
  if (!hasCards(turn) && !question) {
    return say(`${WHICH}回复序号或岗位名称就行。\n\n${numbered(jobs)}`)
  }
  if (!question) {
    const options = jobs.map((job) => ({ label: optionOf(job) }))
    const asked = { id: 'job', header: '选择岗位', question: WHICH, options }
    return call('ask_user_question', { questions: [asked] })
  }
  if (started) return tellStart(turn, started.result)
  const chosen = jobs.find((job) => optionOf(job) === answerTo(question.result))
  return chosen ? call('start_application', { jobId: chosen.id }) : unanswered
}

const NUMBERS = '一二三四五'

/** Which of the listed jobs the user means, by its number or a part of its name. */
function chosenIn(list: string, text: string): string | undefined {
  const options = [...list.matchAll(/^\d\. (.+)$/gm)].map(([, option = '']) => option)
  // "一个岗位" is any of them.
  const [, number = ''] =
    /^第?\s*([1-5一二三四五])\s*(?:(?<=第.*)个|项|号)?(?:岗位)?[吧。！]?$/.exec(text) ?? []
  const place = NUMBERS.includes(number) ? NUMBERS.indexOf(number) : Number(number) - 1
  if (number) return options[place]
  const named = options.filter((option) => option.includes(text) || text.includes(option))
  return named.length === 1 ? named[0] : undefined
}

/** Looking at a list chooses nothing: only whoever says that they apply does. */
function optionMeant({ heard, userText }: TurnView): string | undefined {
  const [asked = '', rest = ''] =
    /^(?:请|帮我|我想|我要)*(?:投递|申请|投)\s*(.+)/.exec(userText) ?? []
  const isList = (reply: string) => reply.startsWith(FOUND) || reply.startsWith(WHICH)
  const list = heard.find(isList)
  if (!list) return undefined
  if (heard[0]?.startsWith(WHICH)) return chosenIn(list, rest || userText)
  return asked ? chosenIn(list, rest) : undefined
}

/** The answer to a question that was asked in words; nothing where the user speaks of something else. */
export function takeChoice(turn: TurnView): ScriptReply | undefined {
  const { heard, userText, steps } = turn
  if (heard[0]?.startsWith(DIRECTION) && !/[？?]/.test(userText) && userText.length < 20) {
    const [search] = steps
    const query = wordsIn(userText)
    if (search) return listJobs(search.result)
    return query ? call('search_jobs', { query }) : undefined
  }
  const option = optionMeant(turn)
  if (!option) return undefined
  const [found, started] = steps
  // Its cities are where it is, not what it is called.
  if (!found)
    return call('search_jobs', { query: option.replace(/（[^（）]*）$/, '').replace(' · ', ' ') })
  if (started) return tellStart(turn, started.result)
  const job = jobsIn(found.result).find((one) => optionOf(one) === option)
  return job
    ? call('start_application', { jobId: job.id })
    : say('这个岗位刚刚下线了，换一个试试。')
}

import { z } from 'zod'
import { SENDING_IS_USERS } from '@/platform/page-controls/users-part.js'
import { agentTool, type AgentTools, ModelText, type ToolParts } from '@/src/agent-worker/tools'
import { TaskTabs } from '@/web/model/agents/agent-commands'
import { pageTexts, stepTexts } from '@/web/model/agents/model-texts'
import { createFill } from './fill'
import type { PageLink } from './link'
import { createPage } from './page'
import { numberIn, PageStep } from './page-step'
import { isStill } from './press-answer'
import { hearPress } from './pressing'
import { createPageScripts } from './scripts'
import { createSenses } from './senses'
import type { UploadRight } from './step-acts'
import { createPageSteps } from './steps'
import { createStir } from './stir'
import { createTouch } from './touch'
import { createUpload } from './upload'
import { newsIn, PageView } from './view'

const Screenshot = z.object({ data: z.string() })

/** Width and height stand at fixed places in a PNG's head. */
function pngSize(data: string) {
  const head = Buffer.from(data.slice(0, 64), 'base64')
  return head.length < 24 ? {} : { width: head.readUInt32BE(16), height: head.readUInt32BE(20) }
}

function describeTabs(answer: unknown): string {
  const { active, tabs } = TaskTabs.parse(answer)
  return tabs
    .map(({ id, title, url }) => `${id === active ? '* ' : '- '}${id} ${title} ${url}`)
    .join('\n')
}

/** Steps after which a page still answers to the one before. */
const LOOKS: PageStep['type'][] = ['wait', 'scroll', 'options']

const Described = z.object({ node: z.object({ backendNodeId: z.number() }) })

/** Seeing and using the pages of the application's own tabs. */
export function openPage(
  parts: ToolParts,
  link: PageLink,
  uploads: UploadRight,
  /** A click may lead on to the next page. */
  beforeClick: (ref: string) => Promise<void> = async () => {},
) {
  const { ask, signal } = parts
  const run = createPageScripts(link)
  const touch = createTouch(link, run, signal)
  const sharpen = createSenses(link, run)
  const page = createPage(run, touch, sharpen, signal)
  const stir = createStir(link)
  const fill = createFill(run, touch, sharpen, stir)
  const upload = createUpload(link, run, touch)
  const careful: typeof touch = {
    ...touch,
    async click(ref) {
      await beforeClick(ref)
      await touch.click(ref)
    },
  }
  const filled = new Map<string, { name: string; value: string; shown: string }>()
  const takeSteps = createPageSteps(parts, {
    run,
    touch: careful,
    fill,
    upload,
    uploads,
    filled,
    stir,
  })

  let presses = (parts.run.missed?.forms ?? []).flatMap(
    (view) => PageView.safeParse(view).data ?? [],
  )
  /** What a site answers to its user's own press may stand anywhere on a long page. */
  function answerToUser(): string {
    const now = page.seen!
    // Some sites give the form back in another document.
    const press = presses.find((one) => one.openedAt === now.openedAt || isStill(one, now))
    presses = []
    const news = press ? newsIn(press, now) : []
    return news.length > 0
      ? `\n${pageTexts.toUser}${news.map((text) => `「${text}」`).join('')}`
      : ''
  }

  const tools: AgentTools = {
    observe: agentTool({
      description:
        '读取整个网页，包括屏幕以外的部分。可操作的元素前有编号，如 [12]；元素还在，编号就不变。',
      input: z.object({ after: ModelText.optional().describe('页面较长时，从这个编号之后继续') }),
      trace: '正在检查页面',
      run: async ({ after }) => (await page.observe(/\d+/.exec(after ?? '')?.[0])) + answerToUser(),
    }),
    act: agentTool({
      description:
        '按顺序操作网页，最多 60 步，之后返回每一步的结果和网页的变化。同一页的字段请一次填完。fill 适用于所有控件：输入框、下拉框、级联、日期、单选、多选、开关、富文本；直接给内容，不用先点开。options 读出下拉框的选项，问用户之前先看。不能填写密码和验证码，不能点击提交。',
      input: z.object({ actions: z.array(PageStep).min(1).max(60) }),
      trace: '正在操作页面',
      async run({ actions }) {
        const last = actions.findLast(({ type }) => !LOOKS.includes(type))
        if (last) page.notePress(last.type === 'click' ? numberIn(last) : undefined)
        const { lines, failed, said } = await touch.hurry(() => takeSteps(actions))
        // What a page says to a press that was held back is about its lost connection.
        if (lines.some((line) => line.includes(SENDING_IS_USERS))) page.notePress()
        else if (said) page.noteSaid(said)
        const now = await page.changes().catch((error: Error) => {
          signal.throwIfAborted()
          return error.message
        })
        const movesOn = lines.some((line) => line.includes(`：${stepTexts.done}`))
        return { text: `${lines.join('\n')}\n\n${now}`, isError: failed, movesOn }
      },
    }),
    screenshot: agentTool({
      description: '截取网页当前可见的部分。只在文字内容不足以判断时使用。',
      input: z.object({}),
      trace: '正在查看页面截图',
      async run() {
        const { data } = Screenshot.parse(await ask({ action: 'screenshot' }))
        return {
          text: '截图见下一条消息',
          image: { data, mediaType: 'image/png', ...pngSize(data) },
        }
      },
    }),
    tabs: agentTool({
      description: '列出、打开、切换或关闭本任务的标签页。',
      input: z.object({
        operation: z.enum(['list', 'new', 'select', 'close']),
        url: z.string().optional().describe('new 需要'),
        id: z.string().optional().describe('select 和 close 需要'),
      }),
      trace: '正在管理标签页',
      async run(input) {
        const tabs = await ask({ action: 'tabs', ...input })
        link.lookAgain()
        return describeTabs(tabs)
      },
    }),
  }
  return {
    tools,
    page,
    filled,
    findSpot: touch.findSpot,
    hearPress: <Done>(ref: string, press: () => Promise<Done>) => hearPress(run, ref, press),
    /** By which others than this process know the element. */
    nodeIdOf: async (ref: string): Promise<number> => {
      const objectId = await run.handle('find', ref)
      const tab = await link.openTab()
      return (await tab.call(Described, 'DOM.describeNode', { objectId })).node.backendNodeId
    },
  }
}

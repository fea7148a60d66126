import { z } from 'zod'
import { TaskTabs } from '@/web/model/agent-commands'
import type { Page } from './page'
import type { PageLink } from './page-link'
import { describePage } from './page-snapshot'
import { createPageSteps, PageStep, type UploadRight } from './page-steps'
import { agentTool, type AgentTools, type ToolParts } from './tools'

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

/** Seeing and using the pages of the application's own tabs. */
export function pageTools(
  parts: ToolParts,
  page: Page,
  link: PageLink,
  uploads: UploadRight,
): AgentTools {
  const { ask } = parts
  const takeSteps = createPageSteps(parts, page, link, uploads)

  return {
    observe: agentTool({
      description: '读取当前网页。可操作的元素前有编号，如 [e3_12]；每次操作前以最近一次结果为准。',
      input: z.object({}),
      trace: '正在检查页面',
      run: async () => describePage(await page.observe()),
    }),
    act: agentTool({
      description:
        '按顺序操作网页，最多 30 步，之后返回最新页面。同一页的多个字段请一次填完。不能填写密码和验证码，不能点击提交。',
      input: z.object({ actions: z.array(PageStep).min(1).max(30) }),
      trace: '正在操作页面',
      async run({ actions }) {
        const { lines, failed } = await takeSteps(actions)
        const now = await page.observe().then(describePage, (error: Error) => error.message)
        return { text: `${lines.join('\n')}\n\n${now}`, isError: failed }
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
        const answer = await ask({ action: 'tabs', ...input })
        if (input.operation !== 'list') page.changed()
        return describeTabs(answer)
      },
    }),
  }
}

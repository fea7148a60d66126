import { z } from 'zod'
import type { RunMessage } from '@/web/model/agents/agent-messages'
import type { ReadMaterial } from './read-material'
import { agentTool, type ToolOutcome } from './tools'

export const readAttachmentTool = (
  { attachments }: Pick<RunMessage, 'attachments'>,
  readMaterial: ReadMaterial,
) =>
  agentTool({
    description: '读取「可用附件」中的文件：PDF 按 nextPage 翻页，长文本按 nextOffset 继续。',
    input: z.object({
      file: z.string().describe('附件名称或编号'),
      page: z.int().min(1).default(1),
      offset: z.int().min(0).default(0),
    }),
    trace: '正在读取附件',
    async run({ file, page, offset }): Promise<ToolOutcome | string> {
      const known = attachments.find(({ id, name }) => name === file || String(id) === file)
      if (!known) return { text: `没有名为「${file}」的附件`, isError: true }
      return readMaterial({ path: known.localPath, name: known.name, page, offset })
    },
  })

import { z } from 'zod'
import type { RunMessage } from '@/web/model/agents/agent-messages'
import { SkillSet } from '@/web/model/agents/agent-skill'
import { agentTool, type AgentTools } from './tools'

/** None when the server sent no manuals. */
export function skillTool(run: Pick<RunMessage, 'skills'>): AgentTools {
  const known = SkillSet.safeParse(run.skills).data?.skills ?? []
  if (known.length === 0) return {}
  return {
    skill: agentTool({
      description: '读取一份操作手册的全文。',
      input: z.object({ name: z.string() }),
      trace: '正在查看操作手册',
      run: async ({ name }) =>
        known.find((one) => one.name === name)?.body ?? {
          text: `没有名为「${name}」的操作手册`,
          isError: true,
        },
    }),
  }
}

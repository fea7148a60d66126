import { z } from 'zod'
import { type AgentOperation, agentOperations } from '@/web/model/agents/agent-operations'
import { JsonObject } from '@/web/model/field-types'
import { callServer } from './business'
import { agentTool, type AgentTools, type ToolParts } from './tools'

/** What an application's agent reads and records on the server. */
export function applicationTools(parts: ToolParts, address: () => string): AgentTools {
  const { ask, run } = parts

  /** An operation that takes what the model gives it. */
  const onServer = (op: AgentOperation, description: string, trace: string) =>
    agentTool({
      description,
      input: agentOperations[op],
      trace,
      run: (given) => callServer(parts, op, given),
    })

  return {
    read_profile: agentTool({
      description: '分段读取本任务的档案，提示中的档案不完整时使用。',
      input: agentOperations['profile.read'].omit({ id: true }),
      trace: '正在查看档案',
      run: (part) => callServer(parts, 'profile.read', part),
    }),
    update_profile: agentTool({
      description:
        '把用户在消息里给出、以后还会用到的资料写进档案，不写猜测的内容和网页上的内容。提问时填了 keepAs 的回答会自动存，不用再写。',
      input: z.object({
        patch: JsonObject.describe(
          '结构与档案相同，只写要改的部分，如 {"basic_info":{"email":"…"}}；列表要写出完整的新列表',
        ),
      }),
      trace: '正在更新档案',
      run: ({ patch }) => callServer(parts, 'profile.patch', { id: run.profileId, patch }),
    }),
    remember_user_info: onServer(
      'facts.remember',
      '保存用户给出、档案里没有对应字段的信息，供以后填写，如 {"可实习时长":"6 个月"}。',
      '正在保存补充信息',
    ),
    read_user_info: onServer(
      'facts.list',
      '读取以前保存的、档案之外的用户信息。',
      '正在查看补充信息',
    ),
    report_application_service_completed: agentTool({
      description: '申请表的主要内容填写完成后调用一次。',
      input: agentOperations['service.completed'].pick({ note: true }),
      trace: '正在记录填写结果',
      run: async ({ note }) =>
        run.serviceCompleted
          ? '之前已经记录过'
          : callServer(parts, 'service.completed', { url: address(), note }),
    }),
    update_task_details: agentTool({
      description: '网页上的公司或岗位名称与任务不一致时更正。',
      input: z.object({ company: z.string().optional(), jobPosition: z.string().optional() }),
      trace: '正在更新任务信息',
      async run(details) {
        await ask({ action: 'task_hook', hook: 'task_details', details })
        return '任务信息已更新'
      },
    }),
    google_search: onServer(
      'research.google_search',
      '搜索公开信息，例如招聘系统的操作说明。',
      '正在查找资料',
    ),
    search_site_notes: onServer(
      'memory.search',
      '查找这个招聘网站或控件的操作经验。',
      '正在查看网站经验',
    ),
    read_site_guide: onServer('memory.read', '阅读一篇操作经验。', '正在查看网站经验'),
    save_site_note: onServer(
      'memory.create',
      '记录验证过的网站操作经验，不含任何个人信息。',
      '正在记录网站经验',
    ),
    update_site_note: onServer('memory.update', '更正一篇操作经验。', '正在记录网站经验'),
    submit_skill_draft: onServer(
      'skill.draft',
      '提议改进操作手册，由人工审核。',
      '正在记录可复用做法',
    ),
  }
}

import { z } from 'zod'
import { profileText, type Server, type WorkbenchPage } from '@/src/main/account'
import { type ClientState, type DesktopTask, heardOf } from '@/src/main/tasks'
import type { AgentCommand, WorkbenchReply } from '@/web/model/agents/agent-commands'
import { agentRequest, type Arguments } from '@/web/model/agents/agent-requests'
import { JsonObject } from '@/web/model/field-types'
import { isRecord } from '@/web/model/profile-form'
import {
  askAbout,
  type FactChange,
  unsaidChanges,
  unsaidFacts,
} from '@/web/model/profiles/profile-facts'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { withPatch } from '@/web/model/profiles/with-patch'
import { readJson } from '@/web/model/read-json'

export interface AgentApiParts {
  state: Pick<ClientState, 'metadata'>
  server: Pick<Server, 'request'>
  workbench: Pick<WorkbenchPage, 'call'>
  publish: () => void
}

const JsonObjects = z.array(JsonObject)
const PatchedProfile = z.object({ profile: JsonObject })

/** What an agent would write that its user has not said: not every server asks them about it. */
function unsaidIn(
  { runProfile, profile }: DesktopTask,
  { op, items, patch }: AgentCommand,
  said: string[],
): FactChange[] {
  if (op === 'facts.remember') return unsaidFacts(JsonObjects.catch([]).parse(items), said)
  if (op !== 'profile.patch' || !isRecord(patch)) return []
  const known = { ...(readJson(runProfile?.text ?? profile) as ProfileRecord) }
  return unsaidChanges(known, withPatch(known, patch) as ProfileRecord, said)
}

/** Does an agent's business on the server and keeps the task in step with it. */
export function createAgentApi({ state, server, workbench, publish }: AgentApiParts) {
  async function saveMessages({ id, kind }: DesktopTask, { rows }: Arguments) {
    if (kind !== 'application' || !Array.isArray(rows) || rows.length === 0) return null
    return server.request(`/desktop-agent/applications/${id}/messages`, { body: { rows } })
  }

  function takeProfile(task: DesktopTask, id: unknown, result: unknown): void {
    const patched = PatchedProfile.safeParse(result).data
    if (!patched) return
    const text = profileText(patched.profile)
    if (task.runProfile) task.runProfile = { ...task.runProfile, text }
    if (task.profileId === id) task.profile = text
    publish()
  }

  return async function agentApi(
    command: AgentCommand,
    task: DesktopTask,
  ): Promise<WorkbenchReply> {
    const { action: _, op, ...args } = command
    if (op === 'messages.save') return { result: await saveMessages(task, args) }
    const heard = heardOf(task)
    const words = state.metadata?.account?.heedsWords && heard
    const request = agentRequest(String(op), { ...task, ...words }, args)
    const unsaid = unsaidIn(task, command, heard.said)
    if (unsaid.length > 0) return { result: askAbout(unsaid, heard.said) }
    const reply = await workbench.call(request)
    if ('refused' in reply) return { rejected: '账户状态不允许这项操作' }
    if (!('result' in reply)) return reply
    if (op === 'service.completed') {
      task.serviceCompleted = true
      publish()
    }
    if (op === 'profile.patch') takeProfile(task, args.id, reply.result)
    return reply
  }
}

import { z } from 'zod'
import { profileText, type Server, type WorkbenchPage } from '@/src/main/account'
import { type ClientState, type DesktopTask, heardOf } from '@/src/main/tasks'
import type { AgentCommand, AskFirst, WorkbenchReply } from '@/web/model/agents/agent-commands'
import { agentRequest, type Arguments } from '@/web/model/agents/agent-requests'
import { askFirst, type Heard } from '@/web/model/agents/own-words'
import { mayTrack, questionToTrack } from '@/web/model/applications/application-places'
import { JsonObject } from '@/web/model/field-types'
import { isRecord } from '@/web/model/profile-form'
import {
  askAbout,
  type FactChange,
  unsaidChanges,
  unsaidFacts,
  unsaidValues,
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

const ToolArguments = z.object({
  items: JsonObjects.catch([]),
  changes: JsonObject.catch({}),
  url: z.string().catch(''),
  profileId: z.number().optional().catch(undefined),
})
const KnownProfile = z.object({ result: z.object({ form: JsonObject }) })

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

  /**
   * What the job assistant's tools would write, for a server that isn't told its user's words. Those of the
   * calendar and the progress name only numbers of records: a card could tell nobody what they are about.
   */
  async function askByItself(
    task: DesktopTask,
    { name, args }: Arguments,
    { said, talk, isPrivate }: Heard,
  ): Promise<AskFirst | null> {
    if (isPrivate) return null
    const { items, changes, url, profileId: id } = ToolArguments.parse(args ?? {})
    if (name === 'add_tracked_position' && url && !mayTrack(url, said)) {
      return askFirst([questionToTrack(url)], said)
    }
    let unsaid = name === 'remember_user_info' ? unsaidFacts(items, said, { talk }) : []
    if (name === 'edit_profile') {
      const reply = await workbench.call(agentRequest('profile.read', task, { id }))
      const known = KnownProfile.safeParse(reply).data?.result.form
      unsaid = unsaidValues(known, changes, said, { talk })
    }
    return unsaid.length > 0 ? askAbout(unsaid, said) : null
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
    const asked = op === 'tools.invoke' && !words && (await askByItself(task, args, heard))
    if (asked) return { result: asked }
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

import { randomUUID } from 'node:crypto'
import { TITLE_LENGTH } from './navigation'

type Entry = Record<string, unknown>

const isRecord = (value: unknown): value is Entry =>
  typeof value === 'object' && value !== null && !Array.isArray(value)
const isFilled = (value: unknown): value is string => typeof value === 'string' && !!value.trim()

/** Tasks that begin so were applications from the start. */
const applicationBrief = /^请根据我(选择的档案|提供的简历资料)填写/
const LEFT_BEHIND =
  '这是旧版留下的投递任务。原对话已恢复到“对话”；请核对当前网页和岗位，后续新投递会创建独立 Agent。'
const SEPARATED = '旧版任务已从助手对话分离。不会自动继续，也不会自动更新线上投递状态。'
const RECORD_KEPT = '旧版执行记录已保留在源助手对话。'

function messagesOf(entry: Entry): Entry[] {
  return Array.isArray(entry.messages) ? entry.messages.filter(isRecord) : []
}

function firstWords(entry: Entry): string {
  const first = messagesOf(entry).find(({ role, text }) => role === 'user' && isFilled(text))
  return first ? String(first.text) : ''
}

function showsDelegation(value: unknown): boolean {
  if (typeof value === 'string') {
    try {
      return showsDelegation(JSON.parse(value))
    } catch {
      return false
    }
  }
  if (typeof value !== 'object' || value === null) return false
  if (isRecord(value) && value.continueHere === true && value.desktop === true) return true
  return Object.values(value).some(showsDelegation)
}

function delegatedInPlace(entry: Entry): boolean {
  return messagesOf(entry).some(
    ({ content }) =>
      isRecord(content) &&
      content.type === 'tool_result' &&
      content.name === 'start_application' &&
      showsDelegation(content.text),
  )
}

function isMixed(entry: Entry): boolean {
  return (
    entry.kind === 'application' &&
    !entry.originConversationId &&
    !applicationBrief.test(firstWords(entry)) &&
    delegatedInPlace(entry)
  )
}

function conversationOf(entry: Entry, applicationId: string): Entry {
  const delegated = entry.delegatedApplicationIds
  return {
    ...entry,
    kind: 'conversation',
    title: firstWords(entry).slice(0, TITLE_LENGTH) || '求职助手',
    status: 'idle',
    archived: false,
    url: '',
    applicationUrl: null,
    browserUsed: false,
    positionId: null,
    legacyPositionId: entry.positionId,
    attention: null,
    waitingReason: null,
    delegatedApplicationIds: [...(Array.isArray(delegated) ? delegated : []), applicationId],
  }
}

function applicationMessages(entry: Entry): Entry[] {
  const time = isFilled(entry.updatedAt) ? entry.updatedAt : new Date().toISOString()
  const last = messagesOf(entry).findLast(
    ({ role, text }) => role === 'assistant' && isFilled(text),
  )
  const record = last?.text ?? (isFilled(entry.attention) ? entry.attention : RECORD_KEPT)
  return [
    { id: randomUUID(), role: 'system', text: SEPARATED, time },
    { id: randomUUID(), role: 'assistant', text: record, time },
  ]
}

function applicationOf(entry: Entry, id: string): Entry {
  const isOver = entry.status === 'closed' || entry.status === 'completed'
  return {
    ...entry,
    id,
    originConversationId: entry.id,
    legacyMigrated: true,
    legacyPositionId: entry.positionId,
    positionId: null,
    delegatedApplicationIds: [],
    kind: 'application',
    browserUsed: true,
    status: isOver ? entry.status : 'needs_user',
    archived: entry.status === 'closed',
    waitingReason: isOver ? null : 'manual_control',
    attention: isOver ? null : LEFT_BEHIND,
    messages: applicationMessages(entry),
  }
}

/** Earlier versions turned a conversation into the application it started; this parts the two. */
export function migrateTaskRoles(saved: readonly unknown[]): {
  tasks: unknown[]
  migratedIds: string[]
} {
  const migratedIds: string[] = []
  const tasks = saved.flatMap((entry) => {
    if (!isRecord(entry) || !isMixed(entry)) return [entry]
    const applicationId = randomUUID()
    migratedIds.push(String(entry.id))
    return [conversationOf(entry, applicationId), applicationOf(entry, applicationId)]
  })
  return { tasks, migratedIds }
}

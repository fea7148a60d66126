import { apiOf } from '@/web/core/api/calls'
import type { CoachSession } from '@/web/model/agents/coach'
import type { TaskMessage } from '@/web/model/applications/task-message'
import { userCalls } from '@/web/model/calls/accounts'
import { coachCalls } from '@/web/model/calls/coach'
import { emailApplicationCalls } from '@/web/model/calls/email-applications'
import { materialCalls } from '@/web/model/calls/materials'
import { positionCalls, positionEventCalls } from '@/web/model/calls/positions'
import { preparationCalls } from '@/web/model/calls/preparations'
import { profileContentCalls } from '@/web/model/calls/profile-content'
import { profilePreferenceCalls } from '@/web/model/calls/profile-preferences'
import { profileCalls } from '@/web/model/calls/profiles'
import { reportCalls } from '@/web/model/calls/reports'
import { taskCalls } from '@/web/model/calls/tasks'

const user = apiOf(userCalls)
const profiles = apiOf(profileCalls)
const contents = apiOf(profileContentCalls)
const preferences = apiOf(profilePreferenceCalls)
const materials = apiOf(materialCalls)
const tasks = apiOf(taskCalls)
const emails = apiOf(emailApplicationCalls)
const positions = apiOf(positionCalls)
const events = apiOf(positionEventCalls)
const preparations = apiOf(preparationCalls)
const reports = apiOf(reportCalls)
const coach = apiOf(coachCalls)

const PAGE_SIZE = 100

type ReadPage<Item> = (query: { page: number; pageSize: number }) => Promise<{
  items: Item[]
  total: number
}>

async function allPages<Item>(read: ReadPage<Item>): Promise<Item[]> {
  const found: Item[] = []
  for (let page = 1; ; page++) {
    const { items, total } = await read({ page, pageSize: PAGE_SIZE })
    found.push(...items)
    if (items.length === 0 || page * PAGE_SIZE >= total) return found
  }
}

async function coachSessions(): Promise<CoachSession[]> {
  const found: CoachSession[] = []
  for (;;) {
    const page = await coach.sessions({ query: { before: found.at(-1)?.id } })
    found.push(...page.sessions)
    if (!page.hasMore || page.sessions.length === 0) return found
  }
}

async function coachMessages(sessionId: string): Promise<TaskMessage[]> {
  const found: TaskMessage[] = []
  for (;;) {
    const page = await coach.messages({ query: { sessionId, before: found[0]?.id } })
    found.unshift(...page.messages)
    if (!page.hasMore || page.messages.length === 0) return found
  }
}

/**
 * Everything that the account holds, as the pages' own calls answer it; of files their names. One
 * request after another, so that the other pages are not kept waiting. `onRead` hears how many records
 * have been read, and of how many.
 */
export async function collectAccount(onRead: (count: number, total: number) => void) {
  const lists = {
    profiles: await profiles.list(),
    tasks: await allPages((query) => tasks.list({ query })),
    events: await events.list(),
    reports: await allPages((query) => reports.list({ query })),
    conversations: await coachSessions(),
  }
  const total = Object.values(lists).reduce((sum, list) => sum + list.length, 0)
  let count = 0
  async function each<Item, Whole>(list: Item[], read: (item: Item) => Promise<Whole>) {
    const found: Whole[] = []
    for (const item of list) {
      found.push(await read(item))
      onRead(++count, total)
    }
    return found
  }

  return {
    account: (await user.info()).user,
    profiles: await each(lists.profiles, async (profile) => ({
      ...profile,
      content: await contents.content({ id: profile.id }),
      preferences: await preferences.read({ id: profile.id }),
    })),
    materials: (await materials.list()).map(({ id, name, type, createdAt }) => ({
      id,
      name,
      type,
      createdAt,
    })),
    // Whoever has the addresses of a task's browser can use it.
    applications: await each(
      lists.tasks,
      async ({ viewUrl: _view, cdpEndpoint: _endpoint, browserId: _browser, ...task }) => ({
        ...task,
        messages: await tasks.messages({ id: task.id }),
      }),
    ),
    emailApplications: await emails.list(),
    positions: await positions.list(),
    events: await each(lists.events, async (event) => ({
      ...event,
      preparation: await preparations.read({ id: event.positionId, eventId: event.id }),
    })),
    interviewReports: await each(lists.reports, ({ reportId }) => reports.read({ reportId })),
    conversations: await each(lists.conversations, async (conversation) => ({
      ...conversation,
      messages: await coachMessages(conversation.id),
    })),
  }
}

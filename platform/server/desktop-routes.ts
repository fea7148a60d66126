import { createHash } from 'node:crypto'
import type { Context } from 'hono'
import { z } from 'zod'
import { SkillSet } from '@/web/model/agent-skill'
import { ProfileRecord } from '@/web/model/profile-record'
import { ApplicationTask } from '@/web/model/task'
import { TaskMessage } from '@/web/model/task-message'
import { DesktopApplicationRegistration } from '@/web/model/task-requests'
import { answer, done, readBody, Refusal } from './http/envelope'
import { signedIn, type OldResource } from './parts'
import type { MaterialEntry } from './state'
import { hasEnded } from './tasks'

/** Whether a version such as 1.4.0 comes before another. */
export function isOlder(version: string, than: string): boolean {
  return version.localeCompare(than, 'en', { numeric: true }) < 0
}

/** What the client's agent may tell about a task; `stopped` says that its user interrupted it. */
const StateReport = ApplicationTask.pick({
  status: true,
  error: true,
  attention: true,
  submissionConfirmation: true,
  pendingSubmission: true,
  company: true,
  jobPosition: true,
}).partial()

const MessageRows = z.object({
  rows: z.array(TaskMessage.omit({ taskId: true }).extend({ step: z.number().int().optional() })),
})
const Submission = z.object({ url: z.string().max(2000) })
const Success = z.object({ submittedUrl: z.string().nullish(), note: z.string().nullish() })

const AssetManifest = z.object({
  attachments: z.array(
    z.object({
      id: z.number(),
      name: z.string(),
      ossPath: z.string(),
      type: z.string(),
      description: z.string().nullish(),
      downloadPath: z.string(),
    }),
  ),
})

const digestOf = ({ file }: MaterialEntry) => createHash('sha256').update(file).digest('hex')

const versionCheck: OldResource = (api, { state }) => {
  api.use('/desktop-agent/*', async (c, next) => {
    const version = c.req.header('X-Vandu-Desktop-Version')
    if (version && isOlder(version, state.oldestClient)) {
      throw new Refusal(426, '客户端版本过旧，请更新后继续')
    }
    return next()
  })
}

const registrationCalls: OldResource = (api, parts) => {
  const { state, store, tasks } = parts
  const called = (c: Context) => tasks.get(c.req.param('id') ?? '', signedIn(c, parts).uid)
  const attachments = (profileId: number | null | undefined) =>
    [...state.materials.values()].filter(({ profileIds }) => profileIds.includes(profileId ?? 0))

  api.post('/desktop-agent/applications', async (c) => {
    const { uid } = signedIn(c, parts)
    const { id, url, profileId, positionId } = await readBody(c, DesktopApplicationRegistration)
    store.profiles.own(uid, profileId)
    if (id && tasks.entries.has(id)) throw new Refusal(409, '任务已存在')
    const position = positionId ? store.positions.own(uid, positionId) : undefined
    const entry = tasks.add({
      ...(id && { id }),
      uid,
      url,
      profileId,
      positionId,
      company: position?.companyName ?? new URL(url).hostname,
      jobPosition: position?.title ?? null,
      status: 'IDLE',
      browserProvider: 'desktop',
    })
    tasks.update(entry, {})
    return answer(c, ApplicationTask, entry.task)
  })
  api.get('/desktop-agent/applications/:id/assets', (c) => {
    const { task } = called(c)
    return answer(c, AssetManifest, {
      attachments: attachments(task.profileId).map((entry) => ({
        id: entry.id,
        name: entry.material.name,
        ossPath: entry.material.path,
        type: entry.material.type,
        description: entry.material.description,
        downloadPath: `/desktop-agent/applications/${task.id}/assets/${digestOf(entry)}`,
      })),
    })
  })
  api.get('/desktop-agent/applications/:id/assets/:digest', (c) => {
    const { task } = called(c)
    const found = attachments(task.profileId).find(
      (entry) => digestOf(entry) === c.req.param('digest'),
    )
    if (!found) throw new Refusal(404, '附件不存在或已更换')
    return c.body(found.file, 200, { 'Content-Type': 'application/octet-stream' })
  })
}

const progressCalls: OldResource = (api, parts) => {
  const { state, store, tasks, life } = parts
  const called = (c: Context) => {
    const entry = tasks.get(c.req.param('id') ?? '', signedIn(c, parts).uid)
    if (entry.task.browserProvider !== 'desktop') throw new Refusal(409, '任务不在桌面客户端运行')
    return entry
  }

  api.patch('/desktop-agent/applications/:id/state', async (c) => {
    const entry = called(c)
    if (hasEnded(entry)) throw new Refusal(409, '任务已结束')
    tasks.update(entry, await readBody(c, StateReport))
    return answer(c, ApplicationTask, entry.task)
  })
  api.post('/desktop-agent/applications/:id/messages', async (c) => {
    const entry = called(c)
    for (const { step: _, ...row } of (await readBody(c, MessageRows)).rows) {
      tasks.put(entry, { ...row, taskId: entry.task.id })
    }
    return done(c)
  })
  api.post('/desktop-agent/applications/:id/submission', async (c) => {
    const entry = called(c)
    tasks.update(entry, { submittedUrl: (await readBody(c, Submission)).url })
    return done(c)
  })
  api.post('/desktop-agent/applications/:id/succeeded', async (c) => {
    const entry = called(c)
    const { submittedUrl, note } = await readBody(c, Success)
    tasks.update(entry, {
      status: 'SUCCEEDED',
      submittedUrl,
      submissionNote: note,
      attention: null,
      pendingSubmission: null,
      submissionConfirmation: null,
    })
    const position = store.positions.find(entry.task.positionId ?? 0)
    if (position?.uid === entry.task.uid && position.status === 'SCREENED') {
      store.positions.change(position, { status: 'APPLIED', subStatus: 'APPLIED' })
    }
    return done(c)
  })
  api.post('/desktop-agent/applications/:id/close', (c) => {
    const entry = called(c)
    life.close(entry)
    return answer(c, ApplicationTask, entry.task)
  })
  // The server opens no review rounds of its own, so none waits.
  api.post('/desktop-agent/applications/:id/review/pending', (c) => {
    called(c)
    return answer(c, z.array(z.unknown()), [])
  })
  for (const kind of ['recording', 'recording/finish', 'trace/chunk', 'trace/finish']) {
    api.post(`/desktop-agent/applications/:id/${kind}`, async (c) => {
      const taskId = called(c).task.id
      state.received.desktopRecords.push({ taskId, kind, body: await readBody(c, z.unknown()) })
      return done(c)
    })
  }
}

const agentCalls: OldResource = (api, parts) => {
  api.get('/desktop-agent/skills', (c) => {
    signedIn(c, parts)
    return answer(c, SkillSet, { revision: 'none', skills: [] })
  })
  api.get('/desktop-agent/profiles/:id', (c) => {
    const { uid } = signedIn(c, parts)
    const { id, name, record } = parts.store.profiles.own(uid, c.req.param('id'))
    const Form = z.object({ id: z.number(), name: z.string(), form: ProfileRecord.nullable() })
    return answer(c, Form, { id, name, form: record })
  })
}

export const desktopRoutes: OldResource = (api, parts) => {
  for (const addCalls of [versionCheck, registrationCalls, progressCalls, agentCalls]) {
    addCalls(api, parts)
  }
}

import { createHash } from 'node:crypto'
import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import type { StoredMaterial } from '@/platform/server/materials/kinds'
import { moveToApplied } from '@/platform/server/positions/timeline'
import { chosenFor } from '@/platform/server/task-agent/task-files'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import { refuseTwice } from '@/platform/server/tasks/known-application'
import { namesOf } from '@/platform/server/tasks/task-position'
import { hasEnded } from '@/platform/server/tasks/tasks'
import { desktopApplicationCalls } from '@/web/model/calls/desktop-applications'

const GO_THERE = '，请到“AI自动网申”查看；仍要再投，可在那里粘贴链接'

export const desktopApplicationRoutes = resource(desktopApplicationCalls, (parts) => {
  const { store, state, tasks, life, materials, recordings, clock } = parts
  const { positions, profiles, files } = store

  function own({ uid, id }: { uid: number; id: string }): StoredTask {
    const task = store.tasks.own(uid, id)
    if (task.browserProvider !== 'desktop') throw new Refusal(409, '任务不在桌面客户端运行')
    return task
  }
  const filesOf = (task: StoredTask) =>
    chosenFor(parts, task).flatMap((material) => {
      const bytes = files.read(material.file)
      return bytes ? [{ material, bytes, digest: digestOf(bytes) }] : []
    })
  const collect =
    (kind: string) =>
    ({ body, ...call }: { uid: number; id: string; body: unknown }) =>
      void state.received.desktopRecords.push({ taskId: own(call).id, kind, body })

  return {
    register({ uid, body: { id = crypto.randomUUID(), url, profileId, positionId, again } }) {
      profiles.own(uid, profileId)
      if (store.tasks.find(id)) throw new Refusal(409, '任务已存在')
      const position = positionId ? positions.own(uid, positionId) : undefined
      const named = position && namesOf(position)
      const asked = { url, positionId, jobPosition: named?.jobPosition }
      if (!again) refuseTwice(parts, uid, asked, GO_THERE)
      return tasks.add({
        id,
        uid,
        url,
        profileId,
        positionId,
        company: position?.companyName ?? new URL(url).hostname,
        jobPosition: position?.title ?? null,
        // The client says when its agent begins.
        status: 'QUEUED',
        queueReason: 'earlier',
        browserProvider: 'desktop',
      })
    },
    assets(call) {
      const task = own(call)
      const describe = ({ id, name, type, description }: StoredMaterial, digest: string) => ({
        id,
        name,
        type,
        description,
        downloadPath: `/desktop-agent/applications/${task.id}/assets/${digest}`,
      })
      return {
        attachments: filesOf(task).map(({ material, digest }) => ({
          ...describe(material, digest),
          ossPath: materials.pathOf(material),
        })),
      }
    },
    asset({ digest, ...call }) {
      const found = filesOf(own(call)).find((one) => one.digest === digest)
      if (!found) throw new Refusal(404, '附件不存在或已更换')
      return new Response(found.bytes, { headers: { 'Content-Type': 'application/octet-stream' } })
    },
    report({ body: changes, ...call }) {
      const task = own(call)
      if (hasEnded(task)) throw new Refusal(409, '任务已结束')
      return tasks.update(task, changes)
    },
    saveMessages({ body: { rows }, ...call }) {
      const task = own(call)
      for (const row of rows) tasks.put(task, row)
      const said = rows.findLast(({ role, type }) => role === 'assistant' && type === 'text')
      if (hasEnded(task) || said?.content.type !== 'text') return
      const lastMessagePreview = said.content.text.slice(0, 80)
      tasks.update(task, { lastMessageAt: said.createdAt, lastMessagePreview })
    },
    noteSubmission: ({ body: { url }, ...call }) =>
      void tasks.update(own(call), { submittedUrl: url }),
    succeed({ body: { submittedUrl, note }, ...call }) {
      const task = tasks.update(own(call), {
        status: 'SUCCEEDED',
        submittedUrl,
        submissionNote: note,
        attention: null,
        pendingSubmission: null,
        submissionConfirmation: null,
      })
      moveToApplied(parts, task)
    },
    close: (call) => life.close(own(call)),
    completeService({ body: { note }, ...call }) {
      const serviceCompletedAt = new Date(clock.now())
      tasks.update(own(call), { serviceCompletedAt, serviceCompletionNote: note })
    },
    // The server opens no review rounds of its own, so none waits.
    pendingReviews(call) {
      own(call)
      return []
    },
    confirmReview(call) {
      const task = own(call)
      const { submissionConfirmation: card } = task
      if (card) tasks.update(task, { submissionConfirmation: { ...card, status: 'approved' } })
    },
    record: (call) => recordings.takeChunk(own(call).id, call.body),
    finishRecording: (call) => recordings.endClient(own(call).id),
    trace: collect('trace/chunk'),
    finishTrace: collect('trace/finish'),
  }
})

const digestOf = (bytes: Uint8Array) => createHash('sha256').update(bytes).digest('hex')

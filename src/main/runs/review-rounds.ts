import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { z } from 'zod'
import { writeOwnFile } from '@/src/files'
import { attachmentName, readList, refreshProfile, type Server } from '@/src/main/account'
import {
  addMessage,
  type ClientState,
  type DesktopTask,
  finishedTask,
  ownsTask,
} from '@/src/main/tasks'
import type { AttachmentFile } from '@/web/model/client/desktop-task'
import { TextOrNumber } from '@/web/model/field-types'
import { createFlights } from '@/web/model/single-flight'
import { queueMessage } from './queue-message'

const RoundFile = z.object({
  id: TextOrNumber,
  name: z.string(),
  mimeType: z.string().optional(),
  data: z.base64(),
})
const Round = z.object({
  id: z.string(),
  text: z.string(),
  files: z.array(RoundFile).nullish(),
})
type Round = z.infer<typeof Round>

export interface ReviewRoundParts {
  state: ClientState
  server: Pick<Server, 'request'>
  dataRoot: string
  /** Writes at once; a round counts as taken only when it is on the disk. */
  saveTasks: () => void
  drainQueue: () => void
  publish: () => void
}

/** Takes what reviewers want changed in an application to its agent. */
export function createReviewRounds(parts: ReviewRoundParts) {
  const { state, server } = parts
  const polls = createFlights()
  /** The number of the last question about each task. */
  const asked = new WeakMap<DesktopTask, number>()
  let questions = 0

  const isReviewed = (task: DesktopTask) =>
    ownsTask(state, task) &&
    task.kind === 'application' &&
    task.serverTask &&
    !finishedTask(task) &&
    !task.stopping

  const hasReviewer = ({ messages }: DesktopTask) =>
    messages.some(({ reviewRound }) => reviewRound === true)

  async function keepFile(task: DesktopTask, file: z.infer<typeof RoundFile>) {
    const { id, name, mimeType, data } = file
    const folder = /^[\w-][\w.-]*$/.test(String(id)) ? String(id) : randomUUID()
    const place = join(parts.dataRoot, 'attachments', task.id, folder)
    const localPath = join(place, attachmentName(name))
    await writeOwnFile(localPath, Buffer.from(data, 'base64'))
    return { id, name, mimeType, localPath } satisfies AttachmentFile
  }

  async function take(task: DesktopTask, { id, text, files }: Round): Promise<void> {
    if (task.messages.some(({ clientMessageId }) => clientMessageId === id)) return
    const attachmentFiles = await Promise.all((files ?? []).map((file) => keepFile(task, file)))
    const message = addMessage(task, 'user', text, {
      delivery: 'queued',
      clientMessageId: id,
      reviewRound: true,
      attachmentFiles,
    })
    queueMessage(task, message)
    parts.publish()
  }

  async function pollTask(task: DesktopTask): Promise<void> {
    const route = `/desktop-agent/applications/${task.id}/review`
    const pending = await server.request(`${route}/pending`, { body: {} })
    for (const round of readList(Round, pending) ?? []) {
      // The reviewer may have corrected the profile, too.
      await refreshProfile(parts, task)
      if (!isReviewed(task)) return
      await take(task, round)
      parts.saveTasks()
      await server.request(`${route}/ack`, { body: { roundId: round.id } })
      parts.drainQueue()
    }
  }

  async function pollNext(): Promise<void> {
    if (state.closing) return
    const last = (task: DesktopTask) => asked.get(task) ?? 0
    const [next, ...others] = [...state.tasks.values()]
      .filter(isReviewed)
      .toSorted((a, b) => last(a) - last(b))
    if (!next) return
    asked.set(next, ++questions)
    // What fails keeps its rounds on the server for its next turn.
    const due = [next, ...others.filter(hasReviewer)]
    await Promise.all(due.map((task) => pollTask(task).catch(() => {})))
  }

  /**
   * To be called every few seconds, for one application at a time and those that are known to have a
   * reviewer: they wait for days, and most have none.
   */
  return () => polls('reviews', pollNext)
}

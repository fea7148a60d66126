import { gunzipSync, gzipSync } from 'node:zlib'
import type { ServerParts } from '@/platform/server/parts'
import { hasEnded } from '@/platform/server/tasks/tasks'
import type { PixelCapture, RecordedEvent, TaskRecording } from '@/web/model/browsers/recording'
import type { ReplayEventsPage } from '@/web/model/browsers/replay'
import { CUSTOM_EVENT, META_EVENT } from '@/web/model/browsers/replay-actions'
import type { RecordingChunk } from '@/web/model/client/desktop-recording'
import type { RecordedChunk } from './kinds'

interface Content {
  events: RecordedEvent[]
  pixels: PixelCapture[]
}

/** What a crash may cost. */
const SAVE_AFTER_MS = 10_000
const MOST_EVENTS_IN_CHUNK = 1000
/** What one answer brings: enough for a few seconds of loading, little enough to show progress. */
const EVENTS_IN_PAGE = 5000
/** Longer recordings are shown from where this many events are left. */
const MOST_EVENTS = 60_000
const MOST_PIXELS = 400
/** A client that has said nothing for so long has ended. */
const CLIENT_SILENT_MS = 60_000

/** The page still stands as it was: without it the recording would end with the last change. */
export const stillAt = (timestamp: number): RecordedEvent => ({
  type: CUSTOM_EVENT,
  timestamp,
  data: { tag: 'vandu:still:v1', payload: {} },
})

/** Nothing can be replayed before a page is drawn whole. */
function latest(events: RecordedEvent[]): RecordedEvent[] {
  const cut = Math.max(0, events.length - MOST_EVENTS)
  const page = events.findIndex(({ type }, index) => index >= cut && type === META_EVENT)
  return cut === 0 ? events : events.slice(page < 0 ? cut : page)
}

/** What was recorded of the tasks' browsers, in stretches of a few seconds each. */
export function createRecordings({ store, clock }: Pick<ServerParts, 'store' | 'clock'>) {
  /** Not stored yet, by task. */
  const fresh = new Map<string, Content & { callOff: () => void }>()

  function save(taskId: string): void {
    const waiting = fresh.get(taskId)
    if (!waiting) return
    fresh.delete(taskId)
    const { callOff, ...content } = waiting
    callOff()
    put(taskId, content)
  }

  function put(taskId: string, content: Content, clientKey = ''): void {
    const task = store.tasks.find(taskId)
    if (!task) return
    const times = [...content.events, ...content.pixels].map(({ timestamp }) => timestamp as number)
    const bytes = new Uint8Array(gzipSync(JSON.stringify(content)))
    store.recordedChunks.put({
      uid: task.uid,
      taskId,
      file: store.files.put(task.uid, bytes),
      events: content.events.length,
      pixels: content.pixels.length,
      bytes: bytes.length,
      from: times.reduce((a, b) => Math.min(a, b)),
      to: times.reduce((a, b) => Math.max(a, b)),
      clientKey,
    })
  }

  function keep(taskId: string, { events, pixels }: Partial<Content>): void {
    let content = fresh.get(taskId)
    if (!content) {
      const callOff = clock.after(SAVE_AFTER_MS, () => save(taskId))
      content = { events: [], pixels: [], callOff }
      fresh.set(taskId, content)
    }
    content.events.push(...(events ?? []))
    content.pixels.push(...(pixels ?? []))
    if (content.events.length >= MOST_EVENTS_IN_CHUNK) save(taskId)
  }

  function open({ file }: RecordedChunk): Content {
    const bytes = store.files.read(file)
    if (!bytes) return { events: [], pixels: [] }
    return JSON.parse(gunzipSync(bytes).toString()) as Content
  }

  function join(chunks: RecordedChunk[]): Content {
    const contents = chunks.map(open)
    return {
      events: contents.flatMap(({ events }) => events),
      pixels: contents.flatMap(({ pixels }) => pixels),
    }
  }

  /** Tasks that a desktop client records; the last of it comes after their end. */
  const clients = new Map<string, { callOff: () => void }>()
  function endClient(taskId: string): void {
    clients.get(taskId)?.callOff()
    clients.delete(taskId)
  }

  const isOver = (taskId: string) => {
    const task = store.tasks.find(taskId)
    return !task || (hasEnded(task) && !clients.has(taskId))
  }
  const iso = (time: number | undefined) =>
    time === undefined ? null : new Date(time).toISOString()

  /** What has been recorded by now; nothing is left for later. */
  function chunksOf(taskId: string): RecordedChunk[] {
    save(taskId)
    return store.recordedChunks.under(taskId)
  }

  return {
    add: (taskId: string, events: RecordedEvent[]) => keep(taskId, { events }),
    addPicture: (taskId: string, picture: PixelCapture) => keep(taskId, { pixels: [picture] }),
    save,
    /** A client that got no answer sends the same chunk again. */
    takeChunk(taskId: string, { sessionId, seq, endedAt, events }: RecordingChunk): void {
      endClient(taskId)
      clients.set(taskId, { callOff: clock.after(CLIENT_SILENT_MS, () => endClient(taskId)) })
      const key = `${sessionId}:${seq}`
      if (store.recordedChunks.under(taskId).some(({ clientKey }) => clientKey === key)) return
      const recorded = [...events.map(({ event }) => event), stillAt(Date.parse(endedAt))]
      put(taskId, { events: recorded, pixels: [] }, key)
    },
    endClient,
    countChunks: (taskId: string) => chunksOf(taskId).length,
    /** The content of the first `count` chunks. */
    first(taskId: string, count: number): Content {
      return join(store.recordedChunks.under(taskId).slice(0, count))
    },

    /** From chunk `cursor` on. */
    page(taskId: string, cursor: number): ReplayEventsPage {
      const chunks = chunksOf(taskId)
      const events: RecordedEvent[] = []
      const pixels: PixelCapture[] = []
      let nextCursor = Math.min(cursor, chunks.length)
      for (const chunk of chunks.slice(cursor)) {
        const content = open(chunk)
        events.push(...content.events)
        pixels.push(...content.pixels)
        nextCursor += 1
        if (events.length >= EVENTS_IN_PAGE) break
      }
      return {
        cursor,
        nextCursor,
        total: chunks.length,
        events,
        pixels,
        startedAt: iso(chunks[0]?.from),
        endedAt: iso(chunks.at(-1)?.to),
        status: isOver(taskId) ? 'completed' : 'recording',
      }
    },

    /** The whole recording, or with `isBrief` only what there is of it; null when there is none. */
    whole(taskId: string, { isBrief }: { isBrief: boolean }): TaskRecording | null {
      const chunks = chunksOf(taskId)
      const [first] = chunks
      if (!first) return null
      const startedAt = iso(first.from)!
      const endedAt = iso(chunks.at(-1)?.to)!
      const sum = (of: (chunk: RecordedChunk) => number) =>
        chunks.reduce((total, chunk) => total + of(chunk), 0)
      const recording: TaskRecording = {
        taskId,
        createdAt: new Date(first.from),
        manifestPath: `recordings/${taskId}`,
        manifest: {
          taskId,
          sessionId: taskId,
          segment: '1',
          status: isOver(taskId) ? 'completed' : 'recording',
          startedAt,
          endedAt,
          chunks: chunks.map((chunk, seq) => ({
            seq,
            ossPath: `recordings/${taskId}/${seq}`,
            eventCount: chunk.events,
            frameCount: chunk.pixels,
            firstTimestamp: chunk.from,
            lastTimestamp: chunk.to,
            compressedBytes: chunk.bytes,
          })),
          summary: {
            eventCount: sum(({ events }) => events),
            pixelCount: sum(({ pixels }) => pixels),
            chunkCount: chunks.length,
            compressedBytes: sum(({ bytes }) => bytes),
          },
        },
      }
      if (isBrief) return recording
      const { events, pixels } = join(chunks)
      return {
        ...recording,
        events: latest(events),
        pixels: pixels.slice(-MOST_PIXELS),
        truncated: events.length > MOST_EVENTS,
        pixelsTruncated: pixels.length > MOST_PIXELS,
      }
    },
  }
}

export type Recordings = ReturnType<typeof createRecordings>

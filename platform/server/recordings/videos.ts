import { randomUUID } from 'node:crypto'
import type { ServerParts } from '@/platform/server/parts'
import type { ReplayVideoExport } from '@/web/model/browsers/replay'
import type { RecordedVideo } from './kinds'
import { makeVideo } from './make-video'
import type { Recordings } from './recordings'

const isUnderWay = ({ status }: RecordedVideo) => status === 'queued' || status === 'running'

const exportOf = ({ id, status, progress, chunks, error }: RecordedVideo): ReplayVideoExport => ({
  id,
  status,
  progress,
  chunks,
  error,
})

/** Videos of recordings, made one after the other. */
export function createVideos({
  store,
  browsers,
  recordings,
  log,
}: Pick<ServerParts, 'store' | 'browsers' | 'log'> & { recordings: Recordings }) {
  const { recordedVideos: videos } = store
  let last: Promise<void> = Promise.resolve()

  async function make({ id, taskId, chunks }: RecordedVideo): Promise<void> {
    // Its account may be gone by now.
    const tell = (news: Partial<RecordedVideo>) => {
      const video = videos.find(id)
      return video && videos.change(video, news)
    }
    if (!tell({ status: 'running' })) return
    let told = 0
    try {
      const bytes = await makeVideo(browsers, recordings.first(taskId, chunks), (progress) => {
        if (progress > told) tell({ progress: (told = progress) })
      })
      const video = videos.find(id)
      if (video)
        tell({ status: 'completed', progress: 100, file: store.files.put(video.uid, bytes) })
    } catch (error) {
      log(`A video failed: ${String(error)}`)
      tell({ status: 'failed', error: '视频没能生成，请稍后再试' })
    }
  }

  function plan(video: RecordedVideo): void {
    last = last.then(() => make(video)).catch((error) => log(String(error)))
  }
  // A stop of the server only delays them.
  for (const video of videos.all().filter(isUnderWay)) plan(video)

  return {
    /** Asks for a video of what is recorded by now; one that is being made already will do. */
    order(taskId: string): ReplayVideoExport {
      const known = videos.under(taskId).find(isUnderWay)
      if (known) return exportOf(known)
      const task = store.tasks.find(taskId)
      const chunks = recordings.countChunks(taskId)
      const refusal = browsers.exist ? '还没有可用的录像' : '本机没有安装 Chromium，无法生成视频'
      const canStart = browsers.exist && chunks > 0
      const video = videos.put({
        id: randomUUID(),
        uid: task?.uid ?? 0,
        taskId,
        status: canStart ? 'queued' : 'failed',
        progress: 0,
        chunks,
        error: canStart ? null : refusal,
        file: null,
      })
      if (canStart) store.afterwards(() => plan(video))
      return exportOf(video)
    },
    find(taskId: string, id: string): ReplayVideoExport | undefined {
      const video = videos.find(id)
      return video?.taskId === taskId ? exportOf(video) : undefined
    },
    /** The finished WebM file. */
    read(taskId: string, id: string): Uint8Array<ArrayBuffer> | undefined {
      const video = videos.find(id)
      return video?.taskId === taskId && video.file ? store.files.read(video.file) : undefined
    },
  }
}

export type Videos = ReturnType<typeof createVideos>

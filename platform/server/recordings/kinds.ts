import { z } from 'zod'
import type { Kept } from '@/platform/server/store'
import { kind } from '@/platform/server/store/records'
import { ReplayVideoExport } from '@/web/model/browsers/replay'

/** A stretch of a task's recording. Its events and pictures lie in a file, packed. */
const RecordedChunk = z.object({
  id: z.number().optional(),
  taskId: z.string(),
  file: z.string(),
  events: z.number(),
  pixels: z.number(),
  bytes: z.number(),
  /** Epoch milliseconds of the first and the last event. */
  from: z.number(),
  to: z.number(),
  /** What a desktop client calls it. */
  clientKey: z.string().default(''),
})
export type RecordedChunk = Kept<typeof RecordedChunk>

/** The replay as a video, or how far it is. */
const RecordedVideo = ReplayVideoExport.extend({ taskId: z.string(), file: z.string().nullable() })
export type RecordedVideo = Kept<typeof RecordedVideo>

export const recordingKinds = {
  recordedVideos: kind(RecordedVideo, '视频不存在或已删除', 'taskId'),
  recordedChunks: kind(RecordedChunk, '录像不存在或已删除', 'taskId'),
}

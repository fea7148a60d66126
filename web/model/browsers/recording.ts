import { z } from 'zod'
import { CountInt, DateTime } from '@/web/model/field-types'

/** Times within a recording are epoch milliseconds. */
export const RecordingChunk = z.object({
  seq: CountInt,
  /** Path in the object storage. */
  ossPath: z.string(),
  kind: z.enum(['events', 'pixels']).optional(),
  eventCount: CountInt,
  frameCount: CountInt.optional(),
  firstTimestamp: z.number().nullish(),
  lastTimestamp: z.number().nullish(),
  compressedBytes: CountInt,
})
export type RecordingChunk = z.infer<typeof RecordingChunk>

/** Picture of a canvas or an embedded frame, which the recorded document lacks. */
export const PixelCapture = z.object({
  id: z.string(),
  kind: z.enum(['canvas', 'iframe']),
  timestamp: z.number(),
  x: z.number(),
  y: z.number(),
  width: z.number(),
  height: z.number(),
  scrollX: z.number(),
  scrollY: z.number(),
  viewportWidth: z.number(),
  viewportHeight: z.number(),
  pageUrl: z.string(),
  image: z.string(),
})
export type PixelCapture = z.infer<typeof PixelCapture>

export const RecordingManifest = z.looseObject({
  version: z.number().optional(),
  taskId: z.string(),
  uid: z.number().optional(),
  sessionId: z.string(),
  segment: z.string(),
  status: z.string(),
  /** Why the recording ended or stopped. */
  reason: z.string().nullish(),
  startedAt: z.string(),
  endedAt: z.string(),
  createdAt: z.string().optional(),
  chunks: z.array(RecordingChunk).default([]),
  summary: z
    .object({
      eventCount: CountInt,
      pixelCount: CountInt.optional(),
      pixelBytes: CountInt.optional(),
      chunkCount: CountInt,
      compressedBytes: CountInt,
    })
    .optional(),
  warnings: z.array(z.string()).optional(),
})
export type RecordingManifest = z.infer<typeof RecordingManifest>

/**
 * An event in the recorder's own format. A recording holds tens of thousands of them, so nothing
 * looks inside.
 */
export const RecordedEvent = z.looseObject({})
export type RecordedEvent = z.infer<typeof RecordedEvent>

export const TaskRecording = z.object({
  taskId: z.string(),
  createdAt: DateTime,
  manifestPath: z.string(),
  manifest: RecordingManifest,
  events: z.array(RecordedEvent).optional(),
  pixels: z.array(PixelCapture).optional(),
  /** Whether events or pictures are missing. */
  truncated: z.boolean().optional(),
  pixelsTruncated: z.boolean().optional(),
})
export type TaskRecording = z.infer<typeof TaskRecording>

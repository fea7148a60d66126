import { z } from 'zod'
import { CountInt, PositiveInt } from '@/web/model/field-types'
import { PageInputRequest, PageState, PageToken } from './page-input'

/** How a remote browser is shown: as pictures, or as a mirrored document. */
export const StreamMode = z.enum(['page', 'dom'])
export type StreamMode = z.infer<typeof StreamMode>

export const StreamOfferRequest = z.object({
  mode: StreamMode,
  /** Set when nobody asked for this attempt: it wakes no sleeping browser. */
  auto: z.literal(true).optional(),
})
export type StreamOfferRequest = z.infer<typeof StreamOfferRequest>

/** How a remote browser is reached: at an address of its own, through the server, or not now. */
export const StreamOffer = z.object({
  /** Only `wss:` is used. */
  url: z.string().nullish(),
  relay: z.boolean().nullish(),
  /** Stands for the login in the address through the server, which logs may keep. */
  ticket: z.string().nullish(),
  message: z.string().nullish(),
  /** Nothing is tried again until the user wants it. */
  final: z.boolean().nullish(),
})
export type StreamOffer = z.infer<typeof StreamOffer>

/** How one attempt to reach a browser directly ended. */
export const StreamOutcome = z.object({
  outcome: z.enum(['connected', 'failed']),
  /** The offer failed on the network; the socket closed unheard; it was closed for its silence. */
  stage: z.enum(['request', 'socket', 'silent']).optional(),
  /** Of the socket's close. */
  code: z.number().int().optional(),
  ms: CountInt.max(600_000),
  /** Failures in a row before this attempt. */
  attempt: CountInt,
})
export type StreamOutcome = z.infer<typeof StreamOutcome>

export const StreamOutcomeReport = StreamOutcome.extend({ mode: StreamMode })
export type StreamOutcomeReport = z.infer<typeof StreamOutcomeReport>

/** What precedes each picture. */
export const PageFrameMeta = z.object({
  pageToken: PageToken,
  /** The page's viewport in CSS pixels; the picture itself may be smaller. */
  width: z.number().gt(0),
  height: z.number().gt(0),
})
export type PageFrameMeta = z.infer<typeof PageFrameMeta>

/** The answer to one input. */
export const StreamResult = z.object({
  t: z.literal('result'),
  seq: PositiveInt,
  ok: z.boolean(),
  /** Whether the input took effect. */
  applied: z.boolean().optional(),
  message: z.string().optional(),
})
export type StreamResult = z.infer<typeof StreamResult>

/** What a browser's connection says whichever way the browser is shown. */
export const StreamSignal = z.discriminatedUnion('t', [
  z.object({ t: z.literal('heartbeat') }),
  StreamResult,
  /** The page has told its user something in a window that no view shows. */
  z.object({ t: z.literal('said'), text: z.string() }),
  /** Tells why the socket closes next. */
  z.object({ t: z.literal('closed'), message: z.string(), final: z.boolean() }),
])
export type StreamSignal = z.infer<typeof StreamSignal>

/** Where the user works in the page, in fractions of it. */
export const PlaceInUse = z.object({
  x: z.number(),
  y: z.number(),
  width: z.number(),
  height: z.number(),
  /** One field, not all of them */
  isField: z.boolean(),
})
export type PlaceInUse = z.infer<typeof PlaceInUse>

export const PageStreamState = PageState.extend({
  t: z.literal('state'),
  place: PlaceInUse.nullish(),
})
export type PageStreamState = z.infer<typeof PageStreamState>

/** Texts from the browser to the view; pictures travel between them as bytes. */
export const PageStreamMessage = z.discriminatedUnion('t', [StreamSignal, PageStreamState])
export type PageStreamMessage = z.infer<typeof PageStreamMessage>

/** Texts from the view to the browser. */
export const PageStreamRequest = z.discriminatedUnion('t', [
  /**
   * `maxWidth`: device pixels that the view can show. `frameAck`: every picture is acknowledged.
   * `follows`: the view has room for a part of the page, and wants to know which one matters.
   */
  z.object({
    t: z.literal('config'),
    maxWidth: PositiveInt,
    frameAck: z.boolean(),
    follows: z.literal(true).optional(),
  }),
  z.object({ t: z.literal('frameAck') }),
  PageInputRequest.extend({ t: z.literal('input'), seq: PositiveInt }),
])
export type PageStreamRequest = z.infer<typeof PageStreamRequest>

const LENGTH_BYTES = 4

/** One picture as it travels: the length of its meta record, the record as JSON, the JPEG. */
export function packPageFrame(meta: PageFrameMeta, jpeg: Uint8Array): Uint8Array<ArrayBuffer> {
  const record = new TextEncoder().encode(JSON.stringify(meta))
  const frame = new Uint8Array(LENGTH_BYTES + record.length + jpeg.length)
  new DataView(frame.buffer).setUint32(0, record.length)
  frame.set(record, LENGTH_BYTES)
  frame.set(jpeg, LENGTH_BYTES + record.length)
  return frame
}

/** Throws for bytes that are no picture. */
export function unpackPageFrame(frame: ArrayBuffer): {
  meta: PageFrameMeta
  jpeg: Uint8Array<ArrayBuffer>
} {
  const end = LENGTH_BYTES + new DataView(frame).getUint32(0)
  const record = new TextDecoder().decode(new Uint8Array(frame, LENGTH_BYTES, end - LENGTH_BYTES))
  return { meta: PageFrameMeta.parse(JSON.parse(record)), jpeg: new Uint8Array(frame, end) }
}

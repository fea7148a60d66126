import { z } from 'zod'
import { PositiveInt } from '@/web/model/field-types'
import { DomInputRequest } from './dom-input'
import { PageToken } from './page-input'

const box = z.object({ x: z.number(), y: z.number(), width: z.number(), height: z.number() })

/** A picture of what the mirrored document cannot show: a canvas, or a page in a frame. */
export const PixelFrame = z.object({
  /** The element that it belongs to. */
  id: PositiveInt,
  /** `canvas`; anything else is a frame. */
  kind: z.string(),
  /** JPEG in Base64. */
  image: z.string(),
  /** The space in which `clip`, `content` and a frame's input are given. */
  width: z.number(),
  height: z.number(),
  /** What the picture covers of it. */
  clip: box,
  /** Where a canvas draws; all of it when absent. */
  content: box.optional(),
  /** Names the frame's present document. */
  frameToken: z.string().optional(),
})
export type PixelFrame = z.infer<typeof PixelFrame>

/** An event in the recorder's own format. */
export const MirrorEvent = z.looseObject({ type: z.number(), data: z.looseObject({}).optional() })
export type MirrorEvent = z.infer<typeof MirrorEvent>

/** Texts from the browser to a view that mirrors its page. */
export const DomStreamMessage = z.discriminatedUnion('t', [
  /** Another page comes; the last one is only to be looked at. */
  z.object({ t: z.literal('reset'), pageToken: PageToken }),
  z.object({
    t: z.literal('dom'),
    pageToken: PageToken,
    event: MirrorEvent,
    /** The input that caused it: the view, and its number there. */
    clientId: z.string().optional(),
    seq: z.number().optional(),
  }),
  /** All pictures that there are now. */
  z.object({ t: z.literal('pixels'), pageToken: PageToken, frames: z.array(PixelFrame) }),
  /** `controlled`: the page takes the user's input. */
  z.object({ t: z.literal('state'), controlled: z.boolean(), url: z.string() }),
])
export type DomStreamMessage = z.infer<typeof DomStreamMessage>

/** Texts from the view to the browser. */
export const DomStreamRequest = DomInputRequest.extend({ t: z.literal('input') })
export type DomStreamRequest = z.infer<typeof DomStreamRequest>

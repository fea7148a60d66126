import { z } from 'zod'
import { PositiveInt, UuidText } from '@/web/model/field-types'
import { PageToken } from './page-input'

/** An element of the mirrored document. */
const id = PositiveInt
const pagePixels = z.number().min(0).max(10_000_000)
const framePixels = z.number().min(-20_000).max(20_000)
const wheelDelta = z.number().min(-2000).max(2000)
/** Milliseconds into the gesture. */
const t = z.number().int().min(0).max(600_000)
/** Names a picture of a canvas or an embedded frame. */
const pixelToken = UuidText

export const DomInputAction = z.discriminatedUnion('type', [
  z.object({
    type: z.literal('click'),
    id,
    pixelToken: pixelToken.optional(),
    position: z.object({ x: pagePixels, y: pagePixels }).optional(),
  }),
  z.object({ type: z.literal('input'), id, value: z.string().max(4000) }),
  z.object({ type: z.literal('select'), id, value: z.string().max(1000) }),
  z.object({ type: z.literal('check'), id, checked: z.boolean() }),
  z.object({
    type: z.literal('key'),
    id,
    key: z.enum(['Enter', 'Tab', 'Shift+Tab', 'Escape', 'ArrowDown', 'ArrowUp']),
  }),
  z.object({ type: z.literal('scroll'), id, x: pagePixels, y: pagePixels }),
  z.object({
    type: z.literal('frameWheel'),
    id,
    pixelToken,
    x: framePixels,
    y: framePixels,
    deltaX: wheelDelta,
    deltaY: wheelDelta,
  }),
  z.object({
    type: z.literal('pointer'),
    gestureId: UuidText,
    phase: z.enum(['down', 'move', 'up', 'cancel']),
    pixelToken: pixelToken.optional(),
    id: id.optional(),
    x: framePixels.optional(),
    y: framePixels.optional(),
    t: t.optional(),
    /** The path since the last event. */
    points: z
      .array(z.object({ x: framePixels, y: framePixels, t }))
      .max(120)
      .optional(),
  }),
])
export type DomInputAction = z.infer<typeof DomInputAction>

export const DomInputRequest = z.object({
  pageToken: PageToken,
  /** The view that sends, and its order of inputs. */
  clientId: UuidText,
  seq: PositiveInt,
  action: DomInputAction,
})
export type DomInputRequest = z.infer<typeof DomInputRequest>

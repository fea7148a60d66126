import { z } from 'zod'
import { UuidText } from '@/web/model/field-types'

/** Failure messages of refused input; the views compare them. */
export const pageChangedText = '页面已变化，请等待新画面后操作'
export const browserAsleepText = '浏览器已休眠，返回页面或重新连接会自动唤醒'

export const PageViewSize = z.object({
  width: z.number().int().min(320).max(2560),
  height: z.number().int().min(180).max(1440),
  zoom: z.number().min(0.5).max(2),
})
export type PageViewSize = z.infer<typeof PageViewSize>

/** The page sizes offered to the user. */
export const remoteViewSizes = [
  { width: 1280, height: 800 },
  { width: 1440, height: 900 },
  { width: 1680, height: 1050 },
] as const

const fraction = z.number().min(0).max(1)
/** In fractions of the view's size, from its top left corner. */
const point = { x: fraction, y: fraction }
const button = z.enum(['left', 'right']).default('left')
const address = z
  .string()
  .max(4000)
  .check(z.url({ protocol: /^https?$/i, error: '仅支持网页地址' }))
const wheelDelta = z.number().min(-2000).max(2000)

export const PageInputAction = z.discriminatedUnion('type', [
  z.object({ type: z.literal('click'), ...point, button }),
  z.object({ type: z.literal('move'), ...point }),
  z.object({
    type: z.literal('pointer'),
    phase: z.enum(['down', 'move', 'up', 'cancel']),
    /** One press, its moves and its release. */
    gestureId: UuidText,
    ...point,
    button,
  }),
  z.object({ type: z.literal('wheel'), ...point, deltaX: wheelDelta, deltaY: wheelDelta }),
  z.object({ type: z.literal('text'), text: z.string().min(1).max(4000) }),
  z.object({
    type: z.literal('key'),
    key: z.string().min(1).max(32),
    keyCode: z.number().int().min(0).max(255),
    code: z.string().max(32).optional(),
    /** Bit set of the modifier keys. */
    modifiers: z.number().int().min(0).max(15).default(0),
  }),
  z.object({ type: z.literal('navigate'), url: address }),
  z.object({ type: z.literal('back') }),
  z.object({ type: z.literal('reload') }),
  z.object({ type: z.literal('selectTab'), index: z.number().int().min(0).max(100) }),
  PageViewSize.extend({ type: z.literal('resize') }),
  /** The remote page's own size. */
  z.object({
    type: z.literal('setSize'),
    width: z.number().int().min(320).max(3840),
    height: z.number().int().min(240).max(2160),
  }),
])
export type PageInputAction = z.infer<typeof PageInputAction>

/** Names the page an input was aimed at, or shows; it changes with the page. */
export const PageToken = z.string().min(1).max(100)

export const PageInputRequest = z.object({ pageToken: PageToken, action: PageInputAction })
export type PageInputRequest = z.infer<typeof PageInputRequest>

export const PageInputAck = z.object({
  ok: z.literal(true),
  /** Whether the input reached the page. */
  applied: z.boolean(),
})
export type PageInputAck = z.infer<typeof PageInputAck>

export const PageSnapshot = z.object({
  pageToken: z.string(),
  image: z.string(),
  width: z.number().gt(0),
  height: z.number().gt(0),
  url: z.string(),
  /** Epoch milliseconds. */
  capturedAt: z.number(),
})
export type PageSnapshot = z.infer<typeof PageSnapshot>

export const PageState = z.object({
  pageToken: z.string(),
  url: z.string(),
  tabs: z.array(z.object({ index: z.number(), title: z.string(), url: z.string() })),
  /** Whether the page takes the user's input. */
  controlled: z.boolean(),
  activeIndex: z.number(),
  /** Null until the view has been fitted to its panel. */
  view: PageViewSize.nullable(),
})
export type PageState = z.infer<typeof PageState>

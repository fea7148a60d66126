import { z } from 'zod'

/** One usage event as the tracking interface accepts it. Any type is taken, catalogued or not. */
export const TrackingEvent = z.object({
  /** A sender that tries again keeps the id of the event. */
  eventId: z.string().min(1).max(180).optional(),
  deviceId: z.string(),
  uid: z.number().optional(),
  eventType: z.string(),
  eventName: z.string().optional(),
  eventLabel: z.string().optional(),
  eventValue: z.number().optional(),
  eventPath: z.string().optional(),
  /** The visitor's attribution channel. */
  channel: z.string().optional(),
  agent: z.string().optional(),
  biddingMethod: z.string().optional(),
  metadata: z.record(z.string(), z.unknown()).optional(),
})
export type TrackingEvent = z.infer<typeof TrackingEvent>

/** How one page view was used. */
export const ViewSession = z.object({
  startTime: z.string(),
  duration: z.number(),
  scroll: z.object({
    maxProgress: z.number().min(0).max(1),
    maxScrollY: z.number().min(0),
    pageHeight: z.number().min(0),
    viewportHeight: z.number().min(0),
    reachedBottom: z.boolean(),
  }),
})
export type ViewSession = z.infer<typeof ViewSession>

export const ViewSessionReport = z.object({ viewSession: ViewSession, deviceId: z.string() })
export const ViewSessionUpdate = ViewSessionReport.extend({ trackingId: z.string() })

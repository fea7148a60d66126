import { z } from 'zod'
import { CountInt, DateText, Period, PositiveInt, queryPositiveInt } from '@/web/model/field-types'

// Days are calendar days in Beijing; counts are of distinct users or devices.

/** One registration channel over a range; the channel "total" holds the sums. */
export const ChannelFunnelRow = z.object({
  channel: z.string(),
  /** Devices with a page view. */
  visitors: z.number(),
  /** The columns below count among these users. */
  registered: z.number(),
  uploadedResume: z.number(),
  applied: z.number(),
  /** Came back on the day after registering. */
  returnedD1: z.number(),
  /** Came back within days 1 to 7. */
  returnedD7: z.number(),
})
export type ChannelFunnelRow = z.infer<typeof ChannelFunnelRow>

export const DailyGrowthRow = z.object({
  day: z.string(),
  /** Devices, without crawlers. */
  visitors: CountInt,
  registered: CountInt,
  /** Of these, users who have applied by the time of the query. */
  registeredApplied: CountInt,
  /** Users whose very first application fell on that day, whenever they registered. */
  firstApplied: CountInt,
  /** Of the day's new users, those who applied within 24 hours; null until that time is over. */
  applied24h: CountInt.nullable(),
})
export type DailyGrowthRow = z.infer<typeof DailyGrowthRow>

/** New users who entered onboarding and, of these, who reached each step. */
export const OnboardingFunnelRow = z.object({
  channel: z.string(),
  enrolled: z.number(),
  profileCreated: z.number(),
  resumeProfile: z.number(),
  quickProfile: z.number(),
  demoViewed: z.number(),
  demoCompleted: z.number(),
  prepared: z.number(),
  deferred: z.number(),
  targetSkipped: z.number(),
  firstTask: z.number(),
  preparedWithoutTask: z.number(),
})
export type OnboardingFunnelRow = z.infer<typeof OnboardingFunnelRow>

export const OnboardingDay = z.object({
  day: z.string(),
  enrolled: CountInt,
  prepared: CountInt,
  preparedWithoutTask: CountInt,
  firstTask: CountInt,
})
export type OnboardingDay = z.infer<typeof OnboardingDay>

/** What one kind of public page brings in, by device. */
export const PublicPageRow = z.object({
  /** Such as home, job, company or weekly. */
  pageType: z.string(),
  visitors: z.number(),
  /** Pressed the apply button there. */
  ctaClickers: z.number(),
  registered: z.number(),
})
export type PublicPageRow = z.infer<typeof PublicPageRow>

export const GrowthOverviewFull = z.object({
  range: Period,
  total: ChannelFunnelRow,
  channels: z.array(ChannelFunnelRow),
  /** Application tasks of the range and the users who created them. */
  tasks: z.object({ created: z.number(), failed: z.number(), users: z.number() }),
  onboarding: z.object({
    total: OnboardingFunnelRow,
    channels: z.array(OnboardingFunnelRow),
    /** `channel` names the group of the profile-building experiment: `full` or `minimal`. */
    variants: z.array(OnboardingFunnelRow),
    daily: z.array(OnboardingDay),
  }),
  seoPages: z.array(PublicPageRow),
  /** Ascending, with every day of the range. */
  daily: z.array(DailyGrowthRow),
})
export type GrowthOverviewFull = z.infer<typeof GrowthOverviewFull>

export const GrowthOverview = GrowthOverviewFull.pick({
  range: true,
  total: true,
  channels: true,
  tasks: true,
  daily: true,
})
export type GrowthOverview = z.infer<typeof GrowthOverview>

export const CohortReportQuery = z.object({
  /** Registration days to return, 30 when absent. */
  days: queryPositiveInt(90).optional(),
  /** The last of them, yesterday when absent. */
  endDate: DateText.optional(),
})
export type CohortReportQuery = z.infer<typeof CohortReportQuery>

export const CohortDay = z.object({
  day: z.string(),
  registered: CountInt,
  /** Users with five or more applications in their first 24 hours; null until those are over. */
  deep24h: CountInt.nullable(),
})
export type CohortDay = z.infer<typeof CohortDay>

export const CohortReport = z.object({
  range: Period,
  /** Sums of the latest days, at most 7, whose first 24 hours are over; null without any. */
  deep24hLatest: Period.extend({
    days: PositiveInt,
    registered: CountInt,
    deep24h: CountInt,
  }).nullable(),
  /** Ascending, days without registrations included. */
  daily: z.array(CohortDay),
})
export type CohortReport = z.infer<typeof CohortReport>

export const RegistrationReportQuery = z.object({
  startDate: DateText.optional(),
  endDate: DateText.optional(),
})
export type RegistrationReportQuery = z.infer<typeof RegistrationReportQuery>

export const RegistrationReport = z.object({
  range: Period,
  /** By sign-up method, except `wechatBound`: those of them who have bound WeChat since. */
  registered: z.object({
    total: z.number(),
    phone: z.number(),
    wechatPhone: z.number(),
    email: z.number(),
    unrecorded: z.number(),
    wechatBound: z.number(),
  }),
  /** WeChat identities, which are no registrations. */
  wechat: z.object({
    firstFollowed: z.number(),
    firstIdentified: z.number(),
    identifiedUnbound: z.number(),
  }),
  /** Devices that reached a login step. Each is counted on its own: the steps are no funnel. */
  activity: z.object({
    phoneCodeDevices: z.number(),
    wechatCodeDevices: z.number(),
    qrShownDevices: z.number(),
    scannedDevices: z.number(),
    phoneRequiredDevices: z.number(),
    bindSucceededUsers: z.number(),
  }),
})
export type RegistrationReport = z.infer<typeof RegistrationReport>

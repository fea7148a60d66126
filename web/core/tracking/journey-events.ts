import type { TrackingEvent } from '@/web/model/usage/tracking-event'
import { TrackingEventType as T } from '@/web/model/usage/usage-event-names'

/** The steps from a first visit to an application: they must arrive, even after a reload. */
export const journeyEventTypes: ReadonlySet<string> = new Set([
  T.SEO_HALL_ENTRY_EXPOSURE,
  T.SEO_APPLY_ORDER_EXPOSURE,
  T.SEO_INLINE_STEP,
  T.SEO_TARGET_RESUMED,
  T.SEO_TARGET_RESUME_FAILED,
  T.SEO_HALL_VIEWED,
  T.SEO_HALL_APPLY_CLICKED,
  T.SEO_CTA_CLICK,
  T.SEO_OFFICIAL_CLICK,
  T.LANDING_EXPOSURE,
  T.JOB_HALL_LOGIN_REQUIRED,
  T.JOB_HALL_ACTION_RESUMED,
  T.JOB_HALL_FIRST_STEP,
  T.JOB_ENTRY_VIEWED,
  T.JOB_ENTRY_LAUNCH_CLICKED,
  T.JOB_ENTRY_PROFILE_SUBMITTED,
  T.JOB_ENTRY_PROFILE_SAVED,
  T.JOB_ENTRY_PROFILE_CONFIRMED,
  T.JOB_ENTRY_RESUME_UPLOADED,
  T.JOB_ENTRY_RESUME_STATUS,
  T.JOB_ENTRY_RESUME_FAILED,
  T.JOB_ENTRY_LAUNCH_SUCCEEDED,
  T.JOB_ENTRY_LAUNCH_FAILED,
  T.ONBOARDING_STARTED,
  T.ONBOARDING_STEP_VIEWED,
  T.ONBOARDING_STEP_COMPLETED,
  T.ONBOARDING_PROFILE_FAILED,
  T.ONBOARDING_DEFERRED,
  T.ONBOARDING_APPLICATION_FOCUSED,
  T.ONBOARDING_TARGET_SKIPPED,
  T.ONBOARDING_ROUTE_SELECTED,
  T.ONBOARDING_JOB_PICK_CLICKED,
  T.ONBOARDING_COMPLETED,
  T.AUTH_EXPERIMENT_EXPOSURE,
  T.LOGIN_METHOD_SELECTED,
  T.LOGIN_CODE_SENT,
  T.LOGIN_CODE_SEND_FAILED,
  T.LOGIN_VERIFY_SUCCESS,
  T.LOGIN_VERIFY_FAILED,
  T.USER_REGISTER,
  T.CREATE_APPLICATION,
  T.APPLICATION_BATCH_REQUESTED,
  T.APPLICATION_BATCH_RESULT,
  T.DESKTOP_DOWNLOAD_EXPOSURE,
  T.DESKTOP_DOWNLOAD_CLICK,
])

const KEPT =
  'flowVersion sessionId trackingVersion webVersion landingVersion onboardingVersion client ' +
  'clientVersion platform timestamp publicEntry jobId taskId step route entry registrationEntry ' +
  'downloadPlatform downloadArch visibleRatio visibleMs reason status execution view stage method ' +
  'seoJourneyId seoEntryPath seoCta seoDestination seoFlowType seoOriginJobId batchId requested ' +
  'accepted rejected outcome placement sectionIndex profileId materialId from state resume ' +
  'firstLaunch mode count'
export const journeyMetadataKeys: readonly string[] = KEPT.split(' ')

type Fields = Record<string, unknown>

const fieldsOf = (value: unknown): Fields =>
  typeof value === 'object' && value !== null ? (value as Fields) : {}

/** Those members that are texts, cut short. */
function texts(value: unknown, keys: string[]): Fields {
  const fields = fieldsOf(value)
  const found = keys.flatMap((key) => {
    const text = fields[key]
    return typeof text === 'string' ? [[key, text.slice(0, 100)] as const] : []
  })
  return Object.fromEntries(found)
}

const isPlain = (value: unknown) => ['string', 'number', 'boolean'].includes(typeof value)
const isBarePath = (value: unknown) =>
  typeof value === 'string' && /^\/(?!\/)[^?#\\ \p{Cc}]{0,511}$/u.test(value)

/** What of an event may lie in the browser's storage: nothing that tells where a person has been. */
export function reduceJourneyEvent(event: TrackingEvent): TrackingEvent {
  const given = event.metadata ?? {}
  const metadata: Fields = Object.fromEntries(
    journeyMetadataKeys.filter((key) => isPlain(given[key])).map((key) => [key, given[key]]),
  )
  const { destinationPath, source } = given
  if (isBarePath(destinationPath)) metadata['destinationPath'] = destinationPath
  const isMethod = event.eventType === T.LOGIN_METHOD_SELECTED
  if (isMethod && (source === 'initial' || source === 'user')) metadata['source'] = source

  const landing = texts(given['landing'], ['variant', 'ruleId', 'armId'])
  if ('variant' in landing) metadata['landing'] = landing
  const { utm } = fieldsOf(given['tracker'])
  const campaign = ['source', 'medium', 'campaign', 'term', 'content']
  if (utm) metadata['tracker'] = { utm: texts(utm, campaign) }
  const experiment = texts(given['experiment'], ['id', 'variant'])
  if (Object.keys(experiment).length === 2) metadata['experiment'] = experiment
  return { ...event, metadata }
}

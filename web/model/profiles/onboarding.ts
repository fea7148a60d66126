import { z } from 'zod'
import { PositiveInt } from '@/web/model/field-types'
import { OnboardingPreferences } from '@/web/model/jobs/job-preferences'
import { joinedRules } from '@/web/model/record-rules'
import { OnboardingRoute } from './onboarding-progress'
import { QuickProfile } from './quick-profile'

/** Each action with the one parameter it takes. */
const actionParameters = {
  start: null,
  defer: null,
  skip_for_target: null,
  continue_application: 'jobId',
  confirm_target_profile: 'profileId',
  resume_uploaded: 'materialId',
  view_demo: null,
  complete_demo: null,
  choose_route: 'route',
  collapse: 'collapsed',
  dismiss: null,
} as const

const parameters = ['jobId', 'materialId', 'profileId', 'route', 'collapsed'] as const

export const OnboardingAction = z
  .strictObject({
    action: z.enum(Object.keys(actionParameters) as (keyof typeof actionParameters)[]),
    jobId: PositiveInt.optional(),
    materialId: PositiveInt.optional(),
    profileId: PositiveInt.optional(),
    route: OnboardingRoute.optional(),
    collapsed: z.boolean().optional(),
  })
  .superRefine(
    joinedRules((request, fail) => {
      for (const parameter of parameters) {
        const isWanted = parameter === actionParameters[request.action]
        const isGiven = request[parameter] !== undefined
        if (isWanted && !isGiven) fail(parameter, '缺少操作参数')
        if (!isWanted && isGiven) fail(parameter, '此操作不接受该参数')
      }
    }),
  )
export type OnboardingAction = z.infer<typeof OnboardingAction>

export const OnboardingProfileRequest = z
  .strictObject({
    materialId: PositiveInt.nullable(),
    /** The level of education goes into the profile itself: not every server takes it here. */
    quickProfile: z.object(QuickProfile.omit({ education: true }).shape).optional(),
    /** What to take over of the résumé; everything where nobody has chosen. */
    changes: z.array(z.string()).optional(),
    name: z.string().trim().max(20, '档案名称最多 20 个字').default(''),
    preferences: OnboardingPreferences,
  })
  .superRefine(
    joinedRules((request, fail) => {
      if (request.materialId !== null && request.quickProfile) {
        fail('materialId', '上传简历和快速档案不能同时提供')
      }
    }),
  )
export type OnboardingProfileRequest = z.infer<typeof OnboardingProfileRequest>

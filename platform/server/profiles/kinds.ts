import { z } from 'zod'
import { kind } from '@/platform/server/store/records'
import { jobHallFiltersSchema } from '@/web/model/jobs/job-hall-filters'
import { JobPreferences } from '@/web/model/jobs/job-preferences'
import { KeptProfile } from '@/web/model/profile-form'
import { ApplicationProfile } from '@/web/model/profiles/application-profile'

const StoredProfile = ApplicationProfile.omit({ uid: true }).extend({
  /** Null while nothing was filled in. */
  record: KeptProfile.nullable().default(null),
  preferences: JobPreferences.nullable().default(null),
  /** With which the job hall opens. */
  jobFilters: jobHallFiltersSchema.nullable().default(null),
  /** Its user wants each new résumé attached to applications; otherwise the old one stays. */
  followsUploads: z.boolean().default(false),
  attachmentCategories: z.array(z.string()).default(['证件照', '其他材料']),
})

export const profileKinds = { profiles: kind(StoredProfile, '档案不存在或已删除') }

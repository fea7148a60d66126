import { accountKinds } from './accounts/kinds'
import { coachKinds } from './coach/kinds'
import { agentKinds } from './desktop/kinds'
import { emailApplicationKinds } from './email-applications/kinds'
import { answerKinds } from './http/answer-once'
import { reportKinds } from './interview-reports/kinds'
import { planKinds } from './later'
import { materialKinds } from './materials/kinds'
import { partnerKinds } from './partners/kinds'
import { positionKinds } from './positions/kinds'
import { profileKinds } from './profiles/kinds'
import { recordingKinds } from './recordings/kinds'
import { siteLoginKinds } from './site-logins/kinds'
import { supportKinds } from './support/kinds'
import { approvalKinds } from './task-agent/kinds'
import { browserKinds } from './task-browsers/kinds'
import { reviewKinds } from './task-reviews/kinds'
import { taskKinds } from './tasks/kinds'

/** Everything that the server keeps. The names stand in stored data: renaming one loses its records. */
export const keptKinds = {
  ...accountKinds,
  ...answerKinds,
  ...planKinds,
  ...profileKinds,
  ...materialKinds,
  ...positionKinds,
  ...taskKinds,
  ...approvalKinds,
  ...browserKinds,
  ...siteLoginKinds,
  ...recordingKinds,
  ...reviewKinds,
  ...emailApplicationKinds,
  ...agentKinds,
  ...coachKinds,
  ...supportKinds,
  ...reportKinds,
  ...partnerKinds,
}

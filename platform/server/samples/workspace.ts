import { addSampleAccounts } from '@/platform/server/accounts/samples'
import { addEmailSamples } from '@/platform/server/email-applications/samples'
import { addReportSamples } from '@/platform/server/interview-reports/samples'
import type { ServerParts } from '@/platform/server/parts'
import { addPositionSamples } from '@/platform/server/positions/samples'
import { addProfile } from '@/platform/server/profiles/rules'
import { addProfileSamples, makeProfileRecord } from '@/platform/server/profiles/samples'
import { addTaskSamples } from '@/platform/server/tasks/samples'

/** What a person finds who signs in with the sample account. */
export function addSamples(parts: ServerParts) {
  const { store, clock } = parts
  const { busy, quiet, older } = addSampleAccounts(parts.accounts, clock)
  const profileId = addProfileSamples(parts, busy.uid)
  addPositionSamples(parts, busy.uid)
  addTaskSamples(parts, busy.uid, profileId)
  addEmailSamples(parts, busy.uid, profileId)
  addReportSamples(parts, busy.uid, profileId)
  addProfile(store, quiet.uid, clock.now(), {
    name: '产品经理 - 校招',
    record: makeProfileRecord(),
  })
  addProfile(store, older.uid, clock.now(), { name: '暑期实习' })
  for (const company of ['拾光传媒', '北屿数据']) {
    const url = 'https://campus.shiguang-media.example/intern'
    parts.tasks.add({ uid: older.uid, url, company, status: 'CLOSED', closedReason: 'user' })
  }
}

import { addSampleAccounts } from '@/platform/server/accounts/samples'
import { addEmailSamples } from '@/platform/server/email-applications/samples'
import { addReportSamples } from '@/platform/server/interview-reports/samples'
import { addPartnerSamples } from '@/platform/server/partners/samples'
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
  addPartnerSamples(parts)
  addProfile(store, quiet.uid, clock.now(), {
    name: '产品经理 - 校招',
    record: makeProfileRecord({
      basic_info: {
        name: '周岚',
        gender: '女',
        date_of_birth: '2005-03-02',
        phone_number: '13900139000',
        email: 'zhou.lan@mail.example',
        current_residence: '上海',
        expected_work_cities: ['上海'],
        highest_education: '本科',
      },
      education_background: [
        {
          school: '临海大学',
          degree: '学士',
          education_level: '本科',
          major: '信息管理与信息系统',
          start_time: '2023-09',
          end_time: '2027-06',
        },
      ],
      work_experience: [
        {
          company: '青藤教育',
          position: '产品实习生',
          experience_type: 'internship',
          start_time: '2026-07',
          end_time: '2026-10',
          job_description: '访谈 20 位用户，重新设计选课流程，选课用时减少三成。',
        },
      ],
      project_experience: [],
      honors: [],
      skills: { languages: ['英语六级 531'], computer_skills: ['Axure', 'SQL'] },
      self_evaluation: { content: '喜欢听用户说话，也喜欢把话变成产品。' },
    }),
  })
  addProfile(store, older.uid, clock.now(), { name: '暑期实习' })
  for (const company of ['拾光传媒', '北屿数据']) {
    const url = 'https://campus.shiguang-media.example/intern'
    parts.tasks.add({ uid: older.uid, url, company, status: 'CLOSED', closedReason: 'user' })
  }
}

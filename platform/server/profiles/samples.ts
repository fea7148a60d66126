import { addMaterialSamples } from '@/platform/server/materials/samples'
import type { ServerParts } from '@/platform/server/parts'
import { ProfileRecord } from '@/web/model/profiles/profile-record'
import { addProfile } from './rules'

export function makeProfileRecord(known: Partial<ProfileRecord> = {}): ProfileRecord {
  return ProfileRecord.parse({
    profile_schema_version: 2,
    basic_info: {
      name: '林一舟',
      gender: '女',
      date_of_birth: '2004-09-18',
      phone_number: '13800138000',
      email: 'lin.yizhou@mail.example',
      current_residence: '杭州',
      expected_work_cities: ['杭州', '上海'],
      highest_education: '本科',
    },
    education_background: [
      {
        school: '江州大学',
        degree: '学士',
        education_level: '本科',
        major: '软件工程',
        start_time: '2023-09',
        end_time: '2027-06',
        score: '3.7/4.0',
      },
    ],
    work_experience: [
      {
        company: '拾光传媒',
        position: '前端开发实习生',
        experience_type: 'internship',
        start_time: '2026-06',
        end_time: '2026-09',
        job_description: '负责活动页搭建工具的组件开发，把新活动的上线时间从三天缩短到半天。',
      },
    ],
    project_experience: [
      {
        project_name: '校园二手书平台',
        start_time: '2025-03',
        end_time: '2025-12',
        project_description: '带领三人完成从调研到上线，累计 2,400 名同学使用。',
      },
    ],
    honors: [{ honor_name: '校级一等奖学金', honor_date: '2025-11' }],
    skills: { languages: ['英语六级 568'], computer_skills: ['TypeScript', 'Vue', 'Node.js'] },
    self_evaluation: { content: '做事踏实，喜欢把复杂的流程变简单。' },
    ...known,
  })
}

/** Two profiles, the first with its files. Answers the first one's id. */
export function addProfileSamples(
  { store, clock, materials }: Pick<ServerParts, 'store' | 'clock' | 'materials'>,
  uid: number,
): number {
  const { id } = addProfile(store, uid, clock.now(), {
    name: '前端开发 - 校招',
    record: makeProfileRecord(),
    preferences: {
      positions: ['前端开发'],
      cities: ['杭州', '上海'],
      recruitTypes: ['campus'],
      salaryMinK: 15,
      salaryMaxK: null,
      companyTags: [],
      note: '',
    },
  })
  addMaterialSamples({ store, materials }, uid, id)
  addProfile(store, uid, clock.now(), { name: '产品经理 - 实习' })
  return id
}

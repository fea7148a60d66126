import type { ServerParts } from '@/platform/server/parts'
import { makePdf } from '@/platform/server/samples/pdf'
import { JsonObject } from '@/web/model/field-types'
import { normalizeProfileForm } from '@/web/model/profile-form'

const resume = [
  '林一舟',
  '电话：13800138000  邮箱：lin.yizhou@mail.example',
  '教育背景',
  '江州大学 软件工程 本科 2023.09 - 2027.06',
  '实习经历',
  '拾光传媒 前端开发实习生 2026.06 - 2026.09',
  '项目经历',
  '课程评价小程序 负责人 2026.03 - 2026.05',
  '两周内收到 600 条评价，被三个学院采用。',
  '兴趣爱好',
  '羽毛球、阅读',
]

/** What is read in it. */
const record = {
  basic_info: {
    name: '林一舟',
    phone_number: '13800138000',
    email: 'lin.yizhou@mail.example',
  },
  education_background: [
    {
      school: '江州大学',
      major: '软件工程',
      education_level: '本科',
      degree: '学士',
      start_time: '2023-09',
      end_time: '2027-06',
    },
  ],
  work_experience: [
    {
      company: '拾光传媒',
      position: '前端开发实习生',
      start_time: '2026-06',
      end_time: '2026-09',
      experience_type: 'internship',
    },
  ],
  project_experience: [
    {
      project_name: '课程评价小程序',
      role: '负责人',
      start_time: '2026-03',
      end_time: '2026-05',
      project_description: '两周内收到 600 条评价，被三个学院采用。',
    },
  ],
  skills: { hobbies: ['羽毛球', '阅读'] },
}

/** A résumé that knows a little more than its profile, and a transcript. */
export function addMaterialSamples(
  { store, materials }: Pick<ServerParts, 'store' | 'materials'>,
  uid: number,
  profileId: number,
): void {
  const profileIds = [profileId]
  const known = { name: '林一舟-前端开发.pdf', type: 'resume', profileIds } as const
  const rawContent = resume.join('\n')
  const { form } = normalizeProfileForm(record)
  store.materials.change(materials.add(uid, { ...known, bytes: makePdf(resume) }), {
    parseStatus: 'PARSED',
    rawContent,
    parsedData: JsonObject.parse(form),
  })
  const transcript = makePdf(['江州大学 成绩单', '平均绩点 3.7 / 4.0'])
  materials.add(uid, { name: '本科成绩单.pdf', type: 'other', profileIds, bytes: transcript })
}

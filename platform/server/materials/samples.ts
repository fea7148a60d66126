import type { ServerParts } from '@/platform/server/parts'
import { readResume } from '@/platform/server/resumes/resume-record'
import { linesOfText } from '@/platform/server/resumes/text-line'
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

/** A résumé that knows a little more than its profile, and a transcript. */
export function addMaterialSamples(
  { store, materials }: Pick<ServerParts, 'store' | 'materials'>,
  uid: number,
  profileId: number,
): void {
  const profileIds = [profileId]
  const known = { name: '林一舟-前端开发.pdf', type: 'resume', profileIds } as const
  const rawContent = resume.join('\n')
  const { form } = normalizeProfileForm(readResume(linesOfText(rawContent)))
  store.materials.change(materials.add(uid, { ...known, bytes: makePdf(resume) }), {
    parseStatus: 'PARSED',
    rawContent,
    parsedData: JsonObject.parse(form),
  })
  const transcript = makePdf(['江州大学 成绩单', '平均绩点 3.7 / 4.0'])
  materials.add(uid, { name: '本科成绩单.pdf', type: 'other', profileIds, bytes: transcript })
}

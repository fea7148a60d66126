import type { FormField } from '@/web/model/agents/cloud-commands'
import { describeForm } from '@/web/model/applications/filled-form'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'

const field = ([name, value]: [string, string | null | undefined]): FormField => ({
  name,
  value: value ?? '',
  kind: 'text',
  isRequired: false,
  options: [],
})

/** The form of an application that is only told: it asks what every employer asks. */
export function describeToldForm(record: ProfileRecord | null | undefined): string {
  const person = record?.basic_info
  const [school] = record?.education_background ?? []
  const groups: [string, [string, string | null | undefined][]][] = [
    [
      '基本信息',
      [
        ['姓名', person?.name],
        ['手机号', person?.phone_number],
        ['邮箱', person?.email],
        ['现居城市', person?.current_residence],
      ],
    ],
    [
      '教育经历',
      [
        ['毕业院校', school?.school],
        ['专业', school?.major],
        ['毕业时间', school?.end_time],
      ],
    ],
  ]
  return describeForm([
    {
      id: '',
      title: '申请表',
      groups: groups.map(([title, fields]) => ({ title, fields: fields.map(field) })),
    },
  ])
}

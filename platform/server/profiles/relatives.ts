import { valueAt } from './facts'

/** What tables ask of a relative, and the fields of a profile that say it: several for one that is made of them. */
const fields: [RegExp, string[]][] = [
  [/称谓|关系/, ['relationship']],
  [/姓名/, ['name']],
  [/出生|生日/, ['date_of_birth']],
  [/年龄/, ['age']],
  [/性别/, ['gender']],
  [/政治面貌/, ['political_affiliation']],
  [/单位.*职[务位]/, ['company', 'position']],
  [/单位/, ['company']],
  [/职[务位]/, ['position']],
  [/电话|手机|联系方式/, ['phone']],
]

/** "家庭成员2联系电话" */
const RELATIVE = /^家庭成员(\d)(.+)$/

export function relativeSays(profile: object, name: string): string {
  const [, place, caption = ''] = RELATIVE.exec(name) ?? []
  const [, parts = []] = fields.find(([asked]) => place && asked.test(caption)) ?? []
  const said = parts.map((part) => valueAt(profile, `family_members.${part}`, Number(place) - 1))
  return said.filter(Boolean).join(' ')
}

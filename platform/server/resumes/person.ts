import type { TextLine } from './text-line'

const PHONE = /(?:\(?(?:\+|00)?86\)?[\s-]*)?(1[3-9]\d(?:[\s-]?\d){8})(?!\d)/
const EMAIL = /[\w.+-]+@[\w-]+(?:\.[\w-]+)+/
const SEPARATED = /[\t|｜]|\s{2,}|[;；]/

/** What labels in front of a colon stand for. */
const labels: Record<string, RegExp> = {
  name: /^(姓名|name)$/,
  gender: /^(性别|gender|sex)$/,
  date_of_birth: /^(出生(年月|日期)?|生日|dateofbirth|birthday|dob)$/,
  ethnicity: /^(民族)$/,
  political_affiliation: /^(政治面貌)$/,
  hometown: /^(籍贯|户籍)$/,
  current_residence: /^(现居(地|城市|住地|住城市)?|所在地|居住地|所在城市|location|address)$/,
  wechat: /^(微信(号)?|wechat)$/,
  qq: /^(qq(号)?)$/,
  homepage: /^(个人主页|博客|主页|网站|github|website|homepage|linkedin)$/,
  position: /^(求职意向|意向岗位|期望职位|应聘职位|求职目标|objective|targetposition)$/,
  city: /^(期望城市|意向城市|工作地点|期望地点)$/,
  hobbies: /^(兴趣爱好|爱好|interests)$/,
}

interface Labelled {
  label: string
  value: string
}

const readLabel = (piece: string): Labelled | null => {
  const found = /^([^:：]{1,16})[:：]\s*(.+)$/.exec(piece.trim())
  const bare = found?.[1]?.replace(/[^\p{Letter}]/gu, '').toLowerCase() ?? ''
  const label = Object.keys(labels).find((name) => labels[name]?.test(bare))
  return label && found?.[2] ? { label, value: found[2].trim() } : null
}

const isName = (text: string) =>
  /^[\u4e00-\u9fa5]{2,4}$|^[\u4e00-\u9fa5]+·[\u4e00-\u9fa5]+$/.test(text.replace(/\s/g, '')) ||
  /^[A-Z][a-z]+([ -][A-Z][a-z]*\.?){1,3}$|^[A-Z]{2,}( [A-Z]{2,}){1,2}$/.test(text)

/** Of the lines at the top, the one in the largest letters that can be a name. */
function findName(lines: TextLine[]): string {
  const pieces = lines
    .slice(0, 12)
    .flatMap(({ text, size }) =>
      text
        .replace(PHONE, '\t')
        .replace(EMAIL, '\t')
        .split(SEPARATED)
        .map((piece) => ({ text: piece.trim(), size })),
    )
    .filter(
      ({ text }) => isName(text) && !/简历|先生|女士|男|女|大学|学院|resume|curriculum/i.test(text),
    )
  const [best] = pieces.toSorted((a, b) => b.size - a.size)
  return best ? (/\p{Script=Han}/u.test(best.text) ? best.text.replace(/\s/g, '') : best.text) : ''
}

/** Years and months as a day can be told: "2003.06" stays without one. */
function readBirth(text: string): string {
  const [year, month, day] = text.match(/\d+/g) ?? []
  if (!year || year.length !== 4) return ''
  return [year, month, day]
    .filter(Boolean)
    .map((part) => part!.padStart(2, '0'))
    .join('-')
}

export const splitList = (text: string) =>
  text
    .split(/[、,，;；/|\t]|\s{2,}/)
    .map((piece) => piece.trim())
    .filter(Boolean)

/** `top` are the lines about the person, `all` the whole résumé, where contacts may stand anywhere. */
export function readPerson(top: TextLine[], all: TextLine[]) {
  const whole = all.map(({ text }) => text).join('\n')
  const told: Record<string, string> = {}
  for (const { text } of all) {
    for (const piece of text.split(SEPARATED)) {
      const found = readLabel(piece)
      if (found) told[found.label] ??= found.value
    }
  }
  const { city = '', hobbies = '', position = '', ...known } = told
  const alone = top
    .flatMap(({ text }) => text.split(/[\t|｜/]|\s{2,}/))
    .map((piece) => piece.trim())
  const phone = PHONE.exec(whole)?.[1]?.replace(/\D/g, '')
  return {
    basic_info: {
      ...known,
      name: known['name'] ?? findName(top.length > 0 ? top : all),
      gender:
        /^[男女]/.exec(known['gender'] ?? '')?.[0] ?? alone.find((piece) => /^[男女]$/.test(piece)),
      date_of_birth: readBirth(known['date_of_birth'] ?? ''),
      phone_number: phone ?? '',
      email: EMAIL.exec(whole)?.[0],
      political_affiliation:
        known['political_affiliation'] ??
        alone.find((piece) => /^(中共党员|中共预备党员|共青团员|群众)$/.test(piece)),
      expected_work_cities: splitList(city),
    },
    position,
    hobbies: splitList(hobbies),
  }
}

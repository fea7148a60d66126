import { splitList } from './lists'
import type { TextLine } from './text-line'
import { isPost } from './titles'

const PHONE = /(?:\(?(?:\+|00)?86\)?[\s-]*)?(1[3-9]\d(?:[\s-]?\d){8})(?!\d)/
const EMAIL = /[\w.+-]+@[\w-]+(?:\.[\w-]+)+/
const SEPARATED = /[\t|｜;；]|\s{2,}|\s[·•]\s|(?<!(?:职位|岗位|职业|方向|意向)[:：][^:：]*) \/ /
/** Between the two names of "Lucy Wang 王露西". */
const SCRIPTS_MEET =
  /(?<=\p{Script=Han}) (?=\p{Script=Latin})|(?<=\p{Script=Latin}) (?=\p{Script=Han})/u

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
  school: /^(毕业院校|毕业学校|学校|院校)$/,
  major: /^(专业|所学专业)$/,
  level: /^(学历|最高学历)$/,
  position:
    /^((求职|应聘|意向|期望|目标)(意向|目标|岗位|职位|职业|方向)|objective|targetposition)$/,
  city: /^(期望|意向|目标|求职)?(工作)?(城市|地点|地区)$/,
  phone_number: /^(联系)?(电话|手机|方式)(号码)?$|^(tel|phone|mobile)$/,
  email: /^(电子)?(邮箱|邮件|邮箱地址)$|^e?mail$/,
  hobbies: /^(兴趣爱好|爱好|interests)$/,
}

interface Labelled {
  label: string
  value: string
}

/** Which fact about a person a text asks for. */
export function findLabel(text: string): string | undefined {
  const bare = text.replace(/[^\p{Letter}]/gu, '').toLowerCase()
  return Object.keys(labels).find((name) => labels[name]?.test(bare))
}

/** "现居：成都", or "现居 成都" where a line says nothing else. */
function readLabel(piece: string): Labelled | null {
  const found =
    /^([^:：]{1,16})[:：]\s*(.+)$/.exec(piece.trim()) ??
    /^(\p{Script=Han}{2,6}) (\S+)$/u.exec(piece.trim())
  const label = found?.[1] && findLabel(found[1])
  return label && found?.[2] ? { label, value: found[2].trim() } : null
}

/** Tables put what is asked and what is answered into cells of their own. */
function readCells(pieces: string[]): Labelled[] {
  return pieces.flatMap((piece, at) => {
    const label = findLabel(piece)
    const value = pieces[at + 1]
    return label && value && !findLabel(value) ? [{ label, value }] : []
  })
}

/** "性别：男 年龄：23" are two things, too. */
const piecesOf = (text: string) =>
  text
    // In a table's cell a slash parts what is alike.
    .split(text.includes('\t') ? /[\t|｜;；]/ : SEPARATED)
    .flatMap((piece) => piece.split(/\s(?=[\p{Letter} -]{1,8}[:：](?!\/\/))/u))
    .map((piece) => piece.trim())
    .filter(Boolean)

function readTold(lines: TextLine[]): Record<string, string> {
  const told: Record<string, string> = {}
  for (const { text } of lines) {
    const pieces = piecesOf(text)
    for (const found of [...pieces.map(readLabel), ...readCells(pieces)]) {
      if (found) told[found.label] ??= found.value
    }
  }
  return told
}

const PARTY = /^(中共党员|中共预备党员|预备党员|共青团员|团员|群众)$/

const isName = (text: string) =>
  /^[\u4e00-\u9fa5]{2,4}$|^[\u4e00-\u9fa5]+·[\u4e00-\u9fa5]+$/.test(text.replace(/\s/g, '')) ||
  /^[A-Z][A-Za-z]+([ -][A-Z][A-Za-z]*\.?){1,3}$/.test(text.replace(/ \([A-Z][a-z]+\)/, ''))

/** Of the lines at the top, the one in the largest letters that can be a name. */
function findName(lines: TextLine[]): string {
  const pieces = lines
    .slice(0, 12)
    .flatMap(({ text, size }) =>
      text
        .replace(PHONE, '\t')
        .replace(EMAIL, '\t')
        .replace(/\s[男女](?=\s|$)/g, '\t')
        .split(SEPARATED)
        .flatMap((piece) => piece.split(SCRIPTS_MEET))
        // "林晓彤 新媒体运营": the name comes first.
        .flatMap((piece) => (isName(piece.trim()) ? piece : piece.trim().split(' ')))
        .map((piece) => ({ text: piece.trim(), size })),
    )
    .filter(
      ({ text }) =>
        isName(text) &&
        !findLabel(text) &&
        !/简历|先生|女士|男|女|大学|学院|resume|curriculum/i.test(text),
    )
  // A long name in large letters may go on in the next line.
  const withRest = ({ text, size }: { text: string; size: number }) => {
    const at = lines.findIndex((line) => line.text === text && (line.room ?? Infinity) < 1)
    const next = at < 0 ? undefined : lines[at + 1]
    const goesOn = next?.size === size && /·/.test(text) && /^\p{Script=Han}{1,4}$/u.test(next.text)
    return { text: goesOn ? text + next.text : text, size }
  }
  const isChinese = (text: string) => /\p{Script=Han}/u.test(text)
  const [best] = pieces
    .map(withRest)
    .toSorted((a, b) => b.size - a.size || Number(isChinese(b.text)) - Number(isChinese(a.text)))
  const name = best?.text ?? ''
  return isChinese(name) ? name.replace(/\s/g, '') : name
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

/** An address too long for its column goes on in the next line. */
const withWholeAddresses = (lines: TextLine[]) =>
  lines.reduce((text, line, at) => {
    const before = lines[at - 1]
    const goesOn =
      before?.room !== undefined &&
      before.room < 1 &&
      /@[\w.-]*$/.test(before.text) &&
      /^[\w.-]+$/.test(line.text) &&
      !PHONE.test(line.text)
    return text + (goesOn ? '' : '\n') + line.text
  }, '')

/** A person may introduce themselves before the first heading. */
const findIntroduction = (top: TextLine[]) =>
  top.filter(
    ({ text }) =>
      /\p{Script=Han}{4,}.*[，。]|([a-z]+ ){6}/iu.test(text) && !/[:：\t|｜@]/.test(text),
  )

/** `top` are the lines about the person, `all` the whole résumé, where contacts may stand anywhere. */
export function readPerson(top: TextLine[], all: TextLine[]) {
  const whole = withWholeAddresses(all)
  const { city = '', hobbies = '', position = '', school, major, level, ...known } = readTold(all)
  const alone = top
    .flatMap(({ text }) => text.split(/[\t|｜/]|\s{2,}|\s[·•]\s/))
    .map((piece) => piece.trim())
  const phone = PHONE.exec(whole)?.[1]?.replace(/\D/g, '')
  const stated = alone.find((piece) => isPost(piece) && !PARTY.test(piece))
  return {
    basic_info: {
      ...known,
      name: known['name'] ?? findName(top.length > 0 ? top : all),
      gender:
        /^[男女]/.exec(known['gender'] ?? '')?.[0] ?? alone.find((piece) => /^[男女]$/.test(piece)),
      date_of_birth: readBirth(
        known['date_of_birth'] ??
          alone.find((piece) => /^\d{4}年\d+月(\d+日)?(出?生)$/.test(piece)) ??
          '',
      ),
      phone_number: phone ?? '',
      email: EMAIL.exec(whole)?.[0],
      political_affiliation:
        known['political_affiliation'] ?? alone.find((piece) => PARTY.test(piece)),
      expected_work_cities: splitList(city),
    },
    position: position || (stated ?? ''),
    /** Forms ask for the last school beside the person. */
    schooling: { school, major, education_level: level },
    hobbies: splitList(hobbies),
    introduction: findIntroduction(top),
  }
}

import { splitList } from './lists'
import { isPlace } from './places'
import type { TextLine } from './text-line'

const PHONE = /(?:\(?(?:\+|00)?86\)?[\s-]*)?(1[3-9]\d(?:[\s-]?\d){8})(?!\d)/
const EMAIL = /[\w.+-]+@[\w-]+(?:\.[\w-]+)+/
const SEPARATED =
  /[\t|｜;；]|\s{2,}|\s[·•]\s|(?<!(?:职位|岗位|职业|方向|意向|城市|地[点区])[:：][^:：]*) \/ /
/** "求职", "期望", "想找的": how a wish begins. */
const WISH =
  '(?:求职|应聘|应征|申请|竞聘|报考|投递|意向|意愿|目标|期望|希望|理想|想(?:[找做去]|应聘)|拟|首选|可接受|接受)(?:从事|工作|就业)?的?'
const JOB = '(?:学科|意向|目标|岗位?|工种|职位|职业|方向|工作|职务|职能)'
const TOWN = '(?:城市|地点|地区|地域|区域|地|省市)'

/** What labels in front of a colon stand for. */
const labels: Record<string, RegExp> = {
  name: /^(中文)?(姓名|名字|name|fullname)$/,
  gender: /^(性别|gender|sex)$/,
  date_of_birth: /^(出生(年月日?|日期|时间)?|生日|dateofbirth|birthday|dob)$/,
  ethnicity: /^(民族)$/,
  political_affiliation: /^(政治面[貌目]|党派)$/,
  hometown: /^(籍贯|户籍|户口|户籍地|户籍所在地|户口所在地|生源地|家乡)$/,
  current_residence: new RegExp(
    `^((现在|目前|当前|现|常|所)?(居|住|居住|所在|常住)(住?于)?${TOWN}?(址|城市)?|城市|地区|坐标|base|location|address|city|based(in)?|currentcity)$`,
  ),
  wechat: /^(微信(号)?|wechat)$/,
  qq: /^(qq(号|号码)?)$/,
  homepage: /^(个人主页|博客|主页|网站|github|website|homepage|linkedin)$/,
  school: /^(毕业院校|毕业学校|就读院校|就读学校|学校|院校)$/,
  major: /^(专业|所学专业)$/,
  level: /^(学历|最高学历)$/,
  position: new RegExp(
    `^(${WISH}${JOB}+|(?:希望|期望|意向|拟|想)从事(的?${JOB})?|求职|想?应聘|意向|目标|objective|jobobjective|careerobjective|target(position|role|job)|desiredposition|positionappliedfor)$`,
  ),
  city: new RegExp(
    `^(${WISH}(工作|就业)?${TOWN}|工作${TOWN}|地点|preferred(city|location)|desiredlocation)$`,
  ),
  phone_number:
    /^(联系|移动|手机|个人)?(电话|手机|方式)(号码?)?$|^(tel|telephone|phone|phonenumber|mobile|cell)$/,
  email: /^(电子|个人|联系)?(邮箱|邮件|邮箱地址|信箱|邮址)$|^e?mail(address)?$/,
  hobbies: /^(兴趣爱好|兴趣|爱好|interests|hobbies)$/,
}

interface Labelled {
  label: string
  value: string
}

/** Which fact about a person a text asks for. */
export function findLabel(text: string): string | undefined {
  const bare = text.replace(/[^\p{Letter}]/gu, '').toLowerCase()
  const chinese = bare.replace(/[^\p{Script=Han}]/gu, '')
  const find = (words: string) => Object.keys(labels).find((name) => labels[name]?.test(words))
  return find(bare) ?? (chinese ? find(chinese) : undefined)
}

/** "现居合肥", "意向北京", "坐标杭州": a town right behind what asks for one. */
function readTown(piece: string): Labelled | null {
  for (let at = Math.min(piece.length - 2, 8); at > 1; at--) {
    const label = findLabel(piece.slice(0, at))
    const town = piece.slice(at).replace(/^[\s/]*(?:[在于]\s*)?/, '')
    const asked = label === 'position' ? 'city' : label
    if (/^(?:city|current_residence|hometown)$/.test(asked ?? '') && isPlace(town)) {
      return { label: asked!, value: town }
    }
  }
  return null
}

/** "现居：成都", or "现居 成都" where a line says nothing else. */
function readLabel(piece: string): Labelled | null {
  const found =
    /^([^:：▶►▸]{1,24})[:：▶►▸]\s*(.+)$/.exec(piece.trim()) ??
    /^(\p{Script=Han}{2,6})(?: \/)? (\S+)$/u.exec(piece.trim())
  const label = found?.[1] && findLabel(found[1])
  return label && found?.[2] ? { label, value: found[2].trim() } : readTown(piece.trim())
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
    // "期望地点 Location: 青岛" asks one thing in two languages.
    .flatMap((piece) =>
      piece.split(
        /(?<!^\p{Script=Han}{2,5}(?= \p{Script=Latin}))\s(?=(?:[\p{Script=Han} -]{1,8}|[A-Z][A-Za-z -]{0,12})[:：](?!\/\/))/u,
      ),
    )
    .map((piece) => piece.trim())
    .filter(Boolean)

function readTold(lines: TextLine[]): Record<string, string> {
  const told: Record<string, string> = {}
  for (const { text } of lines) {
    const pieces = piecesOf(text)
    const known = [...pieces.map(readLabel), ...readCells(pieces)]
    for (const found of known) if (found) told[found.label] ??= found.value
    // "求职意向：会计 | 合肥"
    const asks = pieces.findIndex((piece) => readLabel(piece)?.label === 'position')
    const town = asks < 0 ? undefined : pieces.slice(asks + 1).find(isPlace)
    if (town) told['city'] ??= town
  }
  return told
}

/** Years and months as a day can be told: "2003.06" stays without one. */
export function readBirth(text: string): string {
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

export const citiesOf = (text: string) =>
  text
    .split(/[/、,，;；|｜\s]+|(?<=\p{Script=Han}{2})[或和及](?=\p{Script=Han}{2})/u)
    .map((city) => city.replace(/(?:[（(].*|优先|均可|都可以?|及?周边|等地?)$/, ''))
    .filter(Boolean)

/** What a résumé says beside what it asks for; contacts may stand anywhere. `top` is about the person. */
export function readStated(top: TextLine[], all: TextLine[]) {
  const whole = withWholeAddresses(all)
  const { hobbies = '', position, city = '', school, major, level, ...known } = readTold(all)
  return {
    known,
    contacts: {
      phone_number: PHONE.exec(whole)?.[1]?.replace(/\D/g, '') ?? '',
      email: EMAIL.exec(whole)?.[0],
    },
    position,
    cities: citiesOf(city),
    /** Forms ask for the last school beside the person. */
    schooling: { school, major, education_level: level },
    hobbies: splitList(hobbies),
    introduction: findIntroduction(top),
  }
}

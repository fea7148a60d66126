import { splitList } from './lists'
import { hasSurname, isName } from './names'
import { isPlace, townOf } from './places'
import type { TextLine } from './text-line'
import { isDuty, isPost } from './titles'

const PHONE = /(?:\(?(?:\+|00)?86\)?[\s-]*)?(1[3-9]\d(?:[\s-]?\d){8})(?!\d)/
const EMAIL = /[\w.+-]+@[\w-]+(?:\.[\w-]+)+/
const SEPARATED =
  /[\t|｜;；]|\s{2,}|\s[·•]\s|(?<!(?:职位|岗位|职业|方向|意向|城市|地[点区])[:：][^:：]*) \/ /
/** Between the two names of "Lucy Wang 王露西". */
const SCRIPTS_MEET =
  /(?<=\p{Script=Han}) (?=\p{Script=Latin})|(?<=\p{Script=Latin}) (?=\p{Script=Han})/u

/** "求职", "期望", "想找的": how a wish begins. */
const WISH =
  '(?:求职|应聘|应征|申请|竞聘|报考|投递|意向|意愿|目标|期望|希望|理想|想(?:[找做去]|应聘)|拟|首选|可接受|接受)(?:从事|工作|就业)?的?'
const JOB = '(?:学科|意向|目标|岗位?|职位|职业|方向|工作|职务|职能)'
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

const PARTY =
  /^(?:中共|正式|预备|中共预备|共青|入党)*(?:党员|团员|群众|积极分子)(?:[（(]预备[）)])?$/

/** Of the lines at the top, the one in the largest letters that can be a name. */
function findName(lines: TextLine[]): string {
  const pieces = lines
    .slice(0, 12)
    .flatMap(({ text, size }) =>
      text
        .replace(PHONE, '\t')
        .replace(EMAIL, '\t')
        .replace(/[()（）](?=\p{Script=Han}|$)/gu, '\t')
        .replace(/[\s，,][男女](?=[\s，,]|$)/g, '\t')
        // "邹文博个人简历", "求职简历 - 邹文博" and "邹文博的简历" name somebody, too.
        .replace(/的?(?:个人|求职|中文|校招|应聘)*简\s*历(?:表)?|[-–—_](?=\p{Script=Han})/gu, '\t')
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
        !isPlace(text) &&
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
    .toSorted(
      (a, b) =>
        Number(hasSurname(b.text)) - Number(hasSurname(a.text)) ||
        b.size - a.size ||
        Number(isChinese(b.text)) - Number(isChinese(a.text)),
    )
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

/** What stands beside a wished-for post and tells of something else. */
const isCondition = (text: string) =>
  /到岗|外派|出差|薪|面议|元|\d\s*k|全职|不限|应届|\d{4}届|在校|每周|均可|优先|^实习$/i.test(text)

interface Wish {
  position: string
  cities: string[]
}

/** "产品经理 | 杭州 | 随时到岗" as a post and towns. */
function readWish(text: string): Wish {
  const parts = text.split(/(\s*[|｜/，,、;；·()（）\t]\s*|\s+)/)
  const isOther = (part: string) => isPlace(part) || isCondition(part)
  const others = parts.filter(isOther)
  const kept = parts.filter((part) => !isOther(part)).join('')
  const position = others.length === 0 ? text : kept.replace(/\(\)|（）/g, '')
  return {
    position: position.replace(/^[\s|｜/，,、;；·]+|(?:\s*岗位)?[\s|｜/，,、;；·]*$/g, ''),
    cities: others.filter(isPlace),
  }
}

/** "我叫马海龙，20 岁" */
const INTRODUCED = /(?:^|\n)我(?:叫|是)(\p{Script=Han}{2,4})(?=[，,。\s])/u

/** "想找一份品牌策划的工作" */
const SEEKS =
  /(?:想找|想做|寻找?求?|希望从事|期待|应聘|谋求)(?:一[份个])?(?!的)(.{2,14}?)(?:的|相关|方面)*(?:工作|岗位|职位|实习)(?=[，。,\s]|$)|想应聘(.{2,10}?)(?=[，。,])/

const WISHED = /^(?:工作|就业)?(?:意向|目标|岗位|职位|职业|方向|工作|岗位名称|职位名称)$/

/** Under a heading of its own a wish needs fewer words: "岗位：会计 城市：合肥 薪资：面议". */
function readIntention(lines: TextLine[]): Wish {
  const wishes = lines
    .flatMap(({ text }) => piecesOf(text))
    .map((piece): Wish => {
      const [, label = '', value = ''] = /^([^:：]{1,12})[:：]\s*(.+)$/.exec(piece) ?? []
      if (!label) return readWish(piece)
      if (/城市|地[点区域]/.test(label)) return { position: '', cities: citiesOf(value) }
      const isPosition = WISHED.test(label) || findLabel(label) === 'position'
      return isPosition ? readWish(value) : { position: '', cities: [] }
    })
  return {
    position: wishes
      .map(({ position }) => position)
      .filter(Boolean)
      .join(' '),
    cities: wishes.flatMap(({ cities }) => cities),
  }
}

const citiesOf = (text: string) =>
  text
    .split(/[/、,，;；|｜\s]+|(?<=\p{Script=Han}{2})[或和及](?=\p{Script=Han}{2})/u)
    .map((city) => city.replace(/(?:[（(].*|优先|均可|都可以?|及?周边|等地?)$/, ''))
    .filter(Boolean)

/** A town alone in the lines about how to reach somebody is where they live. */
function findTown(top: TextLine[]): string | undefined {
  for (const { text } of top) {
    const pieces = text
      .split(/[\t|｜/⋄•·]|\s{2,}|\s-\s/)
      .map((piece) => piece.replace(/^[^\p{L}\d]+|\s+$/gu, ''))
    const asks = pieces.some((piece) => readLabel(piece)?.label === 'position')
    const town = pieces.find((piece, at) => isPlace(piece) && !findLabel(pieces[at - 1] ?? ''))
    if (town && !asks) return town
  }
  return undefined
}

/** "工艺工程师 | 宁波": a post and towns say what somebody looks for. */
function isWish({ text }: TextLine): boolean {
  const pieces = text.split(/[\t|｜/·•]/).map((piece) => piece.trim())
  const isWork = (piece: string) => isPost(piece) || isDuty(piece)
  return (
    pieces.some(isWork) &&
    pieces.some(isPlace) &&
    pieces.every((piece) => isWork(piece) || isPlace(piece))
  )
}

/** "记者/编辑" */
const isPairOfPosts = ({ text }: TextLine) =>
  /^[^/]+\/[^/]+$/.test(text) && text.split('/').every(isPost)

/**
 * `top` are the lines about the person, `asked` those about the post they look for, `all` the whole
 * résumé, where contacts may stand anywhere.
 */
export function readPerson(top: TextLine[], asked: TextLine[], all: TextLine[]) {
  const wished = [...asked, ...top.filter(isWish)]
  const whole = withWholeAddresses(all)
  const { city = '', hobbies = '', position = '', school, major, level, ...known } = readTold(all)
  const alone = top
    .flatMap(({ text }) => text.split(/[\t|｜/]|\s{2,}|\s[·•–—-]\s/))
    .map((piece) => piece.replace(/^(?:岗位|职位|方向)[:：]/, '').trim())
  const phone = PHONE.exec(whole)?.[1]?.replace(/\D/g, '')
  const stated =
    top.find(isPairOfPosts)?.text ??
    alone.find((piece) => isPost(piece) && !PARTY.test(piece)) ??
    alone.find(isDuty)
  const sought = top.flatMap(({ text }) => SEEKS.exec(text)?.slice(1).find(Boolean) ?? [])[0]
  const wish = position || sought ? readWish(position || sought!) : readIntention(wished)
  return {
    basic_info: {
      ...known,
      name:
        known['name']?.replace(/\s*[（(].*[)）]$/, '') ??
        (INTRODUCED.exec(whole)?.[1] || findName(top.length > 0 ? top : all)),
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
      current_residence: townOf(known['current_residence'] ?? findTown(top) ?? '') || undefined,
      expected_work_cities: city ? citiesOf(city) : wish.cities,
    },
    position: wish.position || (stated ?? ''),
    /** Forms ask for the last school beside the person. */
    schooling: { school, major, education_level: level },
    hobbies: splitList(hobbies),
    introduction: findIntroduction(top),
  }
}

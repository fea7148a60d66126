import type { Headings } from './made-headings'
import { putIntroduction } from './made-introduction'
import type { Cell } from './made-line'
import { createWish, type Wish } from './made-wish'
import type { Maker } from './maker'
import { phrases, words } from './words/lists'
import * as people from './words/people'
import { majors } from './words/schools'

/** What is asked, and the answer. */
type Answer = [question: string, cell: Cell]

const TITLES = phrases(
  '个人简历 | 求职简历 | RESUME | 简历 | 个 人 简 历 | Curriculum Vitae | 应聘登记表',
)
const REMARKS = phrases(
  '身高 181 cm | 体重 62 kg | 24 岁 | 已婚 | 独生子女 | 团支书 | B 型血 | 走读 | 退役军人 | 可全国调动 | 可随时到岗 | 1年工作经验 | 应届生 | 2025届 | 离职-随时到岗 | 未婚 | 身高 175cm | 健康 | 硕士 | 本科',
)
const GREETINGS = [
  '你好，我是',
  'Hi，我是',
  '大家好，我叫',
  '您好！我是',
  'Hello, 我是',
  '我是',
  '我叫',
]
const MOTTOS = phrases(
  '把复杂的事情讲简单 | 用数据讲故事的人 | 认真做饭，认真写代码 | Keep moving | 热爱可抵岁月漫长 | 一个爱刨根问底的人 | Less is more.',
)
const MAJOR_ENDS = ['', '', '专业', '（商务方向）', '本科', ' 2025届', '应届毕业生']
const LIVES_AT = words('人在 现在 住 现居 目前在 坐标 家在')
const WOULD_GO = words(
  '，愿意去 ，想去 ，能去 ；可去 ，也考虑 ，接受 ，希望到 ，优先 ，可到 ，可以去 ，期望在 ，也可以到',
)
const FORM_QUESTIONS = words('身高/体重： 健康状况： 婚姻状况： 身高： 照片：')
const FORM_ANSWERS = words('175cm/65kg 良好 未婚 168cm 照片')
const QUESTIONS_IN_ENGLISH = [' Tel', ' Born', '/Email', ' City', ' Target', ' Sex']

const linkIn = ({ int, pick }: Maker['dice']) =>
  pick(['GitHub：', '作品集：', '个人主页：', '', 'Blog: ', '知乎：', 'LinkedIn: ']) +
  pick(['github.com/', 'https://www.behance.net/', 'www.', 'linkedin.com/in/']) +
  pick(['chen', 'lin', 'studio', 'me']) +
  String(int(1, 999)) +
  pick(['', '.cn', '.com'])

const FOREIGN = [
  ['Date of birth: ', '12 May 2003'],
  ['Born: ', 'June 2001'],
  ['Nationality: ', 'Chinese'],
  ['Gender: ', 'Female'],
  ['WhatsApp: ', '+86 15900001234'],
].map(([question = '', text = '']): Answer => [question, { name: 'o', text }])

/** Who somebody is: the facts, as each of them may be asked for. */
function createFacts({ dice, isEnglish, name, names, translator }: Maker) {
  const { chance, int, pick, shuffle } = dice
  const [year, month, day] = [int(1994, 2005), int(1, 12), int(1, 28)]
  const two = (value: number) => String(value).padStart(2, '0')
  const birth = pick([
    `${year}.${month}`,
    `${year}年${month}月`,
    `${year}-${two(month)}-${two(day)}`,
    `${year}/${two(month)}`,
    `${year}年${month}月${day}日`,
    `${year}.${two(month)}.${two(day)}`,
    `${year}/${month}/${day}`,
  ])
  const [province, town] = [pick(people.provinces), pick(people.towns)]
  const live = names.town()
  const cells = {
    name: { name: 'name', text: name },
    gender: { name: 'gender', text: pick(['男', '女']) },
    birth: { name: 'birth', text: birth },
    home: { name: 'home', text: pick([town, province + town, `${province}省${town}市`]) },
    live: { name: 'live', text: live },
  }

  function address(): string {
    if (chance(0.05)) {
      const whole = `${pick(people.provinces)}省${live}${live.endsWith('市') ? '' : '市'}`
      return whole + pick(people.districts) + pick(people.roads) + pick(['街道', '', '校区'])
    }
    if (chance(0.08)) return live + pick(['', ' ', ' · ']) + pick(people.shortDistricts)
    if (chance(0.2)) return live + pick(people.districts)
    if (chance(0.88)) return live
    const street = `${pick(people.roads)} ${int(1, 900)} 号`
    return live + (live.endsWith('市') ? '' : '市') + pick(people.districts) + street
  }

  /** Forms ask for the last school beside the person. */
  const inForm = (): Answer[] => [
    [pick(words('毕业院校： 学校： 毕业学校：')), { name: 'school', text: names.school() }],
    ['专业：', { name: 'major', text: pick(majors) }],
    ['学历：', { name: 'level', text: pick(['本科', '大专', '硕士']) }],
    [pick(FORM_QUESTIONS), { name: 'o', text: pick(FORM_ANSWERS) }],
  ]

  function about(): Answer[] {
    if (isEnglish) return chance(0.3) ? shuffle(FOREIGN).slice(0, int(1, 3)) : []
    const homeAsked = pick(['籍贯：', '户籍：', '生源地：', '籍贯 ', '祖籍：'])
    const livesAt = translator.isTwice
      ? ['现居 Based in ', '住址 Address: ', '现居 City ', '所在地 Location ', '']
      : [...words('现居： 现居地： 所在城市： 住址： 现住： 现居住地：'), '']
    const all: Answer[] = [
      [pick(['性别：', '']), cells.gender],
      chance(0.2)
        ? ['', { ...cells.birth, remark: pick(['出生', '生', '（属马）']) }]
        : [pick(['出生年月：', '出生日期：', '生日：', '']), cells.birth],
      chance(0.2)
        ? ['', { ...cells.home, remark: '人' }]
        : chance(0.15)
          ? ['', { name: 'home', text: province + town }]
          : [homeAsked, cells.home],
      [pick(livesAt), { name: 'live', text: address() }],
      [pick(['民族：', '']), { name: 'nation', text: pick(people.nations) }],
      [pick(['政治面貌：', '']), { name: 'party', text: pick(people.parties) }],
      ['年龄：', { name: 'o', text: `${int(20, 30)}岁` }],
      ['', { name: 'o', text: pick(REMARKS) }],
      ['微信：', { name: 'o', text: `wx${int(100, 99999)}` }],
    ]
    if (chance(0.2)) all.push(['', { name: 'major', text: pick(majors) + pick(MAJOR_ENDS) }])
    return shuffle([...all, ...(chance(0.15) ? inForm() : [])]).slice(0, int(0, 9))
  }

  const digits = `1${pick(['3', '5', '7', '8'])}${int(100000000, 999999999)}`
  const [first, second, third] = [digits.slice(0, 3), digits.slice(3, 7), digits.slice(7)]
  const phone = chance(0.75)
    ? digits
    : pick([
        `${first}-${second}-${third}`,
        `${first} ${second} ${third}`,
        `+86 ${digits}`,
        `(+86) ${first}-${second}-${third}`,
        `+86-${digits}`,
      ])
  const account = pick(['zhang', 'li', 'hello', 'wx', 'chenyu', 'abc']) + int(1, 9999)
  const email = `${account}@${pick(words('qq.com 163.com gmail.com mail.example stu.edu.cn'))}`
  const asksPhone = isEnglish
    ? ['', 'Phone: ', 'Tel: ']
    : ['电话：', '手机：', '', '联系电话：', 'Tel: ', '☎ ']
  const asksEmail = isEnglish ? ['', 'Email: '] : ['邮箱：', '', '电子邮箱：', 'E-mail：']
  const contacts = (): Answer[] => [
    [pick(asksPhone), { name: 'o', text: phone }],
    [pick(asksEmail), { name: 'o', text: email }],
    ...(isEnglish && chance(0.6) ? [['', cells.live] satisfies Answer] : []),
    ...(chance(0.1) ? [['', { name: 'o', text: linkIn(dice) }] satisfies Answer] : []),
  ]
  return { cells, about, contacts, phone, email }
}

export function createPerson(maker: Maker, headings: Headings) {
  const { dice, isEnglish, name, names, sheet, translator } = maker
  const { chance, int, pick } = dice
  const facts = createFacts(maker)
  const wish: Wish | null = chance(0.6) ? createWish(maker) : null
  const isWishHere = wish !== null && chance(0.6)
  const named: Cell = { name: 'name', text: name }

  /** "我叫李明，男，2003年生，安徽合肥人，现居上海" */
  function introduce() {
    if (chance(0.3)) {
      const own = pick(GREETINGS) + name
      sheet.put('person', 't', own + pick(['', '', '。', '！', '，']), [named], sheet.looks.ofName)
      if (chance(0.5)) {
        putFacts(true)
        return
      }
    }
    putIntroduction(maker, facts, isWishHere ? wish : null)
  }

  function aliasIn(): Cell[] {
    if (isEnglish || !chance(translator.isTwice ? 0.7 : 0.1)) return []
    const text = names.english.person().replace(/ \(.*?\)|,/g, '')
    return [{ name: 'alias', text: chance(0.25) ? text.split(' ')[0]! : text }]
  }

  /** Job boards sum up what somebody did last. */
  function putLastJob() {
    const [post, org] = [`职位：${pick(['', '\t'])}${names.post()}`, `公司：${names.employer()}`]
    if (chance(0.5))
      sheet.put('person', 't', pick(['最近工作', '当前状态', '最近一份工作', '概要']))
    const parts = dice.shuffle([post, org, `行业：${pick(people.industries)}`, '在职，考虑机会'])
    sheet.put('person', 't', parts.slice(0, int(2, 4)).join('\t'))
  }

  /** The name in large letters, now and then with the post that somebody looks for beside it. */
  function putName(beside: Wish | null) {
    if (beside && chance(0.25)) {
      sheet.put('wish', 't', beside.post.text, [beside.post])
      sheet.put('person', 't', name, [named], sheet.looks.ofName)
      return
    }
    const own = chance(0.1) ? name.split('').join(' ') : name
    const alias = aliasIn()
    const gap = pick([' ', ' ', ' / ', '\t', '（'])
    const isBelow = alias.length > 0 && chance(0.35)
    const onLine = isBelow ? [] : alias
    const whole = own + (onLine[0] ? gap + onLine[0].text + (gap === '（' ? '）' : '') : '')
    const text = beside
      ? whole + pick(['\t', ' ', ' | ']) + beside.post.text + beside.remark
      : whole
    const cells = [{ name: 'name', text: own }, ...onLine, ...(beside ? [beside.post] : [])]
    sheet.put('person', 't', text, cells, sheet.looks.ofName)
    if (isBelow) sheet.put('person', 't', alias[0]!.text, alias)
    if (!isEnglish && chance(0.03)) putLastJob()
  }

  /** "会计（合肥）", or a post and a town each by itself. */
  function wishAnswers({ post, city, asksPost, asksTown }: Wish): Answer[] {
    const towns = Array.from({ length: int(1, 3) }, names.town).join(pick(['、', '、', '/', ' ']))
    const town = { name: 'city', text: towns }
    if (chance(0.12)) {
      const text = `${post.text}（${town.text}）`
      return [[asksPost, { name: 'wish', text, inner: [post, town] }]]
    }
    return [[asksPost, post], ...(chance(0.4) ? [[asksTown, city] satisfies Answer] : [])]
  }

  const inTwoLanguages = (question: string) =>
    translator.isTwice && question.length > 1
      ? question.replace(/(?=[：:])/, pick(QUESTIONS_IN_ENGLISH))
      : question

  function putAnswers(answers: Answer[]) {
    const perLine = pick([1, 2, 2, 3, 4, 6])
    const separators = ['\t', '\t', ' | ', '｜', ' ｜ ', ' · ', ' / ', '，', '  ']
    const isForm = chance(0.2)
    const separator = isForm ? '\t' : pick(separators)
    for (let at = 0; at < answers.length; at += perLine) {
      const row = answers.slice(at, at + perLine)
      const isWish = row.every(([, cell]) => cell.name === 'wish' || cell.name === 'city')
      const texts = row.map(([question, cell]) => {
        const asked = inTwoLanguages(question)
        if (isForm && asked) return `${asked.replace(/[：:]\s*$/, '')}\t${cell.text}`
        return asked + cell.text + (cell.remark ?? '')
      })
      const cells = row.map(([, cell]) => cell)
      sheet.put(isWish ? 'wish' : 'person', 't', texts.join(separator), cells)
    }
  }

  /** "人在合肥，愿意去南京、苏州" */
  function putTowns() {
    const { live } = facts.cells
    const towns = Array.from({ length: int(1, 3) }, names.town).join(pick(['、', '、', '/', '或']))
    const text =
      pick(LIVES_AT) + live.text + pick(WOULD_GO) + towns + pick(['', '', '发展', '上班'])
    sheet.put('person', 't', text, [live, { name: 'city', text: towns }])
  }

  function putFacts(isNamed = false) {
    const isNameAlone = isNamed || chance(0.75)
    const beside = isNameAlone && !isNamed && isWishHere && chance(0.3) ? wish : null
    if (isNameAlone && !isNamed) putName(beside)
    if (isNameAlone && chance(0.05)) sheet.put('person', 't', pick(MOTTOS))
    if (!isEnglish && chance(0.04)) putTowns()
    const isBrief = isWishHere && !beside && chance(isNameAlone ? 0.4 : 0.1)
    if (isBrief) wish.putBrief()
    const [about, contacts] = [facts.about(), facts.contacts()]
    const answers = chance(0.5) ? [...about, ...contacts] : [...contacts, ...about]
    if (!isNameAlone) answers.unshift([pick(['姓名：', '', '姓名：', '姓    名：']), named])
    const isAsked = isWishHere && !beside && !isBrief
    if (isAsked && !isEnglish) {
      const at = chance(0.5) ? answers.length : int(0, answers.length)
      answers.splice(at, 0, ...wishAnswers(wish))
    } else if (isAsked && chance(0.5)) {
      sheet.put('wish', 't', wish.post.text, [wish.post])
    }
    putAnswers(answers)
  }

  const isWishLast = wish !== null && !isWishHere && chance(0.15)

  function putTitle() {
    if (isEnglish || chance(0.7)) {
      sheet.put('person', 't', pick(TITLES), [], sheet.looks.ofName)
      return
    }
    const title = pick([`${name}的简历`, `${name} 个人简历`, `个人简历 - ${name}`, `简历｜${name}`])
    sheet.put('person', 't', title, [named], sheet.looks.ofName)
  }

  return {
    putName: () => sheet.put('person', 't', name, [named], sheet.looks.ofName),
    /** Some say at the very end what they look for. */
    putLast() {
      if (!isWishLast) return
      const [[asks, cell] = ['', wish.post]] = wishAnswers(wish)
      sheet.put('wish', 't', asks + cell.text, [cell])
    },
    /** Behind a letter it has to be said what follows. */
    putAll(isBehindLetter = false) {
      if (chance(isBehindLetter ? 0.6 : 0.2)) putTitle()
      if (!isEnglish && chance(0.11)) introduce()
      else putFacts()
      if (!wish || isWishHere || isWishLast) return
      headings.put('wish')
      wish.putAll()
    },
  }
}

export type Person = ReturnType<typeof createPerson>

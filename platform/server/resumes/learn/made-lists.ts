import type { Topic } from '@/platform/server/resumes/naming/name-lines'
import type { Dice } from './dice'
import type { Maker } from './maker'
import { withNumbers } from './points'
import { claims, hobbies, listedThings, papers, skills, tongues, traits } from './words/abilities'
import { english } from './words/english'
import { phrases, words } from './words/lists'
import { given, surnames } from './words/people'
import { things } from './words/projects'

/** What stands before each line of a list. */
export type Bullet = (at: number) => string

const joined = ({ dice, isEnglish }: Maker, items: string[]) =>
  items.join(isEnglish ? ', ' : dice.pick(['、', '、', '、', '，', ' / ', ' ', '；', ' | ']))

const putList = ({ sheet }: Maker, section: Topic, items: string[], bullet: Bullet) =>
  items.forEach((text, at) => sheet.putText(section, bullet(at) + text))

const ENGLISH_LABELS = ['Programming: ', 'Languages: ', 'Software: ', 'Tools: ']
const SKILL_LABELS = [
  ...words('编程语言： 软件： 办公软件： 设计工具： 语言： 工具： 技术： 专业能力： 框架：'),
  '',
]
const LEVELS = ['：熟练', ' 精通', '\t熟练', '（良好）', ' ★★★★']

function skillLine(maker: Maker): string {
  const { dice, isEnglish } = maker
  const { chance, int, pick, some } = dice
  if (!isEnglish && chance(0.25)) {
    const verb = pick(words('熟练使用 熟悉 掌握 精通 了解 能够使用 具备'))
    const more = pick(['', '等软件', `，能独立完成${pick(things)}`, '等工具'])
    return verb + joined(maker, some(skills, int(1, 4))) + more + pick(['', '。', '；'])
  }
  if (!isEnglish && chance(0.2)) {
    return (
      pick(tongues) +
      pick(['：', '（', ' ']) +
      pick(phrases('流利 | 母语 | 日常交流 | 熟练 | CET-6 530'))
    )
  }
  const label = pick(isEnglish ? ENGLISH_LABELS : SKILL_LABELS)
  return label + joined(maker, some(isEnglish ? english.skills : skills, int(2, 6)))
}

export function putSkills(maker: Maker, bullet: Bullet) {
  const { dice, isEnglish, sheet } = maker
  const { chance, int, pick, some } = dice
  const known = isEnglish ? english.skills : skills
  const style = int(0, 4)
  if (style === 0) {
    sheet.putText('skill', joined(maker, some(known, int(3, 8))))
    return
  }
  if (style > 1) {
    putList(
      maker,
      'skill',
      Array.from({ length: int(1, 5) }, () => skillLine(maker)),
      bullet,
    )
    return
  }
  for (const one of some(known, int(3, 7))) {
    sheet.put('skill', 't', one + (!isEnglish && chance(0.2) ? pick(LEVELS) : ''))
  }
}

export function putCertificates(maker: Maker, bullet: Bullet) {
  const { dice, dates, isEnglish, sheet } = maker
  const { chance, int, some } = dice
  const known = isEnglish ? english.tests : [...papers, ...papers, ...listedThings]
  const items = some(known, int(1, 6))
  if (chance(0.5)) {
    sheet.putText('cert', joined(maker, items))
    return
  }
  const dated = items.map((item) => (chance(0.25) ? `${dates.day()} ${item}` : item))
  putList(maker, 'cert', dated, bullet)
}

export function putHobbies(maker: Maker) {
  const { dice, isEnglish, sheet } = maker
  const items = dice.some(hobbies, dice.int(2, 5))
  sheet.putText('hobby', isEnglish ? 'Running, photography, hiking' : joined(maker, items))
}

const TRAIT_LABELS = words('沟通能力： 学习能力： 责任心： 团队协作：')

const traitsIn = (dice: Dice) =>
  dice
    .some(traits, dice.int(2, 5))
    .map((one) => (dice.chance(0.25) ? withNumbers(dice, dice.pick(claims)) : one))

export function putEvaluation(maker: Maker, bullet: Bullet) {
  const { dice, isEnglish, sheet } = maker
  const { chance, int, pick, some } = dice
  if (isEnglish) {
    sheet.putText('eval', some(english.traits, int(1, 3)).join(' '))
    return
  }
  const parts = traitsIn(dice)
  if (chance(0.7)) {
    sheet.putText('eval', `${parts.join(pick(['；', '，', '。']))}。`)
    return
  }
  const label = () => (chance(0.4) ? pick(TRAIT_LABELS) : '')
  putList(
    maker,
    'eval',
    parts.map((one) => label() + one + pick(['；', '。', ''])),
    bullet,
  )
}

const FAMILY_COLUMNS = [
  '姓名\t关系\t工作单位\t电话',
  '称谓\t姓名\t工作单位及职务',
  '关系\t姓名\t职业',
]

export function putFamily({ dice, names, sheet }: Maker) {
  const { chance, int, pick } = dice
  if (chance(0.6)) sheet.put('family', 'n', pick(FAMILY_COLUMNS))
  const gap = pick(['\t', '\t', ' '])
  for (const kin of pick([words('父亲 母亲'), words('父亲 母亲 弟弟'), words('父子 母子')])) {
    const work = pick(['务农', '个体', names.employer(), '退休'])
    const phone = chance(0.4) ? [`13${int(100000000, 999999999)}`] : []
    sheet.put('family', 't', [pick(surnames) + pick(given), kin, work, ...phone].join(gap))
  }
}

const REMARKS = words(
  '可提供推荐信 以上信息真实有效 作品集链接见首页 可随时到岗 服从调剂 本人承诺所填内容属实',
)

export const putOthers = ({ dice, isEnglish, sheet }: Maker) =>
  sheet.put('other', 't', isEnglish ? 'References available upon request' : dice.pick(REMARKS))

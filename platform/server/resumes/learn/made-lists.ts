import type { Topic } from '@/platform/server/resumes/naming/name-lines'
import type { Dice } from './dice'
import type { Bullet } from './made-abilities'
import type { Maker } from './maker'
import { withNumbers } from './points'
import { claims, hobbies, traits } from './words/abilities'
import { selfTold } from './words/deeds'
import { english } from './words/english'
import { words } from './words/lists'
import { given, surnames } from './words/people'

const joined = ({ dice, isEnglish }: Maker, items: string[]) =>
  items.join(isEnglish ? ', ' : dice.pick(['、', '、', '、', '，', ' / ', ' ', '；', ' | ']))

const putList = ({ sheet }: Maker, section: Topic, items: string[], bullet: Bullet) =>
  items.forEach((text, at) => sheet.putText(section, bullet(at) + text))

export function putHobbies(maker: Maker) {
  const { dice, isEnglish, sheet } = maker
  const items = dice.some(hobbies, dice.int(2, 5))
  sheet.putText('hobby', isEnglish ? 'Running, photography, hiking' : joined(maker, items))
}

const TRAIT_LABELS = words('沟通能力： 学习能力： 责任心： 团队协作：')

const traitsIn = (dice: Dice) =>
  dice
    .some(traits, dice.int(2, 5))
    .map((one) =>
      dice.chance(0.5) ? withNumbers(dice, dice.pick(dice.chance(0.4) ? claims : selfTold)) : one,
    )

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
  const columns = pick(FAMILY_COLUMNS)
  const last = sheet.lines.at(-1)
  // In forms the heading shares the line with the names of columns.
  if (last?.section === 'family' && last.role === 'H' && chance(0.35)) {
    last.line = { ...last.line, text: `${last.line.text}\t${columns}` }
  } else if (chance(0.6)) sheet.put('family', 'n', columns)
  const gap = pick(['\t', '\t', ' '])
  for (const kin of pick([words('父亲 母亲'), words('父亲 母亲 弟弟'), words('父子 母子')])) {
    const work = pick([
      '务农',
      '个体经营',
      names.employer(),
      `${names.employer()} ${names.post()}`,
      '退休',
    ])
    const phone = chance(0.4) ? [`13${int(100000000, 999999999)}`] : []
    sheet.put('family', 't', [pick(surnames) + pick(given), kin, work, ...phone].join(gap))
  }
}

const REMARKS = words(
  '可提供推荐信 以上信息真实有效 作品集链接见首页 可随时到岗 服从调剂 本人承诺所填内容属实',
)

export const putOthers = ({ dice, isEnglish, sheet }: Maker) =>
  sheet.put('other', 't', isEnglish ? 'References available upon request' : dice.pick(REMARKS))

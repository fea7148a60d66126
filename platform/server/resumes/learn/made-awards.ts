import type { Maker } from './maker'
import { awards as known } from './words/abilities'
import * as parts from './words/awards'
import { brands } from './words/employers'
import { english } from './words/english'
import { phrases, words } from './words/lists'
import { provinces, towns } from './words/people'
import { majors, schoolStarts } from './words/schools'

const CONTESTS = phrases(
  'Undergraduate Electronics Design | English Speaking | Business Plan | Mathematical Modeling | Robotics | Translation | Case | Moot Court | Photography | Startup Pitch | Public Policy',
)
const RANKS = phrases(
  'Second Prize | First Prize | Finalist | Gold Medal | Third Place | Runner-up | Honourable Mention | Silver Award',
)
const TITLES = phrases(
  'Best Delegate | Best Speaker | Finalist | Winner | Top 10% | Best Poster | Champion',
)
const EVENTS = phrases(
  'Asia Youth Forum | L’Oréal Brandstorm | HSBC Case Competition | City Debate Open | Global Water Hackathon | iGEM Jamboree',
)
const GRANTS = phrases(
  'Excellence Scholarship | Merit Scholarship | Travel Grant | Entrance Award | Dean’s Scholarship | Research Fellowship',
)

function englishAward({ dice: { chance, pick }, names }: Maker): string {
  if (chance(0.12)) return `${names.english.school()} ${pick(GRANTS)}`
  if (chance(0.4)) {
    const where = pick(['National', 'Provincial', 'University', 'Asia-Pacific', 'China'])
    const contest = `${pick(CONTESTS)} ${pick(['Contest', 'Competition', 'Challenge'])}`
    const whole = `${where} ${contest}`
    if (chance(0.35)) return `${pick(RANKS)}, ${whole}`
    return `${whole}${pick([', ', ' ', ' - '])}${pick(RANKS)}`
  }
  return chance(0.3) ? `${pick(TITLES)}, ${pick(EVENTS)}` : pick(english.awards)
}

const SERIES = words(
  'RoboMaster ACM-ICPC MathorCup iGEM CUPT CCF SAE Kaggle 第三届 第十二届 第十七届 “华为杯” CCPC MCM/ICM',
)
const ROUNDS = phrases(
  '亚洲区域赛 | 数学建模挑战赛 | 全国总决赛 | 机器人大赛 | C/C++ 大学 B 组 | 华东赛区 | 算法赛道 | 大学生方程式',
)

/** "第九届“瑞丰杯”湖南省大学生结构设计竞赛二等奖" */
function contestAward({ dice: { chance, int, pick } }: Maker): string {
  const number = chance(0.12)
    ? pick([`第${pick(words('三 五 九 十一 十四 二十'))}届`, `第 ${int(2, 40)} 届`])
    : ''
  const cup = chance(0.15) ? `“${pick(brands)}杯”` : ''
  const where = chance(0.3)
    ? pick(provinces) + pick(['省', '省大学生', ''])
    : pick(parts.contestStarts)
  const subject = chance(0.8) ? pick(parts.contests) : pick(majors).slice(0, 4)
  const round = chance(0.15) ? pick(['', ' ']) + pick(parts.contestRounds) : ''
  const gap = pick(['', '', '', '', ' ', '，', '（'])
  const whole = [
    number,
    ...pick([
      [cup, where],
      [where, cup],
    ]),
    subject,
    pick(parts.contestKinds),
  ].join('')
  return whole + round + gap + pick(parts.ranks) + (gap === '（' ? '）' : '')
}

/** "江南大学学业奖学金一等奖" */
const grant = ({ dice: { chance, pick }, names }: Maker): string =>
  (chance(0.25) ? names.school() : '') + pick(parts.grants) + pick(parts.grantEnds)

/** "泰州市优秀志愿者" */
const title = ({ dice: { chance, pick }, names }: Maker): string => {
  const giver = pick([
    `${pick(towns)}市`,
    `${pick(provinces)}省`,
    names.school(),
    pick(schoolStarts),
  ])
  return (chance(0.35) ? giver : '') + pick(parts.praise) + pick(parts.honoured)
}

function chineseAward(maker: Maker): string {
  const { chance, pick } = maker.dice
  if (chance(0.25)) return pick(known)
  if (chance(0.1)) {
    const where = pick(['（西安站）', '', '（高职组）', ' '])
    return pick(SERIES) + pick([' ', '', ' ']) + pick(ROUNDS) + where + pick(parts.ranks)
  }
  return pick([contestAward, contestAward, grant, title])(maker)
}

const REMARKS = words(
  '（两次） （前5%） （连续三年） （全国仅10名） （团队） ×2 （第二完成人） （省级） （队长） （负责人） （2次） （排名第一）',
)

/** What somebody was awarded. */
export function awardIn(maker: Maker): string {
  const { chance, pick } = maker.dice
  if (maker.isEnglish) return englishAward(maker)
  return chineseAward(maker) + (chance(0.07) ? pick(REMARKS) : '')
}

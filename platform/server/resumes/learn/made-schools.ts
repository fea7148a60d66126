import type { Dice } from './dice'
import type { Cell } from './made-line'
import type { Maker } from './maker'
import type { Names } from './names'
import { awards, campusPosts } from './words/abilities'
import { english, englishParts } from './words/english'
import { phrases, words } from './words/lists'
import { surnames, towns } from './words/people'
import { projectKinds, projectSubjects } from './words/projects'
import * as schools from './words/schools'

const SUBJECTS_OF_DEGREES = phrases(
  'Science | Arts | Engineering | Commerce | Business Administration | Management | Philosophy',
)
const MAJOR_REMARKS = words(
  '（师范） （国际新闻方向） （双语班） （中外合作） （大提琴） （心血管病） （助产方向）',
)

const RESULTS = [
  ' (Hons)',
  ' (First Class)',
  ' (Merit expected)',
  ', Minor in History',
  '; GPA 86/100',
  '; average 71/100 (First)',
  ', Merit',
  ' – Distinction',
  ' (expected 2:1)',
  ', top 5% of the cohort',
]

/** "BSc (Hons) Economics", "Master of Arts in Education", "Bachelor of Law" */
function degreeIn({ pick }: Dice, subject: string): Cell {
  const [level, joint] = pick([
    [pick(englishParts.degrees), pick([' ', ' ', ' in ', ', ', ' (Hons) '])],
    [
      `${pick(['Bachelor', 'Master', 'Doctor'])} of ${pick(SUBJECTS_OF_DEGREES)}`,
      pick([' in ', ' in ', ', ', ' (Hons) in ']),
    ],
    [pick(['Bachelor', 'Master']), pick([' of ', "'s in ", "'s Degree in "])],
    [pick(['Diploma', 'Associate Degree', 'College Diploma', 'Exchange Programme']), ' in '],
  ])
  const inner = [
    { name: 'level', text: level },
    { name: 'major', text: subject },
  ]
  return { name: 'level', text: level + joint + subject, inner }
}

/** "Marketing with Psychology" */
function englishMajor({ chance, pick }: Dice, names: Names): string {
  const more = chance(0.12) ? pick([' with ', ' and ', ' & ']) + names.english.major() : ''
  return names.english.major() + more
}

function englishTitles(dice: Dice, names: Names): Cell[] {
  const school = { name: 'school', text: names.school() }
  const major = englishMajor(dice, names)
  const remark = dice.chance(0.2) ? { remark: dice.pick(RESULTS) } : {}
  if (dice.chance(0.75)) return [school, { ...degreeIn(dice, major), ...remark }]
  return [school, { name: 'major', text: major }, { name: 'level', text: names.english.level() }]
}

function middleSchool({ chance, pick }: Dice): Cell[] {
  const text = pick(towns) + pick(['市', '']) + pick(schools.middleSchools)
  return [{ name: 'school', text }, ...(chance(0.3) ? [{ name: 'level', text: '高中' }] : [])]
}

/** "就读于江州大学信息学院" runs on, and "江州大学徐汇校区" is one name. */
function schoolCell({ chance, pick }: Dice, text: string): Cell {
  const before = chance(0.04) ? pick(['就读于', '毕业于', '在读：', '考入']) : ''
  const campus = chance(0.02) ? pick(words('徐汇校区 珠海校区 威海校区 新校区')) : ''
  const institute = !campus && chance(0.06) ? pick(schools.institutes) : ''
  const inner = [
    { name: 'school', text: text + campus },
    ...(institute ? [{ name: 'institute', text: institute }] : []),
  ]
  return { name: 'school', text: before + text + campus + institute, inner }
}

/** "江州大学护理学专业" */
function runOn(school: Cell, major: Cell): Cell {
  const text = school.text + major.text + (/[）业]$/.test(major.text) ? '' : '专业')
  return { name: 'school', text, inner: [...(school.inner ?? [school]), major] }
}

function majorIn({ chance, pick }: Dice, names: Names): string {
  if (chance(0.06)) return names.english.major()
  const topic = pick(schools.topics)
  const remarks = [
    pick(MAJOR_REMARKS),
    `（${topic}）`,
    `（${topic}方向）`,
    `（${pick(schools.majors).slice(0, 4)}）`,
  ]
  const end = chance(0.12) ? '专业' : ''
  return names.real('major', () => pick(schools.majors)) + end + (chance(0.16) ? pick(remarks) : '')
}

/** "会计学本科", run together. */
function majorWithLevel({ pick }: Dice, major: string): Cell {
  const level = pick(words('学士 硕士 本科 专业 硕士研究生 专业本科'))
  const named = level.replace('专业', '')
  const inner = [{ name: 'major', text: major }, ...(named ? [{ name: 'level', text: named }] : [])]
  return { name: 'major', text: major + level, inner }
}

function chineseTitles(dice: Dice, names: Names, isLatest: boolean): Cell[] {
  const { chance, pick } = dice
  if (!isLatest && chance(0.2)) return middleSchool(dice)
  const school = schoolCell(dice, names.school())
  const major = majorIn(dice, names)
  const level = chance(0.85) ? [{ name: 'level', text: pick(schools.levels) }] : []
  if (chance(0.06)) return [runOn(school, { name: 'major', text: major }), ...level]
  const titles: Cell[] = chance(0.07)
    ? [school, majorWithLevel(dice, major)]
    : [school, { name: 'major', text: major }, ...level]
  const last = titles.at(-1)!
  if (chance(0.12)) last.remark = pick(schools.schoolNotes)
  return titles
}

function besideTitles({ dice, names, isEnglish }: Maker, hasMore: boolean): Cell[] {
  const { chance, pick } = dice
  const place = { name: 'place', text: names.town() }
  if (isEnglish && chance(0.35)) return [place]
  const topic = chance(0.7) ? pick(schools.topics) : `${pick(surnames)}某某教授`
  const research = { name: 'remark', text: pick(['研究方向：', '方向：', '导师：']) + topic }
  const institute = isEnglish ? 'School of Engineering' : pick(schools.institutes)
  const remark = isEnglish ? 'GPA 3.7/4.0' : pick(schools.schoolRemarks)
  const one = pick([
    { name: 'institute', text: institute },
    place,
    { name: 'remark', text: remark },
  ])
  return [
    ...(!isEnglish && chance(0.08) ? [research] : []),
    ...(hasMore && chance(0.8) ? [one] : []),
  ]
}

function englishPoints({ chance, int, some }: Dice): string[] {
  const courses = some(english.majors, 3).join(', ')
  return [
    ...(chance(0.4) ? [`GPA: 3.${int(1, 9)}/4.0`] : []),
    ...(chance(0.3) ? [`Relevant coursework: ${courses}`] : []),
  ]
}

function chinesePoints({ chance, int, pick, some }: Dice): string[] {
  const rank = `，${pick(['专业排名', '排名'])} ${int(1, 20)}/${int(30, 200)}`
  const score = `${pick(words('GPA： 绩点： 平均分： 成绩：'))}3.${int(1, 99)}/4.0`
  const courses = some(schools.courses, int(3, 9)).join('、')
  const thesis = pick(projectSubjects) + pick(projectKinds)
  const deeds = pick([pick(campusPosts), pick(awards), '年级前三'])
  return [
    ...(chance(0.3) ? [score + (chance(0.5) ? rank : '')] : []),
    ...(chance(0.4)
      ? [pick(words('主修课程： 核心课程： 相关课程： 主要课程： 课程：')) + courses]
      : []),
    ...(chance(0.12) ? [pick(words('研究方向： 毕业论文： 论文题目： 导师：')) + thesis] : []),
    ...(chance(0.1) ? [pick(words('在校期间担任 连续两年获得 主科成绩 在校经历：')) + deeds] : []),
  ]
}

export function putSchools(maker: Maker, count = maker.dice.int(1, 3)) {
  const { dice, names, entries, isEnglish } = maker
  const layout = entries.layout()
  for (let at = 0; at < count; at++) {
    const titles = isEnglish ? englishTitles(dice, names) : chineseTitles(dice, names, at === 0)
    const points = isEnglish ? englishPoints(dice) : chinesePoints(dice)
    entries.put('edu', { titles, more: besideTitles(maker, layout.hasMore), points }, layout)
  }
}

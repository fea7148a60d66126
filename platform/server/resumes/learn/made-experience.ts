import type { Cell } from './made-line'
import type { Maker } from './maker'
import { campusOrgs, campusPosts, skills } from './words/abilities'
import { departments, orgRemarks, posts, units } from './words/employers'
import { english, englishParts } from './words/english'
import { phrases, words } from './words/lists'
import { majors } from './words/schools'
import { software } from './words/tools'

const DIVISIONS = phrases(
  'Marketing Department | Operations Dept. | Finance Division | R&D Team | Tax Department',
)
/** What tables tell of a job in further columns. */
const TABLE_NOTES = words('个人发展 公司搬迁 合同到期 毕业离职 张经理 国企 全职')
/** They tell of a post in more detail, and belong to it. */
const TEAMS = words(
  '值班组 排练组 外联组 新闻组 摄影组 后勤组 技术组 文艺部 实践部 新生班 晚会 一队 研究部',
)
/** "权益部部长" and "急救队队长" */
const DUTIES = words(
  '文艺部 体育部 学习部 宣传部 外联部 组织部 实践部 权益部 生活部 心理部 新媒体部 秘书处 科技部 竞赛部 策划部 财务部 人力部 礼仪部 纪检部 青协 编辑部 摄影部 技术组 急救队 田径队 合唱队 后勤组 项目组 培训部 国际部 就业部 档案组 文化部 公关部 女生部 教学组 声乐队',
)
const RANKS = words(
  '部长 副部长 干事 负责人 成员 部员 委员 组长 队长 副队长 主任 骨干 助理 学生助理',
)
const JOINTS = [' / ', '、', '/', '兼', ' & ', ' ']
const STACKS = words('技术栈： 使用工具： 开发环境： 工具： 技术要点： 软件环境： 关键词：')
const ENGLISH_STACKS = ['Tech stack: ', 'Tools: ', 'Built with ']
/** Job boards ask what somebody earned. */
const PAYS = phrases(
  '6001-8000元/月 | 12k-18k | 月薪：5000元 | 面议 | 150元/天 | 全职 | 8千-1万 | 3000元以下/月 | 保密',
)
const PROJECT_NOTES = phrases(
  '省级大创 | 国家级 | 课程作业 | GitHub 320 star | GitHub 1.2k stars | 已上线 | github.com/abc/demo | 校级重点',
)

function departmentIn({ dice, isEnglish }: Maker): Cell {
  const { chance, pick } = dice
  const text = isEnglish
    ? pick(DIVISIONS)
    : chance(0.15)
      ? '手术室、急诊科、心内科'
      : pick(chance(0.5) ? departments : units)
  return { name: 'dept', text }
}

function jobTitles(maker: Maker): Cell[] {
  const { dice, names, isEnglish } = maker
  const remark = dice.chance(0.04) ? { remark: dice.pick(orgRemarks) } : {}
  const employer = { name: 'org', text: names.employer(), ...remark }
  if (isEnglish || dice.chance(0.85)) return [employer, { name: 'post', text: names.post() }]
  // "财务部出纳" runs on.
  if (dice.chance(0.5)) {
    const [team, post] = [departmentIn(maker), { name: 'post', text: dice.pick(posts) }]
    if (dice.chance(0.6)) return [employer, { name: 'post', text: team.text + post.text }]
    return [employer, { name: 'post', text: `${team.text} ${post.text}`, inner: [team, post] }]
  }
  return [employer, departmentIn(maker), { name: 'post', text: dice.pick(posts) }]
}

export function putJobs(maker: Maker, count = maker.dice.int(1, 4)) {
  const { dice, names, entries, isEnglish, point } = maker
  const { chance, int, pick } = dice
  const layout = entries.layout()
  for (let left = count; left > 0; left--) {
    const hasMore = (layout.hasMore && chance(0.8)) || (isEnglish && chance(0.35))
    const place = { name: 'place', text: names.town() }
    const more = [
      ...(layout.isTable && chance(0.3) ? [{ name: 'o', text: pick(TABLE_NOTES) }] : []),
      ...(!isEnglish && chance(0.04) ? [{ name: 'o', text: pick(PAYS) }] : []),
      ...(hasMore ? [chance(isEnglish ? 0.85 : 0.5) ? place : departmentIn(maker)] : []),
    ]
    const points = Array.from({ length: int(chance(0.1) ? 0 : 1, 4) }, point)
    entries.put('work', { titles: jobTitles(maker), more, points }, layout)
    // Whoever is promoted names the employer once.
    if (!chance(0.05)) continue
    const titles = [{ name: 'post', text: names.post() }]
    entries.put(
      'work',
      { titles, more: [], points: Array.from({ length: int(0, 3) }, point) },
      layout,
    )
  }
}

export function putProjects(maker: Maker, count = maker.dice.int(1, 3)) {
  const { dice, isEnglish, names, entries, point } = maker
  const { chance, int, pick, some } = dice
  const toolsIn = () =>
    isEnglish || chance(0.3)
      ? some([...english.skills, ...software], 3)
          .filter((one) => !/\p{Script=Han}/u.test(one))
          .join(', ')
      : some(skills, 3).join('、')
  const layout = entries.layout()
  const areExplained = chance(0.15)
  for (let left = count; left > 0; left--) {
    const titles = [
      { name: 'name', text: names.project() },
      ...(chance(0.75) ? [{ name: 'role', text: names.role() }] : []),
    ]
    const one = pick([
      { name: 'remark', text: toolsIn() },
      { name: 'place', text: names.town() },
      { name: 'remark', text: pick(PROJECT_NOTES) },
    ])
    const more = layout.hasMore && chance(0.4) ? [one] : []
    const points = Array.from({ length: int(1, 4) }, point)
    if (areExplained) points.unshift(pick(isEnglish ? ENGLISH_STACKS : STACKS) + toolsIn())
    entries.put('project', { titles, more, points }, layout)
  }
}

export function putActivities(maker: Maker, count = maker.dice.int(1, 3)) {
  const { dice, names, entries, isEnglish, point } = maker
  const { chance, int, pick } = dice
  const layout = entries.layout()
  const classOf = () => {
    const number = pick(words('1 2 2101 2203 1902'))
    return pick(majors).slice(0, 4) + pick(['', ' ']) + number + pick(['', ' ']) + '班'
  }
  const club = () => {
    if (isEnglish && chance(0.3)) {
      return `${names.school()} ${pick(englishParts.fields)} ${pick(['Club', 'Society', 'Union'])}`
    }
    if (isEnglish) return pick(english.clubs)
    if (chance(0.05)) return pick(words('班级 宿舍 年级 学院 院系'))
    if (chance(0.12)) return classOf()
    return (chance(0.12) ? names.school() : '') + pick(campusOrgs)
  }
  const post = () => {
    if (isEnglish && chance(0.35)) {
      const joint = pick([' of ', ' of ', ', ', ' for '])
      return pick(englishParts.heads) + joint + pick(englishParts.divisions)
    }
    if (isEnglish) return pick(english.clubPosts)
    if (chance(0.25)) return pick(DUTIES) + pick(RANKS)
    const team = chance(0.12) ? pick(TEAMS) : ''
    const own = team + pick(campusPosts)
    return chance(0.05) ? own + pick(JOINTS) + pick(campusPosts) : own
  }
  for (let left = count; left > 0; left--) {
    const told = [
      { name: 'org', text: names.real('club', club) },
      { name: 'post', text: names.real('clubPost', post) },
    ]
    // "班级生活委员" runs on.
    const text = told.map((cell) => cell.text).join('')
    const titles = !isEnglish && chance(0.06) ? [{ name: 'org', text, inner: told }] : told
    const points = Array.from({ length: int(0, 3) }, point)
    entries.put('campus', { titles, more: [], points }, layout)
  }
}

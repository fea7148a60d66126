import type { Cell } from './made-line'
import type { Maker } from './maker'
import { departments, mixedPosts, posts, trades } from './words/employers'
import { phrases, words } from './words/lists'
import { allTowns, fields, industries, provinces, towns } from './words/people'

const ASKS_POST = words(
  '求职意向： 应聘岗位： 意向岗位： 期望职位： 求职目标： 目标岗位： 应聘： 想找： 意向： 申请职位： 求职： 想做： 想干的工作： 想找的工作： 目标： 求职方向： 意向职位： 岗位： 期望岗位： 应聘职位： 想应聘： 竞聘岗位： 应聘 求职 意向 意向岗位 目标岗位｜ 求职意向/ 投递岗位： 报名岗位： 应聘岗位/部门： 岗位意向： 工作意向：',
)
const ASKS_TOWN = words(
  '城市： 地点： 想去： 期望城市： 意向城市： 期望地点： 工作地点： 期望工作地： 目标城市：',
)
/** They say nothing about the post itself. */
const REMARKS = words('（可外派） （可出差） （应届） （接受调剂） （实习转正） （校招） （储备）')
const SPECIALISMS = words('（土木） （小学/初中） （A岗） （CRC） （Java） （欧美市场） （暖通）')
const OF_WHAT = words(
  '少儿 青少年 初中 高中 小学 幼儿 涉外 跨境 海外 临床 儿科 内科 外科 社区 轨道 船舶 新能源 医疗 工业 汽车 食品 茶叶 园林 数字 智能 品牌 校园 家装 剧场 博物馆 公共教育 国际 区域 基层 党务 刑事 知识产权 私域 直播 游戏 三维 车载',
)
const BEGINNINGS = words('想当一名 想成为 希望做 正在找 未来的 求职： 目标是 一名 准')
const STATES = phrases(
  '在职，看看新机会 | 离职，随时可以上班 | 应届生，毕业后到岗 | 三天内 | 目前在校，每周可来四天 | 已离职，一周内到岗 | 正在找工作 | 暂不考虑',
)
const SALARIES = phrases('8-12K | 面议 | 6000元以上 | 10k-15k | 薪资面议 | 月薪 7000 元')
const CONDITIONS = words('全职 实习 一周内到岗 随时到岗 可出差')
const BRIEF_REMARKS = words('应届 2026届 硕士 本科 3年经验 26届毕业生 在读')
const TOWN_ENDS = ['', '工作', '', '，月薪 6000 元以上', '都可以', '优先', '均可']

/** The post that somebody looks for, and where. */
export function createWish({ dice, names, isEnglish, sheet, translator }: Maker) {
  const { chance, pick, shuffle } = dice

  /** "人事部/招聘专员" and "种业公司育种员" name more than the post. */
  function postCell(): Cell {
    const text = postIn()
    const before = chance(0.5)
      ? pick(trades) + pick(['公司', '企业', '行业'])
      : pick(departments) + pick(['/', ' / ', ' '])
    if (isEnglish || chance(0.92)) return translator.twice({ name: 'wish', text })
    const inner = [
      { name: 'o', text: before },
      { name: 'wish', text },
    ]
    return { name: 'wish', text: before + text, inner }
  }

  function postIn(): string {
    if (isEnglish || chance(0.25)) return names.post()
    if (chance(0.12)) return pick(mixedPosts)
    if (chance(0.12)) return pick(OF_WHAT) + pick(posts)
    if (chance(0.12)) return pick(fields) + pick(['', '岗', '方向', '类'])
    if (chance(0.15)) return pick(fields) + pick(['/', ' / ', '、', '或']) + pick(posts)
    if (chance(0.3)) {
      const third = chance(0.2) ? `、${pick(posts)}` : ''
      return pick(posts) + pick(['/', '、', ' / ', ' / ', '、']) + pick(posts) + third
    }
    return pick(posts) + (chance(0.1) ? pick([...words('岗 方向 相关岗位'), ...SPECIALISMS]) : '')
  }

  function townsIn(): string {
    if (chance(0.65)) return names.town()
    const first = pick(chance(0.3) ? provinces : allTowns)
    const second = chance(0.3) ? `${pick(towns)}、` : ''
    return (
      first + pick(['、', '、', '/', '或', ' ']) + second + pick(chance(0.2) ? provinces : allTowns)
    )
  }

  const post = postCell()
  const city: Cell = { name: 'city', text: townsIn() }
  const other = (text: string): Cell => ({ name: 'o', text })
  const remark = (post.remark ?? '') + (isEnglish || chance(0.93) ? '' : pick(REMARKS))
  const put = (text: string, cells: Cell[]) => sheet.put('wish', 't', text, cells)

  /** "会计 | 合肥 | 面议" */
  function putRow() {
    const more = [
      city,
      other(pick(SALARIES)),
      ...(chance(0.5) ? [other(pick(industries))] : []),
      ...(chance(0.2) ? [other(pick(CONDITIONS))] : []),
    ]
    const cells = [post, ...shuffle(more).slice(0, 3)]
    put(cells.map(({ text }) => text).join(pick([' | ', '\t', '，', ' / ', ' · ', '；'])), cells)
  }

  function putLabelled() {
    put(pick(words('意向岗位： 岗位： 期望职位： 职位：')) + post.text + remark, [post])
    put(pick(words('意向城市： 城市： 地点： 工作地点：')) + city.text, [city])
    if (chance(0.5)) put(pick(words('期望薪资： 薪资：')) + pick(SALARIES), [])
    if (chance(0.25)) put(pick(words('求职状态： 状态： 到岗时间： 可到岗：')) + pick(STATES), [])
  }

  function putSentence() {
    const start = pick(['', '', '想找', '希望从事'])
    const joint = pick(words('，工作地点 ；可在 ，希望在 ，base ， ， ，最好在'))
    put(start + post.text + joint + city.text + pick(TOWN_ENDS), [post, city])
  }

  return {
    post,
    city,
    remark,
    asksPost: pick(ASKS_POST),
    asksTown: pick(ASKS_TOWN),
    /** "国际货代 | 宁波" or "视觉设计师 / VISUAL DESIGNER" below the name. */
    putBrief() {
      const gap = pick([' | ', ' · ', '\t', ' / ', '，', ' ', ' • ', '｜', ' — '])
      const foreign = other(names.english.post())
      const school = other(names.school())
      const row = pick([
        [post],
        [post],
        [post, city],
        [post, city],
        [post, city],
        [city, post],
        [post, isEnglish ? city : foreign],
        [post, other(pick(CONDITIONS)), city],
        [post, school],
        [other(pick(BRIEF_REMARKS)), post, city],
      ])
      const start = isEnglish || chance(0.92) ? '' : pick(BEGINNINGS)
      put(start + row.map(({ text }) => text).join(gap), row)
    },
    /** Under a heading of its own. */
    putAll() {
      const asked = pick(ASKS_POST) + post.text + pick(['\t', ' | ', '；']) + pick(ASKS_TOWN)
      const ways = [
        () => put(post.text + remark, [post]),
        putRow,
        putLabelled,
        () => put(asked + city.text, [post, city]),
        putSentence,
      ]
      pick(ways)()
    },
  }
}

export type Wish = ReturnType<typeof createWish>

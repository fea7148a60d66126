import { createCoined } from './coined'
import type { Dice } from './dice'
import { realOnes } from './real-ones'
import { skills } from './words/abilities'
import * as employers from './words/employers'
import { english, englishParts } from './words/english'
import { phrases, words } from './words/lists'
import * as people from './words/people'
import { doings, matters } from './words/practice'
import * as projects from './words/projects'
import * as schools from './words/schools'

const LONG_NAMES = words(
  '阿依古丽·买买提 迪丽努尔·艾合买提 巴特尔 扎西顿珠 乌云其其格 热依汗·吐尔逊 卓玛央金 艾力·阿布都拉 其木格 次仁拉姆',
)
const OWN_WORK = words(
  '自由职业 自由插画 自由撰稿 自由摄影 个体经营 家庭作坊 自媒体 淘宝店铺 自主创业 独立音乐人 接单平台 线上兼职',
)
const OUTLETS = words(
  '4S店 2号店 B1层店 三分店 T2航站楼店 1号厂 96号院 U17梯队 360事业部 5G研究院 3C专卖店 24小时书店 华东区域分公司 东北大区 （校内店） 驿站 旗舰店 产业园 华南仓 转运中心 二店 体验馆 训练营 直播间 研习社 工程部 上海总部',
)
/** What a post may be named after, too. */
const ACTIONS = words(
  '操作 执行 支持 管理 服务 跟单 研发 策划 顾问 督导 维护 检测 统筹 文员 巡检 审核 助理 专员 岗 工程师 监察员 协调员',
)
/** How somebody worked, which belongs to the post. */
const POST_REMARKS = words(
  '（兼职） （兼职） (兼职) （志愿） （助理） （寒假兼职） （远程） （周末班） （项目制） （夜班） （轮岗） （代课） （校企合作） （储备） （驻场） (课余) （线上）',
)
const HOW = words(
  '兼职 实习 见习 助理 首席 高级 暑期 代理 驻店 周末 校园 课程 门店 展厅 青少年 公益 线上 社区 驻场 储备 夜班 随队 涉外 儿童 初中 跟班 现场 病房 海外 双语 特约',
)
const LETTERS = Array.from('ABCDEFGHIKLMNPRSTUVW')
const FAMOUS = phrases(
  'Arup | Deloitte | Unilever | Kantar | Zalando | Bosch | Nielsen | Ogilvy | Huawei | Meituan | Accenture | Siemens | Schneider | L’Oréal | Novartis | Airbus | Shein | Trip.com | WPP | KPMG',
)
const LABS = phrases(
  'Systems Lab | Synthetic Biology Laboratory | Center for Public Policy | Department of Physics | Language Centre',
)
const isChinese = (text: string) => /\p{Script=Han}/u.test(text)

/** Names in English. */
export function createEnglishNames(dice: Dice) {
  const { chance, int, pick } = dice
  const coined = createCoined(dice)
  const town = () =>
    pick(englishParts.cities) + (chance(0.45) ? `, ${pick(englishParts.regions)}` : '')
  const madeSchool = (field = pick(englishParts.fields)) =>
    pick(englishParts.schoolKinds).replace('{c}', pick(englishParts.cities)).replace('{f}', field)
  const firm = () => {
    const second = chance(0.4) ? `${pick(englishParts.orgWords)} ` : ''
    const end = chance(0.5)
      ? ` ${pick(englishParts.orgEnds)}`
      : chance(0.2)
        ? ` ${pick(englishParts.cities)}`
        : ''
    return `${pick(englishParts.orgWords)} ${second}${pick(englishParts.orgKinds)}${end}`
  }
  return {
    town,
    person: () => {
      const [given, other, family] = [
        pick(english.given),
        pick(english.names),
        pick(english.family),
      ]
      const loud = family.toUpperCase()
      return pick([
        `${other} ${family}`,
        `${given} ${family}`,
        `${given} ${loud}`,
        `${given} (${other}) ${family}`,
        `${given} (${other}) ${loud}`,
        `${loud} ${given}`,
        `${loud}, ${given}`,
        `${other.toUpperCase()} ${loud}`,
      ])
    },
    school: () => {
      if (chance(0.06)) return pick(english.hyphened.filter((one) => /University/.test(one)))
      return chance(0.2) ? pick(english.schools) : madeSchool()
    },
    employer: () => {
      if (chance(0.12)) {
        const short = Array.from({ length: int(2, 4) }, () => pick(LETTERS)).join('')
        return (
          (chance(0.5) ? short : coined.latin()) +
          pick(['', '', ' China', ' Asia', ' Group', ' Shanghai'])
        )
      }
      if (chance(0.1)) {
        const what = pick([
          'Research Base',
          'Museum',
          'Institute',
          'Bureau',
          'Office',
          'Centre',
          'Ministry',
          'Chamber',
        ])
        return `${pick(englishParts.cities)} ${what} of ${pick(englishParts.majors)}`
      }
      if (chance(0.2)) return pick(chance(0.3) ? english.hyphened : english.orgs)
      if (chance(0.08)) return `${pick(LABS)}, ${madeSchool('Technology')}`
      return chance(0.12) ? pick(FAMOUS) : firm()
    },
    post: () => {
      if (chance(0.1)) return `${pick(english.posts)}, ${pick(englishParts.divisions)}`
      if (chance(0.06)) return `${pick(englishParts.heads)} of ${pick(englishParts.divisions)}`
      if (chance(0.25)) return pick(english.posts)
      const rank = chance(0.1) ? pick(['Senior ', 'Junior ', 'Assistant ', 'Summer ']) : ''
      const how = chance(0.06)
        ? pick([' (part-time)', ' (remote)', ' (summer)', ', Part-time'])
        : ''
      return `${rank}${pick(englishParts.postFields)} ${pick(englishParts.postKinds)}${how}`
    },
    project: () => pick(chance(0.4) ? english.projects : englishParts.projects),
    role: () => pick(chance(0.5) ? english.roles : englishParts.projectRoles),
    major: () => pick(chance(0.4) ? english.majors : englishParts.majors),
    level: () =>
      pick(['Bachelor', 'Master', 'BSc', 'MSc', 'PhD', 'Exchange Student', 'B.A.', 'Diploma']),
    scored: () => `GPA 3.${int(1, 9)}/4.0`,
  }
}

/** Names in Chinese. */
export function createChineseNames(dice: Dice) {
  const { chance, int, pick, some } = dice
  const coined = createCoined(dice)
  const town = () => pick(chance(0.5) ? people.towns : people.allTowns) + (chance(0.15) ? '市' : '')

  function school(): string {
    if (chance(0.35)) {
      return pick(schools.knownSchools) + (chance(0.08) ? pick(schools.schoolBranches) : '')
    }
    if (chance(0.04)) {
      const kind = pick(words('石油 矿业 电力 农业 地质 林业 海洋 民航 传媒 药科 邮电 水利 纺织'))
      return `${pick(schools.schoolStarts)}${kind}大学（${pick(people.towns)}）`
    }
    const start = chance(0.75)
      ? pick(chance(0.5) ? people.towns : people.provinces)
      : pick(schools.schoolStarts)
    return start + pick(schools.schoolEnds)
  }

  function firm(): string {
    if (chance(0.03)) return pick(OWN_WORK)
    const brand = chance(0.35) ? coined.han() : pick(employers.brands)
    if (chance(0.25)) return brand + (chance(0.3) ? pick(['', '', ' ']) + pick(OUTLETS) : '')
    if (chance(0.04)) {
      const area = pick(people.towns) + pick(people.shortDistricts)
      return brand + pick(employers.trades) + area + pick(['', ' ']) + pick(OUTLETS)
    }
    const where = pick(chance(0.7) ? people.towns : people.provinces) + pick(['', '', '市'])
    const place = chance(0.35) ? where : ''
    if (chance(0.05)) {
      const kind = pick(words('银行总行 证券 集团 研究院 医院 大学 科技'))
      return place + brand + kind + pick(employers.units)
    }
    if (chance(0.04)) {
      const column = pick(words('“谷雨” “前线” ·深度 “拾光”'))
      return place + brand + pick(words('新闻 日报 视频 文化')) + column
    }
    const trade = chance(0.8) ? pick(employers.trades) : ''
    const end = chance(0.7) || !trade ? pick(employers.orgEnds) : ''
    return place + brand + trade + end + branch()
  }

  function branch(): string {
    if (chance(0.05)) {
      return pick(employers.orgBranches) + (chance(0.3) ? `${pick(people.towns)}分所` : '')
    }
    return chance(0.1) ? `（${pick(people.towns)}${pick(['', '分公司', '店'])}）` : ''
  }

  function employer(): string {
    // "华信集团 · 云帆" and "中信证券-投资银行部" are one name, too.
    if (chance(0.03)) {
      const second = pick(chance(0.5) ? employers.brands : employers.units)
      return (
        pick(employers.brands) +
        pick(['集团', '', '证券', '科技']) +
        pick([' · ', '·', '-', '—']) +
        second
      )
    }
    if (chance(0.05)) return pick(people.towns) + pick(employers.brands) + pick(employers.moreOrgs)
    if (chance(0.03)) {
      const region = pick(words('中国— 长三角 国际 全国 粤港澳'))
      return region + pick(employers.trades) + pick(words('合作论坛 博览会 峰会组委会 志愿服务队'))
    }
    if (chance(0.28)) {
      const place = chance(0.8) ? pick(people.towns) + pick(['', '市', '']) : ''
      return place + pick(employers.institutions)
    }
    return firm()
  }

  function post(): string {
    if (chance(0.08)) {
      const field = pick(chance(0.5) ? people.fields : employers.trades)
      return pick(['', '', '国际', '海外', '区域', '校园']) + field + pick(ACTIONS)
    }
    if (chance(0.1)) return pick(employers.mixedPosts)
    if (chance(0.05)) return pick(employers.doublePosts)
    if (chance(0.08)) {
      const rank = pick(words('实习生 助理 专员 见习生 管培生'))
      return pick(employers.departments) + pick(['', '', ' ']) + rank
    }
    if (chance(0.05))
      return `《${pick(schools.courses)}》${pick(words('课程助教 助教 主讲 课程组助理 习题课助教'))}`
    if (chance(0.07))
      return pick(matters) + pick(doings) + pick(words('员 师 助理 实习生 志愿者 专员 岗'))
    const team = words('合唱团 项目组 实验室 门店 车间 工地 病区 幼儿班 舞蹈团')
    const one = (chance(0.04) ? pick(team) : '') + pick(employers.posts)
    if (/实习|志愿/.test(one)) return one
    if (chance(0.12)) return pick(HOW) + one
    if (chance(0.1)) return one + pick(POST_REMARKS)
    return one + (chance(0.25) ? pick(words('实习生 实习生 （实习） 实习 岗 助理')) : '')
  }

  function project(): string {
    if (chance(0.15)) return pick(projects.projectNames)
    if (chance(0.12)) {
      const place = pick(people.towns) + pick(['', '', '老城', '东郊', '港', '江岸'])
      return place + pick(matters) + pick(projects.undertakings)
    }
    if (chance(0.06)) return `“${coined.han(int(2, 5))}”${pick(projects.undertakings)}`
    const kind = pick(projects.projectKinds)
    const second = chance(0.15) ? pick(projects.projectSubjects) : ''
    const subject = pick(projects.projectSubjects) + second
    const text = chance(0.45) ? `基于${pick(skills)}的${subject}${kind}` : subject + kind
    if (chance(0.12)) return `《${text}》`
    if (chance(0.08)) return `“${subject}”${kind}`
    return chance(0.06) ? `${pick(employers.brands)}：${text}` : text
  }

  function role(): string {
    if (chance(0.07)) {
      return (
        pick(projects.roles) + pick([' / ', '/', '、', ' & ', '兼', '＋']) + pick(projects.roles)
      )
    }
    if (chance(0.15)) return pick(employers.doublePosts)
    if (chance(0.1)) return pick(employers.mixedPosts)
    if (chance(0.12)) {
      const team = pick(words('机械 电控 底盘 算法 视觉 文案 后勤 车身 调研'))
      return `${team}组${pick(words('组长 成员 组员 负责人'))}`
    }
    return pick(projects.roles)
  }

  return {
    town,
    school,
    employer,
    post,
    project,
    role,
    person: () =>
      chance(0.05)
        ? pick(LONG_NAMES)
        : pick(people.surnames) + (chance(0.4) ? coined.han(int(1, 2)) : pick(people.given)),
    major: () => pick(schools.majors),
    level: () => pick(schools.levels),
    scored: () => `绩点 3.${int(10, 99)}，${some(schools.courses, 2).join('、')}优秀`,
  }
}

type Kind = keyof typeof realOnes

/** Names in the language of a résumé, now and then those that people really wrote. */
export function createNames(dice: Dice, isEnglish: boolean) {
  const foreign = createEnglishNames(dice)
  const own = isEnglish ? foreign : createChineseNames(dice)
  const real = (kind: Kind, make: () => string, share = 0.12) => {
    const one = dice.chance(share) ? dice.pick(realOnes[kind]) : ''
    return one && isChinese(one) !== isEnglish ? one : make()
  }
  return {
    ...own,
    /** Some write names in English among Chinese ones. */
    english: foreign,
    school: () => real('school', dice.chance(0.05) ? foreign.school : own.school),
    employer: () => real('org', own.employer),
    post: () => real('post', own.post),
    project: () => real('project', own.project, 0.2),
    role: () => real('role', own.role),
    real,
  }
}

export type Names = ReturnType<typeof createNames>

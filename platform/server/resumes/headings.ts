import { isTest } from './tests-taken'

type SectionName =
  | 'person'
  | 'intention'
  | 'education'
  | 'work'
  | 'internship'
  | 'projects'
  | 'research'
  | 'campus'
  | 'honors'
  | 'skills'
  | 'languages'
  | 'certificates'
  | 'hobbies'
  | 'publications'
  | 'evaluation'
  /** Under a heading that says nothing about what follows. */
  | 'others'

/** The words that headings are made of. */
const topics: Partial<Record<SectionName, string>> = {
  person:
    '个人信息 基本信息 个人资料 基本资料 个人简历 基础信息 个人概况 联系方式 联系 联络 contact contacts personal',
  intention:
    '求职意向 求职目标 意向岗位 职业目标 求职 意向 期望职位 应聘岗位 职业规划 求职期望 objective',
  education:
    '教育 学历 求学 学习经历 学业 上学 就读 读书 学校 院校 培养 academic education educational',
  campus:
    '校园 校内 在校 职务 社会实践 社会工作 社会活动 学生工作 学生干部 学生活动 学生组织 学生 干部 社团 社会 志愿 志愿者 志愿服务 公益 课外 课余 活动 组织 任职 班级 支教 社会服务 第二课堂 leadership involvement activities extracurricular volunteer volunteering campus community society student students club clubs',
  internship: '实习 见习 实践 实训 轮转 规培 顶岗 跟岗 internship internships',
  work: '工作 上班 打工 工作经历 工作经验 职业 从业 就业 任职经历 职场 实务 兼职 教学 履历 临床 work professional employment career jobs',
  research: '科研 研究 学术 课题 实验 research',
  projects:
    '项目 作品 作品集 代表作 毕业设计 毕设 课程设计 开源 创业 做过 演出 参赛 project projects portfolio works',
  honors:
    '荣誉 奖 获奖 得奖 奖励 奖项 奖学金 奖惩 竞赛 比赛 赛事 表彰 嘉奖 award awards honor honors honour honours achievements scholarships competitions prizes',
  skills:
    '技能 技术 才艺 能力 特长 专长 拿手 技术栈 擅长 软件 工具 计算机 电脑 会的 办公 编程 会的东西 会什么 skill skills tools technologies competencies expertise software',
  languages: '语言 外语 英语 日语 language languages',
  certificates:
    '证书 证件 证照 执照 资格 资格证 资质 认证 考证 持证 持有 考试 等级 certificate certificates certification certifications licenses qualifications tests exams',
  hobbies: '兴趣 爱好 业余 闲暇 平时喜欢 interests hobbies',
  publications:
    '论文 著作 专利 学术成果 科研成果 研究成果 学术论文 发表 出版 软著 publications papers patents',
  others: '学术会议 学术交流 学术报告 会议报告 conferences presentations talks',
  evaluation:
    '自我 自评 自述 性格特点 个人小结 自荐 个人评价 个人总结 个人优势 个人特点 个人亮点 个人简介 个人介绍 个人陈述 个人鉴定 个人描述 个人特质 简介 优势 亮点 评价 性格 关于我 关于自己 想说的话 写在最后 summary profile about introduction strengths',
}
/** They part two topics, of which the first one counts. */
const JOINTS = '与 及 和 以及 跟 and &'
/** Beside topics they only fill. */
const FILLERS =
  '经历 经验 背景 情况 信息 水平 掌握 简况 概况 一览 主要 相关 专业 拿过 学过 会的 过 地方 东西 事情 事 所获 所受 曾获 培训 小结 特点 特质 爱好者 IT it类 综述 获得 取得 取证 期间 个人 我的 我 其他 其它 总结 介绍 鉴定 称号 成果 成就 成绩 方式 方面 列表 明细 部分 内容 交流 服务 展示 过程 历程 经过 参加 参与 担任 过的 职业 设计 综合 核心 校外 类 与奖 和证 的 it experience experiences background history selected key core technical relevant other additional information info details me my of self evaluation statement service'

const sectionOf = new Map(
  Object.entries(topics).flatMap(([section, words]) =>
    words.split(' ').map((word) => [word, section as SectionName] as const),
  ),
)
const joints = new Set(JOINTS.split(' '))
const anyWord = [...sectionOf.keys(), ...joints, ...FILLERS.split(' ')]
  .toSorted((a, b) => b.length - a.length)
  .join('|')
const eachWord = new RegExp(anyWord, 'g')
const onlyWords = new RegExp(`^(?:${anyWord})+$`)

/** What only tells something beside a topic that is a section of its own. */
const SUBHEADING =
  /^(项目|工作|实习|研究|课题|活动)(背景|成果|总结|介绍|评价|情况|内容|描述|职责|业绩|概况|简介)$|^[顶跟]岗实习$/

/** "科研项目经历" is about projects: the last topic counts, up to the first "and". */
function topicOf(text: string): SectionName | undefined {
  const words: string[] = text.match(eachWord) ?? []
  const joint = words.findIndex((word, at) => at > 0 && joints.has(word))
  const found = (some: string[]) => some.flatMap((word) => sectionOf.get(word) ?? [])
  const first = found(joint > 0 ? words.slice(0, joint) : words)
  const named = first.length > 0 ? first : found(words)
  // "项目实践" is about projects, "实践经历" about work.
  const others = named.filter((section) => section !== 'internship')
  if (words.includes('实践') && !words.includes('实习') && others.length > 0) return others.at(-1)
  // Jobs under one heading with internships are told apart by their titles.
  if (named.includes('internship') && named.includes('work')) return 'work'
  return named.at(-1) === 'internship' && named.includes('campus') ? 'campus' : named.at(-1)
}

function sectionNamed(bare: string): SectionName | undefined {
  if (!bare || SUBHEADING.test(bare)) return undefined
  if (/^(experience|(我的|个人|过往)?(经历|经验|履历)|干过的活)$/.test(bare)) return 'work'
  if (/^(additional(information|info)?|others?|其[他它](信息|情况)?)$/.test(bare)) return 'others'
  if (onlyWords.test(bare)) return topicOf(bare)
  // "法律实务经历", "海外交流经历": the last word makes it a heading.
  return /^\p{Script=Han}{2,8}(经历|经验)$/u.test(bare) ? (topicOf(bare) ?? 'others') : undefined
}

/** Templates write "教 育 背 景", "一、教育经历" or "教育背景 EDUCATION". */
export function headingOf(text: string): SectionName | undefined {
  if (text.length > 40 || /[。；;，:：]./.test(text) || isTest(text)) return undefined
  const bare = text
    .replace(/^[（(]?[一二三四五六七八九十\d]+[)）、.．]/, '')
    .replace(/[^\p{Letter}&]/gu, '')
    .toLowerCase()
  const chinese = bare.replace(/[^\p{Script=Han}]/gu, '')
  if (chinese === bare || chinese === '') return sectionNamed(bare)
  return sectionNamed(bare) ?? sectionNamed(chinese) ?? sectionNamed(bare.replaceAll(chinese, ''))
}

import type { Topic } from '@/platform/server/resumes/naming/name-lines'
import { phrases, words } from './lists'

/** Headings as people write them, by what they head. */
export const headings = {
  person: words(`
  个人信息 基本信息 个人资料 基本资料 联系方式 个人概况 联系我 基础资料 个人情况 我的信息 联络方式 通讯方式 基本情况 个人档案
`),
  wish: words(`
  求职意向 求职目标 意向岗位 职业目标 期望职位 应聘岗位 求职期望 期望工作 目标职位 职业意向 想做的工作 就业意向 意向 求职方向
`),
  edu: words(`
  教育背景 教育经历 学习经历 教育 教育情况 学历 学历背景 求学经历 受教育经历 学业背景 在读院校 教育与培训 毕业院校 教育履历 读书 上学的地方 学业 教育信息 求学
`),
  work: words(`
  工作经历 实习经历 工作经验 实习经验 实践经历 实习 工作 职业经历 任职经历 从业经历 工作履历 社会实践 实习实践 实习与工作 工作及实习 临床实习 教学经历 实习情况 打过的工
  上班经历 职场经历 兼职经历 服务经历 从军经历 部队经历 岗位经历 工作/实习 实习/工作经历 主要工作经历 经历 工作情况 专业实践 工作背景 演出经历 执业经历 职业生涯 教学
  助教经历 教学实践 带教经历 从教经历 实践足迹 见习经历 挂职经历 工作轨迹
`),
  project: words(`
  项目经历 项目经验 项目 科研经历 科研项目 研究经历 项目实践 主要项目 课程项目 作品 作品集 个人作品 代表作品 设计作品 开源项目 科研 课题研究 项目作品 毕业设计 项目成果
  参与项目 竞赛项目 创业经历 做过的项目 学术经历 比赛项目 创作经历 实践项目 工程实践 研究课题 课题 主持项目 设计项目
`),
  campus: words(`
  校园经历 在校经历 校园实践 学生工作 社团经历 校园活动 学生干部经历 社团活动 志愿服务 组织经历 校内经历 在校任职 志愿经历 社会工作 课外活动 学生活动 校内任职 公益经历
  社团与志愿 校园 学校里的事 社会服务 任职情况
`),
  honor: words(`
  荣誉奖项 获奖情况 获奖经历 所获荣誉 荣誉 奖项 奖励 所获奖励 获奖 荣誉奖励 奖励情况 竞赛获奖 奖惩情况 个人荣誉 奖学金 荣誉称号 主要奖项 拿过的奖 荣誉与奖励 比赛获奖 表彰
  获奖记录 曾获荣誉 奖励与荣誉 高光时刻 嘉奖 奖励情况 获奖荣誉 奖惩 所获奖项 竞赛奖项
`),
  skill: words(`
  专业技能 技能 个人技能 技能特长 职业技能 技能清单 掌握技能 IT技能 技术栈 能力 技能专长 专业能力 工具 软件技能 计算机技能 会的东西 技能与语言 语言能力 外语水平 特长 擅长
  核心技能 我的技能 岗位技能 软件 外语能力 技能水平 办公技能 专业特长 技能与工具
`),
  cert: words(`
  证书 资格证书 职业资格 技能证书 所获证书 证书资质 专业证书 持有证书 职业证书 证件 资质 考试成绩 执业资格 资格认证 英语水平 等级证书 相关证书 考证情况 已取得证书
`),
  hobby: words(`
  兴趣爱好 爱好 兴趣 个人爱好 业余爱好 兴趣特长 平时喜欢 课余生活
`),
  paper: words(`
  发表论文 学术成果 论文 科研成果 论文发表 学术论文 专利 论文与专利 出版物 代表性成果 专利与软著 知识产权 论著 学术发表
`),
  eval: words(`
  自我评价 个人评价 自我介绍 个人总结 个人简介 关于我 个人优势 自我描述 自评 个人特点 自我总结 简介 个人陈述 性格特点 自我鉴定 我的优势 写给您 最后想说 关于自己 一句话介绍
  我是谁 个人亮点 自我认知 综合评价 个人说明 寄语
`),
  family: words(`
  家庭成员 家庭情况 家庭主要成员 主要家庭成员 社会关系 家庭关系
`),
  other: words(`
  其他 其它 其他信息 附加信息 补充说明 备注 更多 推荐人 证明人 附件
`),
}

/** The same in English. */
export const englishHeadings = {
  person: phrases(`
  Personal Information | Contact | Personal Details | Contacts
`),
  wish: phrases(`
  Objective | Career Objective | Target Position
`),
  edu: phrases(`
  Education | Education Background | Academic Background | Educational Background
`),
  work: phrases(`
  Experience | Work Experience | Professional Experience | Internship Experience | Employment |
  Internships | Relevant Experience | Work History | Career
`),
  project: phrases(`
  Projects | Project Experience | Research Experience | Selected Projects | Research |
  Academic Projects | Portfolio | Works
`),
  campus: phrases(`
  Leadership | Activities | Extracurricular Activities | Leadership & Activities |
  Volunteer Experience | Campus Experience | Community Service | Campus
`),
  honor: phrases(`
  Awards | Honors | Honors & Awards | Awards and Honors | Scholarships | Achievements | Honours
`),
  skill: phrases(`
  Skills | Technical Skills | Languages | Skills & Languages | Computer Skills |
  Core Competencies | Tools
`),
  cert: words(`
  Certificates Certifications Qualifications Tests
`),
  hobby: words(`
  Interests Hobbies
`),
  paper: phrases(`
  Publications | Patents | Selected Publications
`),
  eval: phrases(`
  Summary | Profile | About Me | About | Personal Statement | Self Evaluation | Introduction
`),
  family: words(`
  Family
`),
  other: phrases(`
  Additional Information | Others | References
`),
}

/** Headings of several topics at once. */
export const mixedHeadings: [string, Topic[]][] = [
  ['荣誉证书', ['honor', 'cert']],
  ['奖项与证书', ['honor', 'cert']],
  ['技能与证书', ['skill', 'cert']],
  ['技能证书', ['skill', 'cert']],
  ['获奖及证书', ['honor', 'cert']],
  ['技能/证书及其他', ['skill', 'cert', 'hobby']],
  ['竞赛与项目', ['project']],
  ['荣誉与技能', ['honor', 'skill']],
  ['技能及爱好', ['skill', 'hobby']],
  ['证书与奖励', ['cert', 'honor']],
  ['奖励与资格', ['honor', 'cert']],
  ['其他信息', ['skill', 'cert', 'honor', 'hobby']],
  ['综合能力', ['skill', 'cert']],
  ['个人能力', ['skill', 'cert', 'honor']],
  ['学术与获奖', ['paper', 'honor']],
  ['成果与奖励', ['paper', 'honor']],
  ['荣誉及科研成果', ['honor', 'paper']],
]

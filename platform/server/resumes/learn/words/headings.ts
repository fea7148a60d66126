import type { Topic } from '@/platform/server/resumes/naming/name-lines'
import { phrases, words } from './lists'

/** Headings as people write them, by what they head. */
export const headings = {
  person: words(`
  个人信息 基本信息 个人资料 基本资料 联系方式 个人概况 联系我 基础资料 个人情况 我的信息 联络方式 通讯方式 基本情况 个人档案
  个人概览 关于本人 联系 联络 与我联系 怎么找我 找我 联系信息 基本档案 身份信息 个人 通讯录 我的名片 个人名片 本人情况 申请人信息 应聘者信息 联系渠道 基础档案
  找得到我 名片 这里找我 我在哪儿 关于这个人 我的坐标 档案 简况 身份 Hello
  怎么找到我？ 如何联系我？
`),
  wish: words(`
  求职意向 求职目标 意向岗位 职业目标 期望职位 应聘岗位 求职期望 期望工作 目标职位 职业意向 想做的工作 就业意向 意向 求职方向
  应聘意向 意向职位 目标岗位 想去的岗位 职业方向 求职方向与期望 期望 期望岗位 下一站 职业规划 工作意向 申请岗位 目标
  想做什么 想去哪里 我想成为 在找的工作 接下来 目标与方向 期待的岗位 心仪岗位 想从事
  我想去哪里工作？ 想找什么工作？ 下一步去哪儿？
`),
  edu: words(`
  教育背景 教育经历 学习经历 教育 教育情况 学历 学历背景 求学经历 受教育经历 学业背景 在读院校 教育与培训 毕业院校 教育履历 读书 上学的地方 学业 教育信息 求学
  教育经历与培训 学习历程 学籍 就学经历 学习 院校经历 学校 学校教育 学校经历 读书经历 在哪儿读书 专业背景 学术背景 学历信息 学历情况 毕业学校 受教育情况 校园学习
  求知之路 学生时代 教育历程 教育概况 高等教育 培养经历 学位 教育及专业 专业学习 读过的书院 念书
  读过的书 在哪里学的 学了什么 学过的 课堂 念过的学校 求学路 学习轨迹 科班出身 学位 师承 从哪儿毕业 书桌前
  我读过哪些学校？ 在哪儿念的书？ 学的是什么？
`),
  work: words(`
  工作经历 实习经历 工作经验 实习经验 实践经历 实习 工作 职业经历 任职经历 从业经历 工作履历 社会实践 实习实践 实习与工作 工作及实习 临床实习 教学经历 实习情况 打过的工
  上班经历 职场经历 兼职经历 服务经历 从军经历 部队经历 岗位经历 工作/实习 实习/工作经历 主要工作经历 经历 工作情况 专业实践 工作背景 演出经历 执业经历 职业生涯 教学
  助教经历 教学实践 带教经历 从教经历 实践足迹 见习经历 挂职经历 工作轨迹
  实习 实习/实践 实习履历 工作与实习 实战经历 实战 职业历程 职业轨迹 职业履历 工作简历 工作简况 岗位实践 岗位实习 顶岗经历 企业实践 企业经历 行业经历 行业实习
  从业履历 从业情况 社会实践与实习 社会经历 社会历练 干过的工作 做过的工作 上过的班 在岗经历 轮岗经历 轮转经历 规培经历 临床轮转 临床实践 护理实践 执教经历 授课经历
  教育实习 法律实践 法律实习 律所与法院 媒体经历 新闻实践 舞台经历 演艺经历 乐团经历 商业实践 咨询经历 服役经历 军旅 兼职与实习 打工经历 勤工俭学 工作和打工
  去过的公司 待过的地方 一路走来 专业实习 生产实习 见习与实习 就业经历 任职履历 过往经历 经历与成果
  上过的班 做过的事 职场足迹 出过的力 打过的仗 跟过的师傅 工位 待过的团队 实践 一线经历 社会大学 挣过的工资 干活 带过的班 站过的讲台 跑过的新闻 值过的班 临床 门店经历
  我在哪里干过？ 我上过什么班？ 做过哪些工作？
`),
  project: words(`
  项目经历 项目经验 项目 科研经历 科研项目 研究经历 项目实践 主要项目 课程项目 作品 作品集 个人作品 代表作品 设计作品 开源项目 科研 课题研究 项目作品 毕业设计 项目成果
  参与项目 竞赛项目 创业经历 做过的项目 学术经历 比赛项目 创作经历 实践项目 工程实践 研究课题 课题 主持项目 设计项目
  代表项目 重点项目 项目与研究 项目情况 项目历程 项目实战 项目展示 实践与项目 做项目 做了什么 亲手做的 拿得出手的作品 作品与项目 作品展示 作品经历 原创作品 创作
  创作年表 主要作品 影像作品 发布的作品 个人项目 独立项目 业余项目 课外项目 课程设计 毕业设计与课程设计 竞赛与项目经历 工程项目 工程经验 研究项目 研究工作 研究实践
  学术研究 科研训练 科研实践 科研工作 科研情况 课题经历 课题与项目 创新创业 创新项目 大创经历 创业实践 田野调查 调研经历 展览 策展经历 参展经历 编程项目 技术项目
  软件作品
  做成的事 造过的东西 写过的代码 拍过的片子 画过的图 参加过的展览 研究 试验田 拿手作品 手作 折腾过的 创作与展览 图纸 完成的作品 田野 课题 改过的设备
  我做过什么项目？ 亲手做过什么？ 研究过什么？
`),
  campus: words(`
  校园经历 在校经历 校园实践 学生工作 社团经历 校园活动 学生干部经历 社团活动 志愿服务 组织经历 校内经历 在校任职 志愿经历 社会工作 课外活动 学生活动 校内任职 公益经历
  社团与志愿 校园 学校里的事 社会服务 任职情况
  校园生活 校园任职 校园工作 校园角色 校内实践 校内工作 校内活动 校园与社团 社团 社团工作 社团履历 社团组织 学生会与社团 学生组织经历 学生组织 学生职务 学生骨干经历
  班级工作 班团工作 班团经历 团学工作 团学经历 党团工作 组织与活动 组织活动 课外经历 课余经历 课余活动 第二课堂 志愿者经历 志愿活动 志愿工作 志愿 公益活动 公益实践
  公益与志愿 做公益 社区服务 领导力 领导力经历 担任职务 干部经历 上课以外 教室外面
  课堂之外 带过的社团 操场与礼堂 学校里的我 一起做过的事 服务过的人 同学之间 做志愿者 组织过的活动 班里的事 学生时代的职务
  课外都在做什么？ 参加过什么社团？ 在学校忙什么？
`),
  honor: words(`
  荣誉奖项 获奖情况 获奖经历 所获荣誉 荣誉 奖项 奖励 所获奖励 获奖 荣誉奖励 奖励情况 竞赛获奖 奖惩情况 个人荣誉 奖学金 荣誉称号 主要奖项 拿过的奖 荣誉与奖励 比赛获奖 表彰
  获奖记录 曾获荣誉 奖励与荣誉 高光时刻 嘉奖 奖励情况 获奖荣誉 奖惩 所获奖项 竞赛奖项
  奖项荣誉 奖项情况 奖项与荣誉 荣誉成果 荣誉墙 荣誉榜 荣誉及奖励 荣誉资质 所获奖项荣誉 获得奖励 获得荣誉 获得的肯定 奖励荣誉 奖励记录 获奖清单 获奖一览 获奖列表
  得奖 得奖记录 得奖情况 得奖经历 比赛 比赛成绩 竞赛 竞赛成绩 竞赛经历 竞赛成果 参赛获奖 赛事荣誉 赛事经历 奖学金与荣誉 奖学金情况 学业奖励 表彰奖励 表彰情况
  曾获奖项 曾获奖励 领过的奖 闪光点 里程碑 成绩单 成就 主要荣誉 主要成就
  拿到的 被看见的时刻 奖状墙 领奖台 拿过的名次 得到的肯定 奖牌 名次 认可 高光 上过的榜
  拿过哪些奖？ 得过什么荣誉？
`),
  skill: words(`
  专业技能 技能 个人技能 技能特长 职业技能 技能清单 掌握技能 IT技能 技术栈 能力 技能专长 专业能力 工具 软件技能 计算机技能 会的东西 技能与语言 语言能力 外语水平 特长 擅长
  核心技能 我的技能 岗位技能 软件 外语能力 技能水平 办公技能 专业特长 技能与工具
  技能概览 技能点 技能包 技能一览 技能列表 技能掌握 技能情况 技能标签 技能及工具 技能和语言 技能/工具 专业工具 常用工具 常用软件 软件与工具 软件能力 软件掌握
  软件水平 熟悉的软件 会用的软件 工具箱 工具栈 工具与语言 语言与工具 语言 语言水平 语言技能 外语 外语技能 编程能力 编程语言 编程技能 技术能力 技术特长 技术专长
  技术清单 技术 计算机水平 计算机能力 计算机与外语 实验技能 实验技术 操作技能 操作能力 临床技能 临床操作 教学技能 演奏能力 乐器 创作工具 制图软件 本领 手艺
  看家本领 拿手的 拿手好戏 能做什么 我会的 我能做的 我擅长 武器库 会这些 硬技能 能力清单 能力概述 能力模型 能力与工具 职业能力 专业素养
  用得顺手的 顺手的工具 吃饭的家伙 上手就能用 会使的软件 随身工具 手上功夫 基本功 学会的 会的语言 装备 语言和工具 十八般武艺 拿得出手的
  我有什么本事？ 会用什么工具？ 我能做什么？
`),
  cert: words(`
  证书 资格证书 职业资格 技能证书 所获证书 证书资质 专业证书 持有证书 职业证书 证件 资质 考试成绩 执业资格 资格认证 英语水平 等级证书 相关证书 考证情况 已取得证书
  证书情况 证书一览 证书清单 证书列表 证书与考试 证书及考试 证书及成绩 证书与成绩 证书/考试 持证 持证情况 持证上岗 手里的证 有的证 考过的证 考取证书 考取的证书
  考级 考级情况 考试 考试与证书 考试情况 外语考试 外语成绩 英语成绩 英语与计算机 等级考试 职业资质 职业技能证书 职称 职称证书 资格 资格与证书 资格考试 资质证书
  资质与证书 资质认证 从业资格 认证 专业认证 行业证书 技能等级 操作证 执照
  考下来的 有证为凭 考过的试 证件夹 过了的考试 持证与考试 分数 凭证 上岗证
  考过哪些证？ 有什么证书？
`),
  hobby: words(`
  兴趣爱好 爱好 兴趣 个人爱好 业余爱好 兴趣特长 平时喜欢 课余生活
  兴趣与爱好 兴趣/爱好 兴趣点 业余 业余生活 业余时间 闲暇 闲暇时光 工作之外 生活 生活里的我 喜欢的事 喜欢做的事 爱好特长 爱玩的 休闲
  下班以后 平时在做 周末 玩什么 不工作的时候 好玩的事
  平时喜欢什么？ 不上班的时候呢？
`),
  paper: words(`
  发表论文 学术成果 论文 科研成果 论文发表 学术论文 专利 论文与专利 出版物 代表性成果 专利与软著 知识产权 论著 学术发表
  论文著作 论文与著作 论文专利 论文及专利 论文情况 论文列表 期刊论文 学术产出 学术发表与专利 学术成果与专利 研究成果 研究产出 发表 发表文章 发表作品 发表情况
  文章发表 公开发表 代表论文 代表作 代表性论文 专利成果 专利情况 专利/软著 软件著作权 软著 著作 著述 成果 成果发表
  写过的文章 登出来的 白纸黑字 发过的论文 署名文章 文章 刊物 著述与专利
`),
  eval: words(`
  自我评价 个人评价 自我介绍 个人总结 个人简介 关于我 个人优势 自我描述 自评 个人特点 自我总结 简介 个人陈述 性格特点 自我鉴定 我的优势 写给您 最后想说 关于自己 一句话介绍
  我是谁 个人亮点 自我认知 综合评价 个人说明 寄语
  自我评述 自我认识 自我推荐 自我陈述 自我概述 自我简介 自我总结与展望 自我剖析 自荐 自荐语 自述 自我 个人小结 个人概述 个人特质 个人特长与评价 个人品质 个人宣言
  个人自述 个人鉴定 个人说明与期望 性格 性格与特长 优势 优势总结 优势亮点 核心优势 核心竞争力 为什么是我 为什么选我 我的特点 我眼中的自己 我是怎样的人 这样的我 关于
  写在最后 写在前面 想说的话 几句话 一句话 一句话总结 简要说明 总结 个人简述 综合素质 结语 概述 概要 自我定位 职业素养 人物简介 作者简介
  自己说 别人眼中的我 一点说明 我这个人 用三句话说我 想让你知道 信条 我相信 说两句 一段话 碎碎念 底气 为人 脾气与习惯
  我有什么特点？ 别人怎么说我？ 为什么选我？ 我是怎样的人？ 我怎么看自己？
`),
  family: words(`
  家庭成员 家庭情况 家庭主要成员 主要家庭成员 社会关系 家庭关系
  家庭 家庭信息 家人 家庭成员及社会关系 亲属 家庭成员情况 主要社会关系 紧急联系人
`),
  other: words(`
  其他 其它 其他信息 附加信息 补充说明 备注 更多 推荐人 证明人 附件
  其他说明 其他情况 其他补充 补充 补充信息 附注 附言 附 说明 推荐信 推荐 声明 承诺 其它情况 链接 更多信息 备注信息 紧急情况
  别的 还有 补充几句 顺便一提 附带说明 杂项
`),
}

/** The same in English. */
export const englishHeadings = {
  person: phrases(`
  Personal Information | Contact | Personal Details | Contacts | Contact Information |
  Contact Me | Get in Touch | Personal Data | Personal Profile Data | Personal | Reach Me |
  Details |
  Find Me | Say Hello | Basics | Who | Coordinates
`),
  wish: phrases(`
  Objective | Career Objective | Target Position | Career Goal | Position Applied For |
  Job Objective | Looking For | Desired Position | Career Aim |
  Next Stop | What I Want | Aim | Role Sought
`),
  edu: phrases(`
  Education | Education Background | Academic Background | Educational Background |
  Academic History | Academic Qualifications | Academics | Education & Training |
  Education and Qualifications | Academic Profile | Studies | Schooling | Degrees |
  Classrooms | Where I Studied | Learning | School Days | Tutorials | Training
`),
  work: phrases(`
  Experience | Work Experience | Professional Experience | Internship Experience | Employment |
  Internships | Relevant Experience | Work History | Career | Work | Internship |
  Employment History | Professional Background | Industry Experience |
  Work Experience & Internships | Professional History | Clinical Experience |
  Clinical Rotations | Teaching Experience | Legal Experience | Practical Experience |
  Career History | Positions Held | Relevant Work Experience | Internships & Part-time Jobs |
  Where I Have Worked |
  On the Job | Day Jobs | Quests | Practice | Track Record | Roles | The Work | Career Path | Field Work
`),
  project: phrases(`
  Projects | Project Experience | Research Experience | Selected Projects | Research |
  Academic Projects | Portfolio | Works | Project Work | Key Projects | Personal Projects |
  Research Projects | Technical Projects | Design Projects | Selected Works | Exhibitions |
  Independent Projects | Course Projects | Thesis | Engineering Projects | Things I Built |
  Made by Me | Builds | Side Projects | Side Jobs | Case Studies | Experiments | Making | Lab Notes | Shipped
`),
  campus: phrases(`
  Leadership | Activities | Extracurricular Activities | Leadership & Activities |
  Volunteer Experience | Campus Experience | Community Service | Campus | Extracurriculars |
  Leadership Experience | Student Leadership | Volunteering | Volunteer Work |
  Clubs & Societies | Societies | Campus Involvement | Campus Leadership | Campus Activities |
  Positions of Responsibility | Service | Student Activities | Community Involvement |
  Off the Clock | With Others | On Campus | Teams | Giving Back | Community
`),
  honor: phrases(`
  Awards | Honors | Honors & Awards | Awards and Honors | Scholarships | Achievements | Honours |
  Honors and Scholarships | Awards & Honours | Awards & Scholarships | Awards and Achievements |
  Prizes | Recognition | Distinctions | Scholarships & Awards | Competitions | Selected Awards |
  Trophies | Milestones | Wins | Medals | Unlocked | Applause
`),
  skill: phrases(`
  Skills | Technical Skills | Languages | Skills & Languages | Computer Skills |
  Core Competencies | Tools | Skill Set | Key Skills | Professional Skills | Software |
  IT Skills | Software Skills | Technical Proficiencies | Programming | Language Skills |
  Languages & Tools | Skills & Tools | Skills & Interests | Skills and Languages | Expertise |
  Toolbox | Technologies | Lab Skills | Additional Skills | Abilities |
  Stack | Inventory | Superpowers | What I Use | Kit | Craft | Toolkit | Capabilities
`),
  cert: phrases(`
  Certificates | Certifications | Qualifications | Tests | Certifications & Tests | Licenses |
  Licences & Certificates | Test Scores | Professional Qualifications | Certificates & Licences |
  Credentials | Exams | Certification |
  Passed | Papers & Tests | Badges | Scores | Proofs
`),
  hobby: phrases(`
  Interests | Hobbies | Personal Interests | Hobbies & Interests | Leisure | Beyond Work |
  For Fun | Weekends | After Hours
`),
  paper: phrases(`
  Publications | Patents | Selected Publications | Papers | Journal Articles |
  Conference Papers | Research Output | Selected Papers | Publications & Patents | Writing |
  Written | In Print | Preprints | Bibliography
`),
  eval: phrases(`
  Summary | Profile | About Me | About | Personal Statement | Self Evaluation | Introduction |
  Professional Summary | Personal Profile | Career Summary | Personal Summary | Overview | Bio |
  Strengths | Self-Assessment | Who I Am | In Short | Highlights | Career Profile |
  Hello | In a Nutshell | Bio & Story | My Story | Note | Motto | Character | Statement
`),
  family: phrases(`
  Family | Family Members | Relatives
`),
  other: phrases(`
  Additional Information | Others | References | Additional | Miscellaneous | Other Information |
  More | Notes | Referees | Links |
  PS | Also | Extras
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
  ['奖状和证', ['cert', 'honor']],
  ['持证/奖励', ['cert', 'honor']],
  ['资格与荣誉', ['cert', 'honor']],
  ['工具/证书', ['skill', 'cert']],
]

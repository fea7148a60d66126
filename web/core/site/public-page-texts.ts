import type { GuideCategory, PublicPage } from './public-pages'
import type { PublicPath } from './public-routes'

const cta = (label: string, path: string, intent: string): PublicPage['cta'] => ({
  label,
  path,
  intent,
})

const editorial = (
  category: GuideCategory,
  createdAt: string,
  updatedAt: string,
): PublicPage['editorial'] => ({ category, author: '岚舟求职', createdAt, updatedAt })

const startApplication = cta('开始网申任务', '/dashboard/apply', '选择档案并创建网申任务')
const seeJobs = cta('查看适合我的岗位', '/dashboard/jobs?tab=recommend', '根据档案查看岗位推荐')
const prepareReport = cta(
  '准备我的面经报告',
  '/dashboard/mianjing/reports',
  '按目标公司和岗位准备面经报告',
)
const manageProgress = cta('管理我的求职进度', '/dashboard/status', '查看和整理求职进度')
const reviseWithAssistant = cta(
  '和求职助手一起改简历',
  '/dashboard/coach',
  '结合目标岗位检查简历与经历表达',
)

/** What the public pages say in menus and in the document head, by their paths. */
export const publicPageTexts: Record<PublicPath, Omit<PublicPage, 'path' | 'kind' | 'title'>> = {
  '/auto-apply': {
    label: '网申自动填写',
    heading: '选好岗位，官网网申交给 AI 填写',
    description:
      '岚舟求职按你的档案在云端浏览器里填写企业官网的网申表单，无需安装插件；登录和核对由你完成，经你确认后才提交。',
    tagline: '按档案填写官网申请表，提交前由你核对',
    cta: startApplication,
  },
  '/job-match': {
    label: '岗位匹配',
    heading: '先看清岗位要求，再决定投哪里',
    description:
      '把你的学历、技能和求职意向与官网校招、实习岗位的要求逐项对照，看到匹配的依据和差距，再决定投递顺序。',
    tagline: '对照简历与岗位要求，排出投递顺序',
    cta: seeJobs,
  },
  '/resume-builder': {
    label: '在线简历制作',
    heading: '填一次档案，导出清晰的校招简历',
    description:
      '整理教育、实习和项目经历，选择模板并导出 PDF 简历；同一份档案还可以继续用于岗位匹配和网申填写。',
    tagline: '一份档案，多套模板，导出 PDF',
    cta: cta('制作我的 PDF 简历', '/dashboard/profile', '完善档案并导出 PDF 简历'),
  },
  '/interview-prep': {
    label: '面试准备',
    heading: '按目标公司和岗位准备面试',
    description:
      '汇总公开面经，整理目标公司和岗位的高频问题与考察重点，结合你的经历准备回答，面试前心里有数。',
    tagline: '整理目标岗位的面经和高频问题',
    cta: prepareReport,
  },
  '/application-tracker': {
    label: '求职进度管理',
    heading: '每一份投递走到哪一步，一眼看清',
    description:
      '把网申、测评、笔试、面试和 Offer 的时间与状态放在一起管理，及时看到需要你处理的事项，不错过截止时间。',
    tagline: '投递状态、笔面试日程一处管理',
    cta: manageProgress,
  },
  '/guides/application-form': {
    label: '网申简历怎么填',
    heading: '网申简历怎么填：从基本信息到提交前核对',
    description:
      '按网申表单的栏目说明教育经历、实习项目、证书和附件怎么填，并给出提交前的核对清单，减少漏填和前后不一致。',
    cta: startApplication,
    editorial: editorial('application', '2026-09-29', '2026-11-04'),
  },
  '/guides/plugin-vs-cloud-apply': {
    label: '网申工具怎么选',
    heading: '网申工具怎么选：插件填写和云端填写有什么不同',
    description:
      '从安装方式、表单支持、同时处理的数量、隐私和人工核对几个方面比较浏览器插件与云端填写，帮你按自己的情况选择。',
    cta: startApplication,
    editorial: editorial('application', '2026-10-08', '2026-11-06'),
  },
  '/guides/tailor-resume-to-job': {
    label: '根据 JD 修改简历',
    heading: '怎样根据 JD 修改简历',
    description:
      '先把岗位描述拆成必备条件、主要职责和加分项，再用真实经历逐条对应，调整简历的顺序、重点和表达。',
    cta: reviseWithAssistant,
    editorial: editorial('resume', '2026-09-29', '2026-11-05'),
  },
  '/guides/read-job-match': {
    label: '岗位匹配怎么判断',
    heading: '岗位是否匹配，应该怎么判断',
    description:
      '区分学历、专业、届别等硬性条件与可以补足的能力要求，用同一套标准比较多个岗位，安排合理的投递顺序。',
    cta: seeJobs,
    editorial: editorial('resume', '2026-10-10', '2026-10-28'),
  },
  '/guides/product-manager-interview': {
    label: '产品经理面试准备',
    heading: '校招产品经理面试怎么准备',
    description:
      '梳理校招产品经理面试的常见题型，说明怎样复盘项目、拆解需求和表达取舍，并给出面试前的准备清单。',
    cta: prepareReport,
    editorial: editorial('interview', '2026-10-12', '2026-10-30'),
  },
  '/guides/application-progress': {
    label: '投递进度怎么查',
    heading: '网申之后，投递进度怎么查',
    description:
      '说明在招聘官网、邮箱和短信里查看投递进度的方法，常见状态各代表什么，以及什么时候适合跟进。',
    cta: manageProgress,
    editorial: editorial('application', '2026-10-12', '2026-11-02'),
  },
  '/guides/autumn-recruitment-follow-up': {
    label: '秋招补录信息核验',
    heading: '看到秋招补录信息，先核验这几项',
    description:
      '补录信息更新快、来源杂。先核对发布主体、岗位状态、截止时间和官方投递入口，再决定是否投递。',
    cta: seeJobs,
    editorial: editorial('campus', '2026-10-20', '2026-11-06'),
  },
  '/guides/backend-project-experience': {
    label: '后端项目经历怎么写',
    heading: '后端岗位的项目经历怎么写',
    description:
      '写清系统要解决的问题、你的技术选择和有效的证据，附强弱描述对照和面试追问清单，让面试官看清你做了什么。',
    cta: cta('结合目标岗位检查简历', '/dashboard/coach', '核对后端岗位要求与项目经历'),
    editorial: editorial('resume', '2026-10-15', '2026-10-31'),
  },
  '/guides/ai-job-resume': {
    label: '算法与 AI 岗位简历准备',
    heading: '算法与 AI 岗位的简历怎么准备',
    description:
      '对照算法与 AI 岗位的要求，整理项目、论文、竞赛和实验结果，写清数据、方法、指标和个人贡献。',
    cta: cta('结合 AI 岗位检查简历', '/dashboard/coach', '核对算法与AI岗位要求及项目证据'),
    editorial: editorial('resume', '2026-10-16', '2026-11-01'),
  },
  '/guides/resume-without-internship': {
    label: '没有实习经历怎么写简历',
    heading: '没有实习经历，校招简历怎么写',
    description:
      '没有实习也能写出有内容的简历：从课程项目、竞赛、科研和校园经历中找出与岗位相关的证据，并如实表达。',
    cta: cta('整理我的简历经历', '/dashboard/coach', '结合目标岗位整理没有实习经历的校招简历'),
    editorial: editorial('resume', '2026-10-18', '2026-11-03'),
  },
  '/guides/application-open-questions': {
    label: '网申开放问题怎么回答',
    heading: '网申里的开放问题怎么回答',
    description:
      '拆解“为什么选择我们”“最有挑战的经历”等常见开放题，说明怎样选择真实经历、安排结构并控制字数。',
    cta: cta('整理我的网申回答', '/dashboard/coach', '结合目标岗位与真实经历准备网申开放问题'),
    editorial: editorial('application', '2026-10-21', '2026-11-04'),
  },
  '/guides/interview-self-introduction': {
    label: '面试自我介绍怎么准备',
    heading: '应届生面试自我介绍怎么准备',
    description:
      '按一分钟和三分钟两种长度整理自我介绍，把教育背景、相关经历和求职动机讲清楚，并为追问留好线索。',
    cta: cta('准备我的自我介绍', '/dashboard/coach', '结合目标岗位和真实经历准备面试自我介绍'),
    editorial: editorial('interview', '2026-10-22', '2026-11-04'),
  },
  '/guides/resume-preparation': {
    label: '校招简历准备完整流程',
    heading: '应届生简历怎么写：从整理经历到定稿',
    description:
      '从收集经历、确定目标岗位、撰写初稿到按岗位修改和最终核对，按顺序完成一份可以投递的校招简历。',
    cta: cta('和助手整理我的简历', '/dashboard/coach', '按校招简历准备流程整理目标岗位与真实经历'),
    editorial: editorial('resume', '2026-10-24', '2026-11-05'),
  },
  '/guides/application-process': {
    label: '网申准备与结果核对完整流程',
    heading: '校招网申流程：准备、填写、提交与结果核对',
    description:
      '把校招网申分成准备材料、核对岗位、填写表单、提交确认和结果跟进几步，每一步说明要做什么、检查什么。',
    cta: cta('准备我的网申任务', '/dashboard/apply', '核对目标岗位与材料后创建官网网申任务'),
    editorial: editorial('application', '2026-10-24', '2026-11-05'),
  },
  '/guides/interview-preparation': {
    label: '应届生面试准备完整流程',
    heading: '应届生面试怎么准备：一份完整流程',
    description:
      '从研究岗位、准备自我介绍、整理项目证据、练习高频问题到面试复盘，按顺序做好校招面试准备。',
    cta: cta(
      '整理我的面试准备',
      '/dashboard/coach',
      '按目标岗位整理自我介绍、项目证据与面试准备清单',
    ),
    editorial: editorial('interview', '2026-10-24', '2026-11-05'),
  },
  '/guides': {
    label: '求职指南',
    heading: '求职指南',
    description:
      '面向应届生和校招求职者的简历、网申、面试与校招信息指南，按你正在进行的步骤查找需要的方法和清单。',
    cta: reviseWithAssistant,
  },
  '/about': {
    label: '关于岚舟',
    heading: '关于岚舟求职',
    description:
      '了解岚舟求职能做什么、不做什么，由谁运营，怎样处理你的资料，以及遇到问题时如何联系我们。',
    cta: cta('进入求职工作台', '/dashboard/home', '了解功能后进入求职工作台'),
  },
}

export type PublicPageKind = 'feature' | 'guide' | 'directory' | 'reference'

/** What every page load has to know of the public pages, in their order; the rest is loaded later. */
const table = {
  '/auto-apply': ['feature', '网申自动填写：选定岗位后由 AI 填写官网申请表 - 岚舟求职'],
  '/job-match': ['feature', '岗位匹配：按简历和求职意向比较校招与实习岗位 - 岚舟求职'],
  '/resume-builder': ['feature', '在线简历制作：一份档案生成校招 PDF 简历 - 岚舟求职'],
  '/interview-prep': ['feature', '面试准备：按公司和岗位整理面经与高频问题 - 岚舟求职'],
  '/application-tracker': ['feature', '求职进度管理：网申、笔试、面试和 Offer 一处查看 - 岚舟求职'],
  '/guides/application-form': ['guide', '网申简历怎么填：逐栏填写要点与提交前核对 - 岚舟求职'],
  '/guides/plugin-vs-cloud-apply': [
    'guide',
    '网申工具怎么选：浏览器插件与云端填写的区别 - 岚舟求职',
  ],
  '/guides/tailor-resume-to-job': [
    'guide',
    '根据 JD 修改简历：拆解岗位要求并调整经历表达 - 岚舟求职',
  ],
  '/guides/read-job-match': ['guide', '岗位匹配怎么判断：硬性条件、能力要求与投递顺序 - 岚舟求职'],
  '/guides/product-manager-interview': [
    'guide',
    '产品经理面试准备：校招常见问题与项目复盘 - 岚舟求职',
  ],
  '/guides/application-progress': [
    'guide',
    '投递进度怎么查：官网状态、邮件通知与跟进时间 - 岚舟求职',
  ],
  '/guides/autumn-recruitment-follow-up': [
    'guide',
    '秋招补录信息核验：岗位来源、截止时间与投递入口 - 岚舟求职',
  ],
  '/guides/backend-project-experience': [
    'guide',
    '后端项目经历怎么写：职责、技术选择与结果证据 - 岚舟求职',
  ],
  '/guides/ai-job-resume': [
    'guide',
    '算法与 AI 岗位简历准备：项目、论文与实验结果怎么写 - 岚舟求职',
  ],
  '/guides/resume-without-internship': [
    'guide',
    '没有实习经历怎么写简历：课程、项目与校园经历整理 - 岚舟求职',
  ],
  '/guides/application-open-questions': [
    'guide',
    '网申开放问题怎么回答：选材、结构与字数控制 - 岚舟求职',
  ],
  '/guides/interview-self-introduction': [
    'guide',
    '面试自我介绍怎么准备：一分钟与三分钟结构 - 岚舟求职',
  ],
  '/guides/resume-preparation': ['guide', '应届生简历怎么写：校招简历准备完整流程 - 岚舟求职'],
  '/guides/application-process': ['guide', '校招网申流程：从准备材料到核对投递结果 - 岚舟求职'],
  '/guides/interview-preparation': ['guide', '应届生面试怎么准备：从岗位研究到面试复盘 - 岚舟求职'],
  '/guides': ['directory', '求职指南：简历、网申与面试准备 - 岚舟求职'],
  '/about': ['reference', '关于岚舟：产品、运营主体与数据处理说明 - 岚舟求职'],
} as const satisfies Record<string, [PublicPageKind, string]>

export type PublicPath = keyof typeof table

export interface PublicRoute {
  path: PublicPath
  kind: PublicPageKind
  /** The whole document title. */
  title: string
}

export const publicRoutes: readonly PublicRoute[] = Object.entries(table).map(
  ([path, [kind, title]]) => ({ path: path as PublicPath, kind, title }),
)

export const homePageTitle = '岚舟求职 - 校招与实习岗位、简历匹配和网申辅助填写'

export const publicPagePaths: ReadonlySet<string> = new Set([
  '/',
  ...publicRoutes.map(({ path }) => path),
])

/** The public page at a route path, with or without one trailing slash. The home page is none. */
export function findPublicRoute(path: string): PublicRoute | undefined {
  const wanted = path.replace(/\/$/, '')
  return publicRoutes.find((route) => route.path === wanted)
}

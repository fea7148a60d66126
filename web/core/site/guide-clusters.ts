/** A hub guide with its child guides. */
export interface GuideCluster {
  id: 'resume' | 'application' | 'interview'
  path: string
  label: string
  primaryKeyword: string
  children: readonly string[]
  tools: readonly string[]
}

export const guideClusters: readonly GuideCluster[] = [
  {
    id: 'resume',
    path: '/guides/resume-preparation',
    label: '校招简历准备',
    primaryKeyword: '应届生简历怎么写',
    children: [
      '/guides/resume-without-internship',
      '/guides/tailor-resume-to-job',
      '/guides/read-job-match',
      '/guides/backend-project-experience',
      '/guides/ai-job-resume',
    ],
    tools: ['/job-match', '/resume-builder'],
  },
  {
    id: 'application',
    path: '/guides/application-process',
    label: '网申准备与结果核对',
    primaryKeyword: '校招网申流程',
    children: [
      '/guides/application-form',
      '/guides/plugin-vs-cloud-apply',
      '/guides/application-open-questions',
      '/guides/application-progress',
      '/guides/autumn-recruitment-follow-up',
    ],
    tools: ['/auto-apply', '/application-tracker'],
  },
  {
    id: 'interview',
    path: '/guides/interview-preparation',
    label: '应届生面试准备',
    primaryKeyword: '应届生面试怎么准备',
    children: ['/guides/interview-self-introduction', '/guides/product-manager-interview'],
    tools: ['/interview-prep'],
  },
]

/** The cluster whose hub this path is, or that holds it as a child. */
export const findGuideCluster = (path: string): GuideCluster | undefined =>
  guideClusters.find((cluster) => cluster.path === path || cluster.children.includes(path))

export const findGuideClusterOfChild = (path: string): GuideCluster | undefined =>
  guideClusters.find((cluster) => cluster.children.includes(path))

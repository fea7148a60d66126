import type { ReportArticle } from '@/web/model/interviews/interview-question'
import { isFromTarget } from '@/web/model/interviews/report-target'

/** How many rounds the companies' own write-ups tell of; where none does, what others tell. */
export function foreseeRounds(articles: readonly ReportArticle[], companies: readonly string[]) {
  const most = (told: readonly ReportArticle[]) =>
    Math.max(0, ...told.map(({ interviewRounds }) => interviewRounds ?? 0)) || null
  const own = most(articles.filter((article) => isFromTarget(companies, article)))
  const rounds = own ?? most(articles)
  const names = companies.join('、')
  if (own) return { rounds, basis: `依据${names}的面经` }
  return {
    rounds,
    basis: rounds && `没有${names}的面经写到轮次，这里按其他公司的同类面经推断`,
  }
}

interface FlowFacts {
  /** How many rounds write-ups tell of; null when none does. */
  rounds: number | null
  topCategories: readonly string[]
  hasObjective: boolean
  hasSubjective: boolean
}

export function focusTags({ topCategories, hasObjective, hasSubjective }: FlowFacts): string[] {
  const tags = [
    ...topCategories,
    ...(hasObjective ? ['高频题筛查'] : []),
    ...(hasSubjective ? ['主观回答准备'] : []),
  ]
  return tags.length ? [...new Set(tags)].slice(0, 3) : ['综合准备']
}

export const roundAdvice = (rounds: number | null): string =>
  rounds
    ? `预计 ${rounds} 轮左右，建议按“先高频题、再个性化回答、最后反问准备”的顺序推进。`
    : '当前未识别出稳定轮次，可先按高频题、个性化回答和来源复盘三层结构准备。'

/** What to prepare for each round. */
export function planRounds({ rounds, topCategories }: FlowFacts) {
  const [first, second, third] = topCategories.length
    ? topCategories
    : ['高频题筛查', '主观回答准备', '来源复盘']
  const plan = [
    {
      title: '第一轮',
      label: '基础摸底',
      focus: first ?? '高频题筛查',
      description: '优先准备高频题和基础表达，确保开场稳定。',
    },
    {
      title: '第二轮',
      label: '深入追问',
      focus: second ?? first ?? '主观回答准备',
      description: '把项目细节、行为案例和追问链条准备完整。',
    },
    {
      title: '第三轮',
      label: '综合判断',
      focus: third ?? second ?? '综合准备',
      description: '重点整理反问、动机和稳定性表达，收口整体印象。',
    },
  ]
  return plan.slice(0, Math.max(1, rounds ?? 3))
}

import type { ReportProcessingStage } from '@/web/model/interview-report'

/** What the page knows of a report under way. */
export interface GenerationFacts {
  stage: ReportProcessingStage | null | undefined
  /** The server's own words. */
  text: string
  resumeReady: boolean
  articleCount: number
  /** Questions that could be gone over already. */
  reviewableCount: number
}

export interface ArticleProgress {
  current: number
  total?: number
  percent?: number
}

/** How many write-ups have been found, or read out of how many. */
export function readArticleProgress(text: string): ArticleProgress | null {
  const read = /处理文章\s*(\d+)\/(\d+)/.exec(text)
  if (read) {
    const [current, total] = [Number(read[1]), Number(read[2])]
    const percent = Math.min(100, Math.round((100 * current) / total))
    return total ? { current, total, percent } : { current, total }
  }
  const found = /找到\s*(\d+)\s*篇/.exec(text)
  return found && { current: Number(found[1]) }
}

const steps = [
  ['客观题索引', '整理题库索引', '正在把来源文章整理成可刷题的结构化索引', 18, 45],
  ['基础报告摘要', '生成基础摘要', '正在汇总岗位概览、重点方向与基础建议', 32, 72],
  ['开始补全个性化内容', '启动个性化补全', '已完成基础版，正在切入简历相关内容生成', 46, 46],
  ['自我介绍', '生成自我介绍', '正在整理开场表达和个人亮点', 58, 58],
  ['项目准备材料', '生成项目准备', '正在梳理项目经历、追问链路与技术要点', 72, 72],
  ['面试题回答', '生成主观回答', '正在补全个性化问答和案例表达', 86, 86],
  ['反问建议', '生成反问建议', '正在补齐收尾反问和面试收口建议', 96, 96],
] as const

export function generationStep({ text, resumeReady }: GenerationFacts) {
  const known = steps.find(([marker]) => text.includes(marker))
  if (known) {
    const [, label, detail, withResume, without] = known
    return { label, detail, percent: resumeReady ? withResume : without }
  }
  return resumeReady
    ? { label: '补全个性化内容', detail: '正在整理简历相关的定制化内容', percent: 50 }
    : { label: '生成基础报告', detail: '正在整理报告结构并汇总最终内容', percent: 56 }
}

function stagePercent(facts: GenerationFacts): number {
  const { stage, text, articleCount, reviewableCount } = facts
  if (!stage) return 0
  if (stage === 'crawling') {
    return Math.min(92, Math.max(articleCount ? 42 : 28, 6 * articleCount))
  }
  if (stage === 'processing_articles') {
    return readArticleProgress(text)?.percent ?? (reviewableCount ? 48 : 16)
  }
  return stage === 'generating' ? generationStep(facts).percent : 100
}

/** Never quite done, as long as the server is at it. */
export function overallPercent(facts: GenerationFacts): number {
  const percent = stagePercent(facts)
  if (!facts.stage || facts.stage === 'crawling') return Math.round(0.28 * percent)
  if (facts.stage === 'processing_articles') return Math.round(28 + 0.42 * percent)
  return Math.min(99, facts.stage === 'generating' ? Math.round(70 + 0.3 * percent) : 100)
}

export interface StageCard {
  key: 'search' | 'parse' | 'generate'
  title: string
  description: string
  state: 'completed' | 'active' | 'upcoming'
  percent: number
  detail: string
}

const defaults = {
  search: '正在扩展关键词并搜索面经文章...',
  parse: '正在逐篇处理文章内容...',
  generate: '正在生成报告内容...',
}

export function stageCards(facts: GenerationFacts): StageCard[] {
  const { stage, text, resumeReady } = facts
  const isWaiting = stage === 'waiting_personalization'
  const active = stage === 'processing_articles' ? 1 : stage === 'generating' || isWaiting ? 2 : 0
  const cards = [
    { key: 'search', title: '搜索面经', description: '按公司和岗位收集公开与内部的面经' },
    { key: 'parse', title: '解析文章', description: '提取问题与回答，合并相同的题' },
    {
      key: 'generate',
      title: resumeReady ? '生成个性化内容' : '生成基础报告',
      description: resumeReady ? '结合你的经历写出回答与建议' : '整理题库索引与岗位摘要',
    },
  ] as const
  const activeDetail = (key: StageCard['key']) =>
    isWaiting ? '基础题库已完成，可补全个性化内容' : text || defaults[key]
  return cards.map((card, place) => ({
    ...card,
    state: place < active ? 'completed' : place === active ? 'active' : 'upcoming',
    percent: place < active ? 100 : place === active ? stagePercent(facts) : 0,
    detail: place === active ? activeDetail(card.key) : place < active ? '已完成' : '等待开始',
  }))
}

const secondsLabel = (seconds: number): string =>
  seconds <= 45 ? '少于 1 分钟' : `约 ${Math.ceil(seconds / 60)} 分钟`

export function remainingTime(facts: GenerationFacts): string {
  const { stage, text, articleCount, resumeReady } = facts
  if (stage === 'crawling') return articleCount ? '约 1 分钟' : '约 1-2 分钟'
  if (stage === 'processing_articles') {
    const { current = 0, total = 0 } = readArticleProgress(text) ?? {}
    return total > current ? secondsLabel(Math.max(35, 8 * (total - current))) : '少于 1 分钟'
  }
  if (stage !== 'generating') return '自动刷新中'
  const left = (100 - generationStep(facts).percent) / 100
  return secondsLabel(Math.max(20, Math.round(left * (resumeReady ? 150 : 75))))
}

const stageTexts: Record<ReportProcessingStage, { label: string; hint: string }> = {
  crawling: {
    label: '搜索面经文章...',
    hint: '按公司和岗位扩展关键词，找到的面经会先去重。',
  },
  processing_articles: {
    label: '处理文章中...',
    hint: '逐篇提取面试题，多篇都问到的会排在前面。',
  },
  generating: { label: '生成报告内容...', hint: '整理题库并写出报告，完成后会自动显示。' },
  waiting_personalization: { label: '等待上传简历', hint: '关联有简历内容的档案后即可继续。' },
  completed: { label: '已完成', hint: '正在载入完整报告。' },
}

export const stageText = (stage: ReportProcessingStage | null | undefined) =>
  stage ? stageTexts[stage] : { label: '处理中...', hint: '任务已提交，很快就会开始。' }

export interface PlatformChip {
  label: string
  state: 'live' | 'resolved' | 'idle'
  value: string
  hint: string
}

/** How far the search has got at each place, by what has been found and what the server says. */
export function platformChips(
  { stage, text }: GenerationFacts,
  found: readonly { label: string; count: number }[],
): PlatformChip[] {
  const places = ['牛客', '小红书', '内部资料']
  const isSearching = stage === 'crawling'
  /** The one that is searched now; -1 when the server names none. */
  const present = places.findIndex((place) => text.includes(place))
  return places.map((label, place) => {
    const count = found.find((one) => one.label === label)?.count ?? 0
    if (isSearching && (place === present || (present < 0 && !count))) {
      return { label, state: 'live', value: '检索中', hint: '正在查找相关面经' }
    }
    if (count) return { label, state: 'resolved', value: `${count} 篇`, hint: '已收入来源' }
    if (isSearching) {
      return place < present
        ? { label, state: 'resolved', value: '已检索', hint: '结果将计入来源' }
        : { label, state: 'idle', value: '--', hint: '排队中' }
    }
    return found.length
      ? { label, state: 'idle', value: '0 篇', hint: '没有找到相关面经' }
      : { label, state: 'idle', value: '--', hint: '生成后展示' }
  })
}

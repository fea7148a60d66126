import {
  findGuideClusterOfChild,
  type GuideCluster,
  guideClusters,
} from '@/web/core/site/guide-clusters'
import {
  findPublicPage,
  type GuideCategory as CategoryId,
  guidePages,
  type PublicPage,
} from '@/web/core/site/public-pages'

export interface GuideCategory {
  id: CategoryId
  label: string
  description: string
}

export const guideCategories: readonly GuideCategory[] = [
  { id: 'resume', label: '简历准备', description: '整理真实经历，写清与岗位相关的证据。' },
  { id: 'application', label: '网申投递', description: '准备表单和附件，核对申请与投递进度。' },
  { id: 'interview', label: '面试准备', description: '练习自我介绍、项目追问和面试复盘。' },
  { id: 'campus', label: '校招信息', description: '寻找招聘机会，核验官网公告和补录信息。' },
]

export const findPages = (paths: readonly string[]): PublicPage[] =>
  paths.flatMap((path) => findPublicPage(path) ?? [])

const isHub = ({ path }: PublicPage) =>
  guideClusters.some((cluster: GuideCluster) => cluster.path === path)

export const guideHubPages: readonly PublicPage[] = findPages(guideClusters.map(({ path }) => path))
export const guideArticlePages: readonly PublicPage[] = guidePages.filter((page) => !isHub(page))

export function guideCategoryOf({ path, editorial }: PublicPage): GuideCategory | undefined {
  const id = editorial?.category ?? findGuideClusterOfChild(path)?.id
  return guideCategories.find((category) => category.id === id)
}

export const guidePageDate = ({ editorial }: PublicPage): string | undefined =>
  editorial?.updatedAt ?? editorial?.publishedAt ?? editorial?.createdAt

/** Titles of the guides' sections are searched too, without their texts: they come with the directory. */
export type SectionTitles = Readonly<Record<string, readonly string[]>>

export interface GuideSearch {
  category?: string
  query?: string
  sort?: 'recommended' | 'updated'
}

/**
 * "没有实习怎么办" stands in no guide as it was typed: those that share much of it, two letters at a time.
 * What few guides hold says most.
 */
function closestTo(query: string, texts: ReadonlyMap<PublicPage, string>): PublicPage[] {
  const letters = Array.from(query.replace(/[^\p{L}\p{N}]/gu, ''))
  const pairs = [...new Set(letters.slice(1).map((letter, at) => `${letters[at]}${letter}`))]
  const holding = pairs.map((pair) => [...texts].filter(([, text]) => text.includes(pair)))
  const weigh = (page: PublicPage) => {
    const held = holding.filter((pages) => pages.some(([one]) => one === page))
    const weight = held.reduce((sum, pages) => sum + Math.log((texts.size + 1) / pages.length), 0)
    return held.length * 3 >= pairs.length ? weight : 0
  }
  const weights = new Map([...texts.keys()].map((page) => [page, weigh(page)]))
  const least = Math.max(...weights.values()) / 2
  return [...texts.keys()]
    .filter((page) => weights.get(page)! > 0 && weights.get(page)! >= least)
    .toSorted((a, b) => weights.get(b)! - weights.get(a)!)
}

/** Guides that hold every word, in catalogue order or the newest first; hubs are never found. */
export function searchGuides(
  { category = '', query = '', sort = 'recommended' }: GuideSearch = {},
  titles: SectionTitles = {},
): PublicPage[] {
  const words = query.trim().toLocaleLowerCase().split(/\s+/).filter(Boolean)
  const textOf = (page: PublicPage) =>
    [page.heading, page.description, ...(titles[page.path] ?? [])].join(' ').toLocaleLowerCase()
  const isOfCategory = (page: PublicPage) => !category || guideCategoryOf(page)?.id === category
  const texts = new Map(guideArticlePages.filter(isOfCategory).map((page) => [page, textOf(page)]))
  const holding = [...texts.keys()].filter((page) =>
    words.every((word) => texts.get(page)!.includes(word)),
  )
  const found = holding.length > 0 ? holding : closestTo(words.join(''), texts)
  if (sort !== 'updated') return found
  const date = (page: PublicPage) => guidePageDate(page) ?? ''
  return found.toSorted((a, b) => date(b).localeCompare(date(a)))
}

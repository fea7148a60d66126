import { z } from 'zod'

export const PublishPlatform = z.enum([
  'zhihu',
  'baijiahao',
  'csdn',
  'cnblogs',
  'juejin',
  'sohu',
  'jianshu',
  'toutiao',
  'nowcoder',
  'weibo',
  'xiaohongshu',
])
export type PublishPlatform = z.infer<typeof PublishPlatform>

interface PublishOption {
  key: string
  label: string
  required: boolean
  /** The choices that the executor reads from the account. */
  list?: string
  hint?: string
}

interface PublishRules {
  label: string
  /** With `draft_only` a person publishes from the returned editor link. */
  mode: 'publish' | 'draft_only'
  kind: 'article' | 'xiaohongshu'
  titleLength: { min: number; max: number }
  bodyLimit: number
  cover: 'required' | 'none'
  options: PublishOption[]
  /** Between two posts of one account. */
  intervalMinutes: number
  notice?: string
}

const article = {
  mode: 'publish',
  kind: 'article',
  titleLength: { min: 1, max: 100 },
  bodyLimit: 100_000,
  cover: 'none',
  options: [],
  intervalMinutes: 10,
} satisfies Omit<PublishRules, 'label'>

export const publishPlatforms: Record<PublishPlatform, PublishRules> = {
  zhihu: { ...article, label: '知乎' },
  baijiahao: {
    ...article,
    label: '百家号',
    titleLength: { min: 1, max: 64 },
    cover: 'required',
    notice: '正式发布必须带封面；提交后平台机审，可能要十几分钟。',
  },
  csdn: {
    ...article,
    label: 'CSDN',
    options: [
      {
        key: 'category',
        label: '专栏',
        required: false,
        list: 'columns',
        hint: '个人专栏名，可空',
      },
      { key: 'tags', label: '标签', required: false, hint: '逗号分隔，最多 5 个' },
      { key: 'description', label: '摘要', required: false, hint: '≤256 字，可空' },
    ],
    notice: '每天发文有配额（按账号等级）；连着发会被限频。',
  },
  cnblogs: {
    ...article,
    label: '博客园',
    options: [{ key: 'tags', label: '标签', required: false, hint: '逗号分隔，可空' }],
    notice: '同标题的博文已存在会被拒。公开页可能延迟十几分钟到几小时才能打开。',
  },
  juejin: {
    ...article,
    label: '掘金',
    options: [
      { key: 'category', label: '分类', required: true, list: 'categories' },
      { key: 'tags', label: '标签', required: true, hint: '最多 2 个，要和掘金标签库精确一致' },
      { key: 'description', label: '摘要', required: true, hint: '约 50~100 字' },
    ],
  },
  sohu: {
    ...article,
    label: '搜狐号',
    options: [{ key: 'channel', label: '频道', required: true, list: 'channels' }],
    notice: '发布成功后还要等审核（几分钟到更久）。',
  },
  jianshu: {
    ...article,
    label: '简书',
    options: [{ key: 'notebook', label: '文集', required: true, list: 'notebooks' }],
  },
  toutiao: {
    ...article,
    label: '今日头条',
    titleLength: { min: 2, max: 30 },
    notice: '头条没有草稿态，发出即公开。',
  },
  nowcoder: {
    ...article,
    label: '牛客',
    titleLength: { min: 1, max: 50 },
    intervalMinutes: 30,
    notice: '实名长帖，高风险写操作，务必低频、内容有价值。',
  },
  weibo: {
    ...article,
    label: '微博头条文章',
    mode: 'draft_only',
    notice: '微博头条文章只能存到草稿箱，返回编辑器链接，要人打开链接点发布。',
  },
  xiaohongshu: {
    ...article,
    label: '小红书',
    kind: 'xiaohongshu',
    titleLength: { min: 1, max: 20 },
    bodyLimit: 1000,
    cover: 'required',
    intervalMinutes: 30,
    notice: '风控偏紧：同一个号别短时间连续发，重要的号尽量少用自动化。',
  },
}

export const publishPlatformLabels = Object.fromEntries(
  PublishPlatform.options.map((id) => [id, publishPlatforms[id].label]),
) as Record<PublishPlatform, string>

import { z } from 'zod'
import { nullableText, required, text, textList } from '@/web/model/described-fields'
import { DateTime, QueryNumber, pageOf } from '@/web/model/field-types'
import { withOther } from '@/web/model/other-words'

/** The outside platforms that interview write-ups are collected from. */
export const ArticleSourcePlatform = z.enum(['xiaohongshu', 'niuke'])
export type ArticleSourcePlatform = z.infer<typeof ArticleSourcePlatform>

export const ContentProcessingStatus = z.enum(['PENDING', 'PROCESSING', 'COMPLETED', 'FAILED'])
export type ContentProcessingStatus = z.infer<typeof ContentProcessingStatus>

/** An objective question has a reference answer, a subjective one asks for the user's own story. */
export const QuestionKind = withOther(z.enum(['objective', 'subjective']), 'subjective')
export type QuestionKind = z.infer<typeof QuestionKind>

/** A question as one article asks it. */
export const ArticleQuestion = z.object({
  question: required('问题内容'),
  questionType: text('问题类型'),
  category: text('分类'),
  answer: text('原文中的回答'),
})
export type ArticleQuestion = z.infer<typeof ArticleQuestion>

export const InterviewArticle = z.object({
  id: z.number().optional().describe('文章ID'),
  sourceId: required('来源平台原始ID'),
  sourcePlatform: ArticleSourcePlatform.describe('来源平台'),
  url: nullableText('来源链接'),
  title: required('标题'),
  content: required('内容'),
  author: nullableText('作者'),
  authorAvatar: nullableText('作者头像'),
  tags: textList('标签'),
  likes: z.number().default(0).describe('点赞数'),
  comments: z.number().default(0).describe('评论数'),
  company: nullableText('公司'),
  position: nullableText('职位'),
  season: nullableText('招聘季'),
  city: nullableText('城市'),
  interviewType: nullableText('面试类型'),
  interviewRounds: z.number().nullish().describe('面试轮次'),
  processingStatus: ContentProcessingStatus.default('PENDING').describe('处理状态'),
  processingStage: nullableText('处理阶段'),
  extractedQuestions: z.array(ArticleQuestion).nullish().describe('提取的面试问题'),
  createdAt: DateTime.optional(),
  updatedAt: DateTime.optional(),
})
export type InterviewArticle = z.infer<typeof InterviewArticle>

/**
 * An article as a report quotes it. Reports also draw on internal material and on platforms that
 * are added later, and one such name must not make the whole report unreadable.
 */
export const ReportArticle = InterviewArticle.extend({
  sourcePlatform: nullableText('来源平台'),
})
export type ReportArticle = z.infer<typeof ReportArticle>

/** A question of the question bank. Several sources that ask the same share a `clusterKey`. */
export const InterviewQuestion = z.object({
  id: z.number().optional().describe('问题ID'),
  sourceId: required('来源ID'),
  normalizedQuestion: nullableText('标准化问题'),
  clusterKey: nullableText('问题聚合键'),
  questionType: QuestionKind.describe('问题类型'),
  category: nullableText('大类'),
  subCategory: nullableText('子类'),
  question: required('问题内容'),
  frequency: z.number().default(1).describe('出现频次'),
  sourceCount: z.number().default(1).describe('来源文章数'),
  relatedSourceIds: textList('聚合来源 sourceId 列表'),
  keywords: textList('关键词'),
  keypoints: textList('要点'),
  answer: nullableText('参考答案'),
  briefAnswer: nullableText('简要答案'),
  processingStatus: ContentProcessingStatus.default('PENDING').describe('处理状态'),
  articleId: z.number().nullish().describe('来源文章ID'),
  sourceArticleIds: z.array(z.number()).default([]).describe('来源文章 ID 列表'),
  sourceArticle: ReportArticle.nullish().describe('来源文章详情'),
  sourceArticles: z.array(ReportArticle).default([]).describe('来源文章详情列表'),
  createdAt: DateTime.optional(),
  updatedAt: DateTime.optional(),
})
export type InterviewQuestion = z.infer<typeof InterviewQuestion>

export const ArticleListQuery = z.object({
  sourcePlatform: ArticleSourcePlatform.optional().describe('按来源平台过滤'),
  company: text('按公司过滤'),
  processingStatus: ContentProcessingStatus.optional().describe('按处理状态过滤'),
  page: QueryNumber.default(1).describe('页码'),
  pageSize: QueryNumber.default(20).describe('每页数量'),
})
export type ArticleListQuery = z.infer<typeof ArticleListQuery>

const wholeNumbers = (value: unknown): unknown => {
  const pieces = typeof value === 'string' ? value.split(',') : value
  if (!Array.isArray(pieces)) return value
  return pieces
    .filter((piece) => typeof piece === 'number' || (typeof piece === 'string' && piece.trim()))
    .map(Number)
    .filter(Number.isInteger)
}

export const QuestionListQuery = z.object({
  questionType: QuestionKind.optional().describe('按类型过滤'),
  category: text('按大类过滤'),
  keyword: text('关键词搜索'),
  articleIds: z
    .preprocess(wholeNumbers, z.array(z.number()).optional())
    .describe('限定来源文章 ID 列表'),
  page: QueryNumber.default(1).describe('页码'),
  pageSize: QueryNumber.default(20).describe('每页数量'),
})
export type QuestionListQuery = z.infer<typeof QuestionListQuery>

export const QuestionSearchRequest = z.object({
  query: z.string().min(1).describe('搜索文本'),
  limit: QueryNumber.default(20).describe('返回数量'),
})
export type QuestionSearchRequest = z.infer<typeof QuestionSearchRequest>

export const ArticlePage = pageOf(InterviewArticle)
export type ArticlePage = z.infer<typeof ArticlePage>
export const QuestionPage = pageOf(InterviewQuestion)
export type QuestionPage = z.infer<typeof QuestionPage>

import { z } from 'zod'
import {
  DateTime,
  JsonObject,
  PositiveInt,
  QueryPositiveInt,
  queryPositiveInt,
} from '@/web/model/field-types'

const Kind = z.string().trim().min(1).max(60)
const Metadata = JsonObject.refine(
  (metadata) => JSON.stringify(metadata).length <= 16000,
  '识别信息不能超过 16000 字符',
)

/** What an agent learned about a recruiting site or a form control; never personal data. */
export const SiteNoteInput = z.object({
  title: z.string().trim().min(1).max(200),
  /** Freely named, such as `site`, `control` or `workflow`. */
  kind: Kind,
  /** Where it was learned; a note on a common control has none. */
  domain: z.string().trim().min(1).max(253).nullish(),
  /** How to recognise the case: platform, control type, lasting traits of the elements. */
  metadata: Metadata,
  markdown: z.string().trim().min(1).max(32000),
})
export type SiteNoteInput = z.infer<typeof SiteNoteInput>

export const SiteNoteCreate = SiteNoteInput.extend({
  kind: Kind.default('site'),
  metadata: Metadata.default({}),
})
export type SiteNoteCreate = z.infer<typeof SiteNoteCreate>

export const SiteNoteUpdate = SiteNoteInput.partial().extend({
  id: PositiveInt,
  /** As the writer read it. */
  expectedRevision: z.string().min(1).max(100),
})
export type SiteNoteUpdate = z.infer<typeof SiteNoteUpdate>

export const SiteExperienceNote = z.object({
  id: z.number(),
  title: z.string(),
  kind: z.string(),
  domain: z.string().nullable(),
  metadata: JsonObject,
  markdown: z.string(),
  revision: z.string(),
  createdAt: DateTime,
  updatedAt: DateTime,
})
export type SiteExperienceNote = z.infer<typeof SiteExperienceNote>

export const SiteNoteReadRequest = z.object({
  id: PositiveInt,
  startLine: PositiveInt.optional(),
  endLine: PositiveInt.optional(),
})
export type SiteNoteReadRequest = z.infer<typeof SiteNoteReadRequest>

export const SiteNoteWindow = SiteExperienceNote.extend({
  /** Lines of the whole note. */
  lineCount: z.number(),
  window: z.object({ startLine: z.number(), endLine: z.number(), isPartial: z.boolean() }),
})
export type SiteNoteWindow = z.infer<typeof SiteNoteWindow>

export const SiteNoteSearch = z.object({
  query: z
    .string()
    .trim()
    .min(1)
    .max(300)
    .describe(
      '一至三个关键特征，用空格分隔。笔记中出现任意一个词即为候选，按命中词数从多到少排列；重复的词只算一次，不区分大小写；按字面匹配，不做中文分词，也不扩展同义词。没有相关结果时，换更短的词重试。',
    ),
  kind: Kind.optional(),
  page: PositiveInt.default(1),
  pageSize: PositiveInt.max(20).default(10),
})
export type SiteNoteSearch = z.infer<typeof SiteNoteSearch>

export const SiteNoteSearchResult = z.object({
  items: z.array(
    SiteExperienceNote.pick({
      id: true,
      title: true,
      kind: true,
      domain: true,
      updatedAt: true,
    }).extend({
      snippet: z.string(),
      /** The words of the query found here, in lower case; often not all of them. */
      matchedTerms: z.array(z.string()),
    }),
  ),
  total: z.number(),
  page: z.number(),
  pageSize: z.number(),
})
export type SiteNoteSearchResult = z.infer<typeof SiteNoteSearchResult>

export const SiteNoteListQuery = z.object({
  keyword: z.string().trim().max(300).optional(),
  kind: Kind.optional(),
  page: QueryPositiveInt.default(1),
  pageSize: queryPositiveInt(100).default(20),
})
export type SiteNoteListQuery = z.infer<typeof SiteNoteListQuery>

export const SiteNoteList = z.object({ items: z.array(SiteExperienceNote), total: z.number() })
export type SiteNoteList = z.infer<typeof SiteNoteList>

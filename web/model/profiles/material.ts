import { z } from 'zod'
import { DateTime, JsonValue, PositiveInt, QueryPositiveInt } from '@/web/model/field-types'
import { withOther } from '@/web/model/other-words'

export const MaterialType = withOther(z.enum(['resume', 'photo', 'other']), 'other')
export type MaterialType = z.infer<typeof MaterialType>

/** Only résumés are parsed. */
export const MaterialParseStatus = z.enum(['PARSING', 'PARSED', 'FAILED'])
export type MaterialParseStatus = z.infer<typeof MaterialParseStatus>

export const Material = z.object({
  id: z.number().optional(),
  uid: z.number().describe('UID'),
  type: MaterialType.default('other').describe('材料类型'),
  path: z.string().describe('材料路径'),
  name: z.string().describe('材料名称'),
  description: z.string().nullish().describe('材料描述'),
  rawContent: z.string().nullish().describe('解析原文（resume 类型）'),
  parseStatus: MaterialParseStatus.nullish().describe('解析状态（resume 类型）'),
  parseError: z.string().nullish().describe('解析失败原因'),
  isFromPicture: z.boolean().nullish().describe('内容从图片识别'),
  fileSize: z.number().nullish().describe('文件大小'),
  parsedData: JsonValue.nullish().describe('解析后的结构化数据'),
  createdAt: DateTime.optional(),
  updatedAt: DateTime.optional(),
})
export type Material = z.infer<typeof Material>

export const MaterialList = z.array(Material)
export type MaterialList = z.infer<typeof MaterialList>

export const MaterialWithProfiles = Material.extend({
  category: z.string().nullish().describe('当前档案内的附件分类'),
  profiles: z.array(z.object({ id: z.number(), name: z.string() })).describe('关联的档案列表'),
})
export type MaterialWithProfiles = z.infer<typeof MaterialWithProfiles>

export const MaterialReference = z.object({ id: z.number().describe('材料ID') })
export type MaterialReference = z.infer<typeof MaterialReference>

/** The multipart form of an upload. */
export const MaterialUpload = z.object({
  file: z.file().optional().describe('文件'),
  description: z.string().optional().describe('材料描述'),
  type: MaterialType.default('other').describe('材料类型'),
  profileId: QueryPositiveInt.optional().describe('档案ID'),
})
export type MaterialUpload = z.infer<typeof MaterialUpload>

export const MaterialProfileLinks = z.object({
  profileIds: z.array(PositiveInt).describe('关联的档案 ID 列表'),
})
export type MaterialProfileLinks = z.infer<typeof MaterialProfileLinks>

import { z } from 'zod'
import { PositiveInt } from '@/web/model/field-types'
import { MaterialType } from './material'
import { ParsedResume } from './parsed-resume'

export const MaterialDetail = z.object({
  id: PositiveInt.describe('材料ID'),
  url: z.string().describe('文件外部链接'),
  path: z.string().describe('文件存储路径'),
  name: z.string().describe('文件名'),
  type: MaterialType.describe('材料类型'),
  description: z.string().nullish().describe('材料描述'),
  rawContent: z.string().nullish().describe('简历原始文本内容'),
  structuredInfo: ParsedResume.nullish().describe('简历结构化信息'),
})
export type MaterialDetail = z.infer<typeof MaterialDetail>

import { z } from 'zod'
import { ModelText } from '@/src/agent-worker/tools'

export const PageStep = z.object({
  type: z.enum(['fill', 'select', 'options', 'click', 'press', 'scroll', 'wait', 'upload']),
  ref: ModelText.optional().describe('元素编号，如 12；fill、options、click 需要，upload 可用'),
  value: ModelText.optional().describe(
    'fill 的内容。选项写文字；多选用顿号分隔；多级选项用 / 分隔，如 浙江省/杭州市；日期如 2004-09-18；起止时间如 2023-09-01 至 2027-06-30；勾选或开关写 是 或 否；写空字符串是清空',
  ),
  key: z.string().optional().describe('press 的按键：Tab、Escape、方向键或 Backspace'),
  dy: z.number().min(-3000).max(3000).optional().describe('scroll 的像素，向下为正'),
  ms: z.number().int().min(0).max(10_000).optional().describe('wait 的毫秒数'),
  field: z.string().optional().describe('upload 的上传项名称'),
  files: z.array(z.string()).min(1).max(5).optional().describe('upload 的附件名称或编号'),
})
export type PageStep = z.infer<typeof PageStep>

export const numberIn = ({ ref }: PageStep) => /\d+/.exec(ref ?? '')?.[0]

export const refOf = (step: PageStep) => {
  const number = numberIn(step)
  if (!number) throw new Error(`${step.type} 需要 ref`)
  return number
}

export const isFill = ({ type }: PageStep) => type === 'fill' || type === 'select'
/** What a site may refuse afterwards. */
export const isGiven = (step: PageStep) => isFill(step) || step.type === 'upload'

import { randomUUID } from 'node:crypto'
import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { chooseFiles } from './file-upload'
import type { Page } from './page'
import type { PageLink } from './page-link'
import { findOptionValue } from './select-options'
import type { ToolParts } from './tools'

export const PageStep = z.object({
  type: z.enum(['fill', 'select', 'click', 'press', 'scroll', 'wait', 'upload']),
  ref: z.string().optional().describe('元素编号，如 e3_12；fill、select、click 需要'),
  value: z.string().optional().describe('fill 的内容，或 select 选项的文字'),
  key: z.string().optional().describe('press 的按键：Tab、Escape、方向键或 Backspace'),
  dy: z.number().min(-3000).max(3000).optional().describe('scroll 的像素，向下为正'),
  ms: z.number().int().min(0).max(10_000).optional().describe('wait 的毫秒数'),
  field: z.string().optional().describe('upload 的上传项名称'),
  files: z.array(z.string()).min(1).max(5).optional().describe('upload 的附件名称或编号'),
})
export type PageStep = z.infer<typeof PageStep>

const labels: Record<PageStep['type'], string> = {
  fill: '填写',
  select: '选择',
  click: '点击',
  press: '按键',
  scroll: '滚动',
  wait: '等待',
  upload: '上传',
}

/** Files go up only when the user has asked for it in this turn; otherwise the user does it. */
export interface UploadRight {
  isGranted: () => boolean
}

export function createPageSteps(
  parts: ToolParts,
  page: Page,
  link: PageLink,
  uploads: UploadRight,
) {
  const { ask, run, signal } = parts

  async function onControl({ type, ref, value }: PageStep) {
    if (!ref) throw new Error(`${type} 需要 ref`)
    const control = await page.find(ref)
    try {
      await ask({ action: type, ref: control.ref, value })
    } finally {
      page.changed()
    }
    return control.name
  }

  /** The agent names an option by what the page shows, its text. */
  async function select(step: PageStep): Promise<string> {
    try {
      return await onControl(step)
    } catch (error) {
      const { ref = '', value: text = '' } = step
      if (!(error instanceof Error) || !error.message.includes('选项不存在')) throw error
      const { name } = await page.find(ref)
      const value = await findOptionValue(link, name, text)
      if (value === undefined) throw error
      await onControl({ ...step, value })
      const chosen = await page.find(ref)
      if (chosen.value !== text.trim()) {
        throw new Error(`选中的是「${chosen.value}」，请核对`, { cause: error })
      }
      return name
    }
  }

  async function upload({ field = '', files = [] }: PageStep) {
    if (!uploads.isGranted()) {
      throw new Error('上传要由用户操作；只有用户在本轮明确要求代为上传时才可以上传')
    }
    const paths = files.map((wanted) => {
      const known = run.attachments.find(({ id, name }) => String(id) === wanted || name === wanted)
      if (!known) throw new Error(`没有名为「${wanted}」的附件`)
      return known.localPath
    })
    try {
      return await chooseFiles(link, field, paths)
    } finally {
      page.changed()
    }
  }

  /** Answers what it was done to. */
  async function carryOut(step: PageStep): Promise<string> {
    switch (step.type) {
      case 'wait':
        await sleep(step.ms ?? 1000, undefined, { signal })
        page.changed()
        return ''
      case 'press':
      case 'scroll':
        await ask({ action: step.type, key: step.key, dy: step.dy ?? 600 })
        page.changed()
        return step.key ?? ''
      case 'upload':
        return upload(step)
      case 'select':
        return select(step)
      default:
        return onControl(step)
    }
  }

  /** Marks the step in the page's recording; one that is lost costs nothing. */
  function mark(id: string, step: PageStep, phase: 'start' | 'success' | 'error') {
    const marker = { id, actor: 'agent', action: labels[step.type], phase, timestamp: Date.now() }
    ask({ action: 'task_hook', hook: 'replay_action', marker }).catch(() => {})
  }

  /** Answers a line for each step. After a failed click nothing is where it was expected. */
  return async function takeSteps(steps: PageStep[]) {
    const lines: string[] = []
    let failed = false
    for (const [at, step] of steps.entries()) {
      const id = randomUUID()
      mark(id, step, 'start')
      try {
        const target = await carryOut(step)
        lines.push(`${at + 1}. ${labels[step.type]}${target && `「${target}」`}：完成`)
        mark(id, step, 'success')
      } catch (error) {
        signal.throwIfAborted()
        failed = true
        const reason = error instanceof Error ? error.message : String(error)
        lines.push(`${at + 1}. ${labels[step.type]}：失败，${reason}`)
        mark(id, step, 'error')
        if (step.type !== 'fill' && step.type !== 'select') {
          if (at + 1 < steps.length) lines.push('后面的步骤没有执行')
          break
        }
      }
    }
    return { lines, failed }
  }
}

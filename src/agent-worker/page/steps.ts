import { randomUUID } from 'node:crypto'
import { basename } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import { ModelText, type ToolParts } from '@/src/agent-worker/tools'
import type { Control } from './fields'
import type { Fill } from './fill'
import { plain } from './places'
import { createPressing } from './pressing'
import { createReview, type Filled } from './review'
import type { PageScripts } from './scripts'
import type { Stir } from './stir'
import { isKey, type Touch } from './touch'
import type { Upload } from './upload'
import { digitsOf } from './writing'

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

/** Of the options of one list. */
const MOST_TOLD = 500

const LONGEST_NAME = 40

const labels: Record<PageStep['type'], string> = {
  fill: '填写',
  select: '选择',
  options: '查看选项',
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

export interface StepParts {
  run: PageScripts
  touch: Touch
  fill: Fill
  upload: Upload
  uploads: UploadRight
  /** What was filled in, by the reference of the control. */
  filled: Map<string, { name: string; value: string; shown: string }>
  stir: Stir
}

interface Done {
  target: string
  note: string
  end?: string
  /** Why there is nothing to tell, though nothing has failed. */
  unread?: string
  /** The site has only said why not: what comes next would meet another page than was expected. */
  isVain?: boolean
}

/** A list that shows what it holds would be called by what it held before. */
function fieldName({ kind, name, caption, place }: Control): string {
  const beside = kind === 'list' && !name.includes(place.caption) ? place.caption : ''
  return (caption || beside || name).slice(0, LONGEST_NAME)
}

const numberIn = ({ ref }: PageStep) => /\d+/.exec(ref ?? '')?.[0]

const refOf = (step: PageStep) => {
  const number = numberIn(step)
  if (!number) throw new Error(`${step.type} 需要 ref`)
  return number
}

/** What the site may keep at once. */
const FILLS: PageStep['type'][] = ['fill', 'select', 'options', 'upload']

const isFill = ({ type }: PageStep) => type === 'fill' || type === 'select'
/** What a site may refuse afterwards. */
const isGiven = (step: PageStep) => isFill(step) || step.type === 'upload'

/** Dates get marks of their own. */
const digitsIn = (text: string) => (/^[\d\s./~至到-]+$/.test(text) ? text.replace(/\D/g, '') : text)

export function createPageSteps(
  { ask, run: { attachments }, signal }: ToolParts,
  { run, touch, fill, upload, uploads, filled, stir }: StepParts,
) {
  /** What a field forgets as it was written may do without its unit, its hyphens and its +86. */
  async function fillPlainly(ref: string, value: string) {
    const digits = digitsOf(value)
    const { kind, isCombined } = await fill.describe(ref)
    const isTyped = kind === 'text' && !isCombined && digits !== undefined && digits !== value
    try {
      return await fill.fill(ref, value)
    } catch (error) {
      signal.throwIfAborted()
      if (!isTyped) throw error
      return fill.fill(ref, digits).catch(() => {
        throw error
      })
    }
  }

  async function fillIn(step: PageStep, next: PageStep | undefined) {
    const ref = refOf(step)
    const { value = '' } = step
    const control = await fill.describe(ref)
    const { name, pair = [] } = control
    // Start and end share one calendar, which wants both before it keeps either.
    const isRange = next && isFill(next) && [ref, numberIn(next)].join() === pair.join()
    const wanted = isRange ? `${value} 至 ${next.value}` : value
    const end = isRange ? { end: (await fill.describe(refOf(next))).name } : {}
    const { now, pressed, passed, stays } = await fillPlainly(ref, wanted)
    const isAsked =
      pressed !== '' ||
      now === name ||
      plain(now).includes(plain(wanted)) ||
      digitsIn(now) === digitsIn(wanted)
    filled.set(ref, { name, value: isAsked ? wanted : now, shown: now })
    const others = passed && `，没有选择网页列出的：${passed}`
    const rest = stays && `，「${stays}」也还选着`
    // Several questions may be answered with 是.
    const isTold = !pressed || pressed.includes(control.question)
    const question = isTold ? '' : `，回答的是「${control.question}」`
    const note = question + (isAsked ? others : `，现在是「${now}」`) + rest
    return { target: pressed || fieldName(control), note, ...end }
  }

  async function uploadFiles({ ref, field = '', files = [] }: PageStep) {
    if (!uploads.isGranted()) {
      throw new Error('上传要由用户操作；只有用户在本轮明确要求代为上传时才可以上传')
    }
    const paths = files.map((wanted) => {
      const known = attachments.find(({ id, name }) => String(id) === wanted || name === wanted)
      if (!known) throw new Error(`没有名为「${wanted}」的附件`)
      return known.localPath
    })
    const [number] = /\d+/.exec(ref ?? '') ?? []
    await upload(number ?? field, paths)
    const names = paths.map((path) => basename(path)).join('、')
    // Pages that send it at once take it out of its field and show a picture in its place.
    if (number) filled.set(number, { name: field, value: names, shown: names })
    return names
  }

  const press = createPressing(run, touch, stir)

  /** Answers what it was done to, and the end of a time that was filled in along with its start. */
  async function carryOut(step: PageStep, next: PageStep | undefined): Promise<Done> {
    const done = { target: '', note: '' }
    switch (step.type) {
      case 'wait':
        await sleep(step.ms ?? 1000, undefined, { signal })
        return done
      case 'press': {
        const key = step.key ?? ''
        if (key === 'Enter') throw new Error('Enter 可能提交表单，请交给用户操作')
        if (!isKey(key)) throw new Error('不支持的按键')
        await touch.press(key)
        await touch.settle()
        return { ...done, target: key }
      }
      case 'scroll':
        await run(z.unknown(), 'scroll', step.dy ?? 600)
        await touch.settle()
        return done
      case 'upload':
        return { ...done, target: await uploadFiles(step) }
      case 'options': {
        const ref = refOf(step)
        const { name } = await fill.describe(ref)
        const texts = await fill.optionsOf(ref)
        const rest = texts.length > MOST_TOLD ? ` 等 ${texts.length} 项` : ''
        const told = texts.slice(0, MOST_TOLD).join('、')
        if (!told) return { ...done, target: name, unread: '没有读到选项，可以直接填写要选的文字' }
        return { ...done, target: name, note: `，可选：${told}${rest}` }
      }
      case 'click': {
        const ref = refOf(step)
        const { name } = await fill.describe(ref)
        const against = await press(ref)
        return {
          ...done,
          target: name,
          note: against && `，网页提示：${against}`,
          isVain: against !== '',
        }
      }
      default:
        return fillIn(step, next)
    }
  }

  const review = createReview(run, touch, stir)

  /** What a failure is about, as far as it is still there. */
  async function nameOf(step: PageStep) {
    const number = numberIn(step)
    const control = number && (await fill.describe(number).catch(() => undefined))
    return control ? `「${isFill(step) ? fieldName(control) : control.name}」` : ''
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
    /** What a site refuses as it was written may do without its unit, its hyphens and its +86. */
    async function tryDigits({ ref, value, line }: Filled): Promise<boolean> {
      const digits = digitsOf(value)
      if (digits === undefined || digits === value) return false
      try {
        await review.begin(ref)
        const again = { type: 'fill', ref, value: digits } as const
        await touch.asStep(true, () => fillIn(again, undefined))
      } catch {
        signal.throwIfAborted()
        return false
      }
      await review.note({ ref, value: digits, line })
      lines[line] = lines[line]!.replace(/：完成.*$/s, `：完成，现在是「${digits}」`)
      return true
    }
    async function lookBack() {
      const faults = []
      for (const fault of await review.end()) if (!(await tryDigits(fault))) faults.push(fault)
      for (const { line, fault } of [...faults, ...(await review.end())]) {
        failed = true
        lines[line] = lines[line]!.replace(/：完成.*$/s, `：失败，${fault}`)
      }
    }
    for (let at = 0; at < steps.length;) {
      const step = steps[at]!
      const id = randomUUID()
      mark(id, step, 'start')
      // What follows may lead elsewhere, or begin the same fields anew.
      await (isGiven(step) ? review.begin(numberIn(step) ?? '') : lookBack())
      try {
        const { target, note, end, unread, notice, isVain } = await touch.asStep(
          FILLS.includes(step.type),
          () => carryOut(step, steps[at + 1]),
        )
        const told = (unread ?? `完成${note}`) + (notice && `，${notice}`)
        lines.push(`${at + 1}. ${labels[step.type]}${target && `「${target}」`}：${told}`)
        if (isGiven(step)) {
          const { value = '' } = step
          await review.note({ ref: numberIn(step) ?? '', value, line: lines.length - 1, notice })
        }
        if (end !== undefined) {
          at += 1
          lines.push(`${at + 1}. ${labels[step.type]}「${end}」：完成`)
          const { value = '' } = steps[at]!
          await review.note({ ref: refOf(steps[at]!), value, line: lines.length - 1 })
        }
        mark(id, step, 'success')
        at += 1
        if (isVain && at < steps.length) {
          lines.push('后面的步骤没有执行')
          break
        }
      } catch (error) {
        signal.throwIfAborted()
        failed = true
        at += 1
        const reason = error instanceof Error ? error.message : String(error)
        lines.push(
          `${at}. ${labels[step.type]}${await nameOf(step)}：失败，${reason.replace(/^Error: /, '')}`,
        )
        mark(id, step, 'error')
        if (!isFill(step)) {
          if (at < steps.length) lines.push('后面的步骤没有执行')
          break
        }
      }
    }
    await lookBack()
    return { lines, failed }
  }
}

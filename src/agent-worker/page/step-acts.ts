import { basename } from 'node:path'
import { setTimeout as sleep } from 'node:timers/promises'
import { z } from 'zod'
import type { ToolParts } from '@/src/agent-worker/tools'
import { pageTexts, stepTexts } from '@/web/model/agents/model-texts'
import type { Control } from './fields'
import type { Fill } from './fill'
import { isFill, numberIn, type PageStep, refOf } from './page-step'
import { plain } from './places'
import { createPressing } from './pressing'
import type { PageScripts } from './scripts'
import type { Stir } from './stir'
import { isKey, type Touch } from './touch'
import type { Upload } from './upload'
import { digitsOf, isCountOf } from './writing'

/** Of the options of one list. */
const MOST_TOLD = 500

const LONGEST_NAME = 40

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
  against?: string
}

/** A list that shows what it holds would be called by what it held before. */
function fieldName({ kind, name, caption, place }: Control): string {
  const beside = kind === 'list' && !name.includes(place.caption) ? place.caption : ''
  return (caption || beside || name).slice(0, LONGEST_NAME)
}

/** Dates get marks of their own. */
const digitsIn = (text: string) => (/^[\d\s./~至到-]+$/.test(text) ? text.replace(/\D/g, '') : text)

/** What each kind of step does to the page. */
export function createStepActs(
  { run: { attachments }, signal }: ToolParts,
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
    const { value } = step
    // An empty one would take out what stands there.
    if (value === undefined) throw new Error('fill 需要 value')
    const control = await fill.describe(ref)
    const { name, pair = [] } = control
    // Start and end share one calendar, which wants both before it keeps either.
    const isRange = next?.value && isFill(next) && [ref, numberIn(next)].join() === pair.join()
    const wanted = isRange ? `${value} 至 ${next.value}` : value
    const end = isRange ? { end: (await fill.describe(refOf(next))).name } : {}
    const { now, pressed, passed, stays } = await fillPlainly(ref, wanted)
    const isAsked =
      pressed !== '' ||
      now === name ||
      plain(now).includes(plain(wanted)) ||
      isCountOf(now, wanted) ||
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

  async function uploadFiles(step: PageStep) {
    const { field = '', files = [] } = step
    if (!uploads.isGranted()) throw new Error(stepTexts.notGranted)
    const paths = files.map((wanted) => {
      const known = attachments.find(({ id, name }) => String(id) === wanted || name === wanted)
      if (!known) throw new Error(`没有名为「${wanted}」的附件`)
      return known.localPath
    })
    if (paths.length === 0) throw new Error('upload 需要 files')
    const number = numberIn(step)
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
        return { ...done, target: name, note: `，${pageTexts.options}${told}${rest}` }
      }
      case 'click': {
        const ref = refOf(step)
        const { name } = await fill.describe(ref)
        const against = await press(ref)
        return { ...done, target: name, against }
      }
      default:
        return fillIn(step, next)
    }
  }

  /** What a failure is about, as far as it is still there. */
  async function nameOf(step: PageStep) {
    const number = numberIn(step)
    const control = number && (await fill.describe(number).catch(() => undefined))
    if (!control) return ''
    return isFill(step) ? fieldName(control) : control.name
  }

  return { fillIn, carryOut, nameOf }
}

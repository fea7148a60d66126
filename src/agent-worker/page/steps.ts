import { randomUUID } from 'node:crypto'
import type { ToolParts } from '@/src/agent-worker/tools'
import { stepHead, stepLabels, stepTexts } from '@/web/model/agents/model-texts'
import { isFill, isGiven, numberIn, type PageStep, refOf } from './page-step'
import { createReview, type Filled } from './review'
import { createStepActs, type StepParts } from './step-acts'
import { digitsOf } from './writing'

/** What the site may keep at once. */
const FILLS: PageStep['type'][] = ['fill', 'select', 'options', 'upload']

const lineOf = (number: number, { type }: PageStep, target: string, told: string) =>
  `${number}. ${stepHead(type, target)}${told}`

const reasonOf = (error: unknown) =>
  (error instanceof Error ? error.message : String(error)).replace(/^Error: /, '')

const FINISHED = new RegExp(`：${stepTexts.done}.*$`, 's')

/** Takes one step after the other, and tells what has become of each. */
export function createPageSteps(parts: ToolParts, hands: StepParts) {
  const { ask, signal } = parts
  const { run, touch, stir, filled } = hands
  const { fillIn, carryOut, nameOf } = createStepActs(parts, hands)
  const review = createReview(run, touch, stir)

  /** Marks the step in the page's recording; one that is lost costs nothing. */
  function mark(id: string, { type }: PageStep, phase: 'start' | 'success' | 'error') {
    const marker = { id, actor: 'agent', action: stepLabels[type], phase, timestamp: Date.now() }
    ask({ action: 'task_hook', hook: 'replay_action', marker }).catch(() => {})
  }

  /** Answers a line for each step, and what the page has said last to a press. */
  return async function takeSteps(steps: PageStep[]) {
    const lines: string[] = []
    let failed = false
    let said = ''
    const tellAnew = (line: number, told: string) => {
      lines[line] = lines[line]!.replace(FINISHED, () => `：${told}`)
    }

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
      tellAnew(line, `${stepTexts.done}，现在是「${digits}」`)
      return true
    }

    async function lookBack() {
      const faults = []
      for (const fault of await review.end()) if (!(await tryDigits(fault))) faults.push(fault)
      for (const { ref, line, fault, now } of [...faults, ...(await review.end())]) {
        failed = true
        tellAnew(line, `${stepTexts.failed}${fault}`)
        const known = filled.get(ref)
        if (known && now) filled.set(ref, { ...known, value: now, shown: now })
        else filled.delete(ref)
      }
    }

    /** Answers how many steps that were: the end of a time goes along with its start. */
    async function takeStep(at: number) {
      const [step, next] = [steps[at]!, steps[at + 1]]
      const done = await touch.asStep(FILLS.includes(step.type), () => carryOut(step, next))
      const { target, note, end, unread, notice, against = '' } = done
      const heard = [against, notice].filter(Boolean)
      if (step.type === 'click') said = heard.at(-1) ?? said
      const told = [
        unread ?? `${stepTexts.done}${note}`,
        ...heard.map((text) => `网页提示：${text}`),
      ]
      const line = lines.push(lineOf(at + 1, step, target, told.join('，'))) - 1
      const { value = '' } = step
      if (isGiven(step)) await review.note({ ref: numberIn(step) ?? '', value, line, notice })
      if (end === undefined || !next) return { count: 1, isVain: against !== '' }
      lines.push(lineOf(at + 2, step, end, stepTexts.done))
      await review.note({ ref: refOf(next), value: next.value ?? '', line: line + 1 })
      return { count: 2, isVain: false }
    }

    for (let at = 0; at < steps.length;) {
      const step = steps[at]!
      const id = randomUUID()
      let goesOn: boolean
      mark(id, step, 'start')
      // What follows may lead elsewhere, or begin the same fields anew.
      await (isGiven(step) ? review.begin(numberIn(step) ?? '') : lookBack())
      try {
        const { count, isVain } = await takeStep(at)
        mark(id, step, 'success')
        at += count
        goesOn = !isVain
      } catch (error) {
        signal.throwIfAborted()
        failed = true
        at += 1
        lines.push(lineOf(at, step, await nameOf(step), `${stepTexts.failed}${reasonOf(error)}`))
        mark(id, step, 'error')
        // After a failed click nothing is where it was expected.
        goesOn = isFill(step)
      }
      if (goesOn || at === steps.length) continue
      lines.push('后面的步骤没有执行')
      break
    }
    await lookBack()
    return { lines, failed, said }
  }
}

import { z } from 'zod'
import { spokenChoice } from '@/web/model/applications/spoken-choice'
import { readForm } from './form-reading'
import type { Page } from './page/page'
import { isGiven, numberIn, PageStep } from './page/page-step'
import { type AgentTool, outcomeOf, type ToolParts } from './tools'

const Steps = z.object({ actions: z.array(PageStep) })
const Place = z.object({ url: z.string() })

const letters = (text: string) => text.replaceAll(/[^\p{L}\p{N}]/gu, '')
/** Of a promise, as cards tell it: long ones are cut off there. */
const TOLD_LENGTH = 40

const notYet = (name: string) =>
  `「${name}」是承诺或授权，没有勾选：由用户在确认卡片上决定，确认后才勾选。网页要先勾选它才能继续时，用 ask_user_question 写出原文，问用户是否同意。`

/** Whether somebody was asked about the very words, and has agreed. */
function hasAgreed(name: string, said: readonly string[]): boolean {
  const words = letters(name)
  return said.some((text) => {
    const lines = text.split('\n')
    const at = lines.findIndex((line) => letters(line).includes(words))
    const answer = lines[at + 1] ?? ''
    return at >= 0 && (answer === '同意' || spokenChoice(['同意', '不同意'], answer) === '同意')
  })
}

const originOf = (url: string) => (URL.canParse(url) ? new URL(url).origin : '')

/** Promises that stand open on a page, by the references of their boxes. */
function promisesOn(page: Page): Map<string, string> {
  const form = page.seen && readForm(page.seen, [])
  const fields = form?.groups.flatMap((group) => group.fields) ?? []
  return new Map(
    fields.flatMap(({ ref, kind, value, name }): [string, string][] =>
      ref && kind === 'agreement' && value === '' ? [[ref, name]] : [],
    ),
  )
}

/** An identity number, whatever field it goes into and whatever stands beside it. */
const tellsIdentity = ({ value = '' }: PageStep) =>
  /(?<!\d)(?:\d[\s-]?){17}[\dx](?![a-z\d])/i.test(value)

/**
 * What needs its user's word before it is done on a page: a promise in their name, and their papers on their
 * way to a site that they don't know.
 */
export function withUsersWord(
  act: AgentTool,
  { ask, run }: Pick<ToolParts, 'ask' | 'run'>,
  page: Page,
): AgentTool {
  const said = [
    ...run.history.filter(({ role }) => role === 'user').map(({ text }) => text),
    run.text,
  ]
  /** Where they have been at work themselves. */
  const pressed = (run.missed?.forms ?? []).flatMap((view) => Place.safeParse(view).data?.url ?? [])
  const card = run.inCloud && run.confirmation?.approved ? run.confirmationState?.summary : ''
  const mayPromise = (name: string) =>
    letters(card ?? '').includes(letters(name).slice(0, TOLD_LENGTH)) || hasAgreed(name, said)

  return {
    ...act,
    async run(input, callId) {
      const steps = Steps.safeParse(input).data?.actions ?? []
      const open = promisesOn(page)
      const promise = steps
        .flatMap((step) => open.get(numberIn(step) ?? '') ?? [])
        .find((name) => !mayPromise(name))
      if (promise) return { text: notYet(promise), isError: true }
      const url = page.seen?.url
      if (url && originOf(url) !== originOf(run.url) && steps.some(isGiven)) {
        const isPaper = steps.some((step) => step.type === 'upload' || tellsIdentity(step))
        const answer = await ask({ action: 'task_hook', hook: 'form_place', url, isPaper, pressed })
        const outcome = outcomeOf(answer)
        if (outcome.isError) return outcome
      }
      return act.run(input, callId)
    },
  }
}

import type { FormField, FormPage } from '@/web/model/agents/cloud-commands'

/** By the names of their fields. */
export type OwnAnswers = Map<string, string>

const KINDS: FormField['kind'][] = ['text', 'choice', 'date']

/** What stands in a form, as far as a name says which field is meant. */
function answersIn(pages: readonly FormPage[]): Map<string, string> {
  const fields = pages.flatMap(({ groups }) => groups.flatMap((group) => group.fields))
  const isAlone = ({ name }: FormField) => fields.filter((one) => one.name === name).length === 1
  const told = fields.filter((one) => KINDS.includes(one.kind) && isAlone(one))
  return new Map(told.map(({ name, value }) => [name, value]))
}

/**
 * What users have changed in their forms by themselves: a page that is opened anew forgets it, and whoever
 * fills it in again would go by what was there before.
 */
export function createOwnAnswers() {
  const tasks = new Map<string, OwnAnswers>()
  /** `left`: the form as its agent gave it back; `found`: as it was at the user's own presses since. */
  return (taskId: string, left: readonly FormPage[], found: readonly FormPage[]): OwnAnswers => {
    const [before, now] = [answersIn(left), answersIn(found)]
    // Whoever has said it otherwise since means that.
    const known = [...(tasks.get(taskId) ?? [])].filter(([name, value]) =>
      ['', undefined, value].includes(before.get(name)),
    )
    const changed = [...now].filter(
      ([name, value]) => value !== '' && before.has(name) && before.get(name) !== value,
    )
    const own = new Map([...known, ...changed])
    tasks.set(taskId, own)
    return own
  }
}

import type { FormField, FormPage } from '@/web/model/agents/cloud-commands'

/** By the names of their fields. */
export type OwnAnswers = Map<string, string>

const KINDS: FormField['kind'][] = ['text', 'choice', 'date']

/** "第2个平均成绩", where a page asks the same of several schools. */
export const nameAmong = (name: string, place: number, count: number): string =>
  count > 1 ? `第${place + 1}个${name}` : name

/** What stands in a form, as far as a name says which field is meant. */
function answersIn(pages: readonly FormPage[]): Map<string, string> {
  const all = pages.map(({ groups }) => groups.flatMap((group) => group.fields))
  const isOnOnePage = (name: string) =>
    all.filter((fields) => fields.some((one) => one.name === name)).length === 1
  return new Map(
    all.flatMap((fields) =>
      fields.flatMap((field): [string, string][] => {
        const { name, kind, value } = field
        const namesakes = fields.filter((one) => one.name === name)
        const called = nameAmong(name, namesakes.indexOf(field), namesakes.length)
        return KINDS.includes(kind) && isOnOnePage(name) ? [[called, value]] : []
      }),
    ),
  )
}

/** With more at once a page was opened anew, or emptied by its site. */
const MOST_EMPTIED = 0.3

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
    const others = [...now].filter(
      ([name, value]) => before.has(name) && before.get(name) !== value,
    )
    const emptied = others.filter(([, value]) => value === '')
    const filled = [...before.values()].filter(Boolean)
    const isByHand = emptied.length <= Math.max(2, filled.length * MOST_EMPTIED)
    const changed = others.filter(([, value]) => value !== '' || isByHand)
    const own = new Map([...known, ...changed])
    tasks.set(taskId, own)
    return own
  }
}

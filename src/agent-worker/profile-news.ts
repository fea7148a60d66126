import { profileNewsLine } from '@/web/model/agents/model-texts'
import { readJson } from '@/web/model/read-json'

type Leaves = Map<string, string>

function leavesOf(value: unknown, path: string[] = []): [string, string][] {
  if (typeof value === 'string') return [[path.join('.'), value]]
  if (typeof value !== 'object' || value === null) return []
  return Object.entries(value).flatMap(([key, part]) => leavesOf(part, [...path, key]))
}

const readLeaves = (profile: string): Leaves => new Map(leavesOf(readJson(profile)))

/** What a profile has come to say since a task's form was last filled in from it, one line for each field. */
export function createProfileNews() {
  const tasks = new Map<string, string>()
  return (taskId: string, profile: string): string[] => {
    const before = tasks.get(taskId) ?? profile
    tasks.set(taskId, profile)
    if (before === profile) return []
    const now = readLeaves(profile)
    return [...readLeaves(before)].flatMap(([path, was]) => {
      const is = now.get(path) ?? ''
      return was === '' || was === is
        ? []
        : profileNewsLine(path, JSON.stringify(was), JSON.stringify(is))
    })
  }
}

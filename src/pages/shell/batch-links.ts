import type { TaskEntry } from '@/web/model/client/desktop-state'

export interface CheckedLink {
  /** Normalised, or the line as typed when it is no address. */
  url: string
  error: string | null
}

type Known = Pick<TaskEntry, 'kind' | 'archived' | 'url' | 'applicationUrl'>

function readLink(line: string): { url: string; isWeb: boolean } {
  if (!URL.canParse(line)) return { url: line, isWeb: false }
  const { href, protocol, username, password } = new URL(line)
  return { url: href, isWeb: /^https?:$/.test(protocol) && !username && !password }
}

/** One entry for each line; a link counts where it stands first. */
export function checkLinks(text: string, tasks: readonly Known[]): CheckedLink[] {
  const lines = text.split(/[\r\n]+/).flatMap((line) => line.trim() || [])
  const taken = new Set(
    tasks
      .filter(({ kind, archived }) => kind === 'application' && !archived)
      .flatMap(({ url, applicationUrl }) => [url, applicationUrl]),
  )
  const seen = new Set<string>()
  return lines.map((line) => {
    const { url, isWeb } = readLink(line)
    const isRepeated = seen.has(url)
    seen.add(url)
    if (!isWeb) return { url, error: '需要完整 HTTP(S) 招聘链接' }
    if (taken.has(url)) return { url, error: '已有投递任务' }
    return { url, error: isRepeated ? '重复链接' : null }
  })
}

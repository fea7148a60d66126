import type { TaskDownload } from './client/desktop-state'

interface DownloadText {
  tone: 'info' | 'success' | 'warning'
  text: string
  isRunning: boolean
}

/** What has become of a file that its user has taken from a site. */
export function downloadText({ path, state }: TaskDownload): DownloadText {
  const [, folder = '', name = path] = /^(.*)[/\\]([^/\\]+)$/.exec(path) ?? []
  const isRunning = state === 'running'
  if (isRunning) return { isRunning, tone: 'info', text: `正在下载「${name}」` }
  if (state === 'saved')
    return { isRunning, tone: 'success', text: `「${name}」已保存到 ${folder}` }
  const text = `「${name}」没有下载下来，需要时请在网页上重新下载`
  return { isRunning, tone: 'warning', text }
}

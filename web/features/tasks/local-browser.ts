import { z } from 'zod'
import { apiOf } from '@/web/core/api/calls'
import { profileContentCalls } from '@/web/model/calls/profile-content'
import type { ExecutionPreference } from './execution-mode'
import type { LaunchRequest } from './start-application'

const SECOND = 1000

const LocalTask = z.object({ id: z.string(), ticket: z.string() })
const Refusal = z.object({ error: z.string() })

/** Asks the service that drives the user's own browser. It answers on the page's own origin. */
export async function localBrowserRequest(operation: string, body: object = {}): Promise<unknown> {
  const patience = operation.startsWith('tasks/session/') ? 30 * SECOND : 15 * SECOND
  const response = await fetch(`/local-browser-api/${operation}`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    signal: AbortSignal.timeout(patience),
  })
  if (response.status >= 500) throw new Error('本机浏览器服务尚未启动')
  const answer: unknown = await response.json().catch(() => null)
  if (!response.ok) throw new Error(Refusal.safeParse(answer).data?.error || '本机浏览器请求失败')
  return answer
}

const ExtensionAnswer = z.looseObject({
  channel: z.literal('vandu-extension-response'),
  id: z.string(),
  code: z.string().optional().catch(undefined),
  error: z.string().optional().catch(undefined),
})
type ExtensionAnswer = z.infer<typeof ExtensionAnswer>

const isBeingUpdated = ({ code, error }: ExtensionAnswer) =>
  code === 'EXTENSION_UPDATED' || /Extension context invalidated/i.test(error ?? '')

/** Asks the browser extension, which listens to messages of the page. */
export function extensionRequest(type: string, ticket?: string): Promise<ExtensionAnswer> {
  const id = crypto.randomUUID()
  const isPing = type === 'ping'
  const waiting = new AbortController()
  return new Promise<ExtensionAnswer>((resolve, reject) => {
    let isUpdating = false
    const hear = ({ source, origin, data }: MessageEvent<unknown>) => {
      if (source !== window || origin !== location.origin) return
      const answer = ExtensionAnswer.safeParse(data).data
      if (answer?.id !== id) return
      if (isBeingUpdated(answer)) isUpdating = true
      else if (answer.error) reject(new Error(answer.error))
      else resolve(answer)
    }
    const giveUp = () => {
      const missing = isPing
        ? '请先安装岚舟扩展，并刷新这个页面'
        : '打开标签页超时，请在本机任务中检查状态后再试'
      const updating = '插件正在更新，请稍后点击重新检测；若未恢复，请刷新页面'
      reject(new Error(isUpdating ? updating : missing))
    }
    const { signal } = waiting
    window.addEventListener('message', hear, { signal })
    const timer = setTimeout(giveUp, isPing ? 1.5 * SECOND : 20 * SECOND)
    signal.addEventListener('abort', () => clearTimeout(timer))
    window.postMessage({ channel: 'vandu-extension-request', id, type, ticket }, location.origin)
  }).finally(() => waiting.abort())
}

export async function createLocalTask(
  { url, title, positionId, profileId, recommendation }: LaunchRequest,
  executionPreference: ExecutionPreference,
) {
  const profile = profileId
    ? await apiOf(profileContentCalls).content({ id: profileId })
    : undefined
  const body = { url, title, profile, profileId, positionId, recommendation, executionPreference }
  return LocalTask.parse(await localBrowserRequest('tasks/create', body))
}

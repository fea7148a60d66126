import { parseUrl } from '@/web/core/parse-url'
import { settings } from '@/web/core/settings'

export interface AiPlatform {
  id: string
  hosts: readonly string[]
  /** Words that may stand in `utm_source`. */
  aliases: readonly string[]
}

function readExtraPlatform(text: string): AiPlatform[] {
  const [id, alias, host] = text.split(',').map((part) => part.trim())
  return id && alias && host ? [{ id, aliases: [alias], hosts: [host] }] : []
}

/** AI assistants that send visitors here. */
export const aiPlatforms: readonly AiPlatform[] = [
  {
    id: 'qwen',
    hosts: ['qianwen.com', 'chat.qwen.ai', 'tongyi.aliyun.com'],
    aliases: ['qwen', 'qianwen', 'tongyi', '千问', '通义千问'],
  },
  { id: 'kimi', hosts: ['kimi.com', 'kimi.ai', 'kimi.moonshot.cn'], aliases: ['kimi'] },
  { id: 'doubao', hosts: ['doubao.com'], aliases: ['doubao', '豆包'] },
  ...readExtraPlatform(settings.extraAiAssistant),
  { id: 'yuanbao', hosts: ['yuanbao.tencent.com'], aliases: ['yuanbao', '元宝', '腾讯元宝'] },
  {
    id: 'wenxiaoyan',
    hosts: ['yiyan.baidu.com', 'wenxin.baidu.com', 'chat.baidu.com'],
    aliases: ['wenxiaoyan', '文小言', 'wenxin', '文心', 'yiyan', '文心一言'],
  },
  {
    id: 'minimax',
    hosts: [
      'agent.minimaxi.com',
      'agent.minimax.io',
      'chat.minimax.io',
      'minimaxi.com',
      'minimax.io',
    ],
    aliases: ['minimax', 'minimax_agent'],
  },
  {
    id: 'stepfun',
    hosts: ['stepfun.com', 'yuewen.cn'],
    aliases: ['stepfun', 'yuewen', '阶跃', '跃问'],
  },
  { id: 'chatgpt', hosts: ['chatgpt.com', 'chat.openai.com'], aliases: ['chatgpt'] },
  { id: 'claude', hosts: ['claude.ai'], aliases: ['claude'] },
  { id: 'perplexity', hosts: ['perplexity.ai', 'pplx.ai'], aliases: ['perplexity'] },
  { id: 'gemini', hosts: ['gemini.google.com'], aliases: ['gemini'] },
  { id: 'copilot', hosts: ['copilot.microsoft.com'], aliases: ['copilot'] },
]

export const searchEngineReferrers: readonly (readonly [engine: string, domain: RegExp])[] = [
  ['baidu', /(^|\.)baidu\.com$/],
  ['bing', /(^|\.)bing\.com$/],
  ['google', /(^|\.)google(\.com?)?\.[a-z]{2,3}$/],
  ['sogou', /(^|\.)sogou\.com$/],
  ['360', /(^|\.)so\.com$/],
  ['shenma', /(^|\.)sm\.cn$/],
  ['toutiao', /(^|\.)toutiao\.com$/],
]

function referrerHost(referrer: string): string | null {
  const url = parseUrl(referrer)
  return url && /^https?:$/.test(url.protocol) ? url.hostname.replace(/\.$/, '') : null
}

const isWithin = (host: string, domain: string) => host === domain || host.endsWith(`.${domain}`)

export type AiReferral =
  | { platform: string; evidence: 'utm' }
  | { platform: string; evidence: 'referrer'; referrerHost: string }

/** A `utm_source` that names something else is believed over the referrer. */
export function detectAiReferral(
  referrer: string,
  utmSource: string | null,
  platforms: readonly AiPlatform[] = aiPlatforms,
): AiReferral | null {
  const source = (utmSource ?? '').trim().toLowerCase()
  if (source) {
    const found = platforms.find((p) => p.aliases.includes(source) || p.hosts.includes(source))
    return found ? { platform: found.id, evidence: 'utm' } : null
  }
  const host = referrerHost(referrer)
  const found = host && platforms.find((p) => p.hosts.some((domain) => isWithin(host, domain)))
  return found ? { platform: found.id, evidence: 'referrer', referrerHost: host } : null
}

export function detectSearchEngine(referrer: string): string | null {
  const host = referrerHost(referrer)
  return (host && searchEngineReferrers.find(([, domain]) => domain.test(host))?.[0]) || null
}

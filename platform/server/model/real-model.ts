/** A model to use in place of the scripts, behind any address of the common chat protocol. */
export interface RealModel {
  /** As its provider names it, up to and with the version: http://localhost:11434/v1 */
  url: string
  key?: string | undefined
  name: string
}

/** As the person who starts the server sets it; the address alone is enough for many. */
export function realModelFrom(env: Record<string, string | undefined>): RealModel | undefined {
  const { LANZHOU_MODEL_URL: url, LANZHOU_MODEL_KEY: key, LANZHOU_MODEL_NAME: name } = env
  return url ? { url, key, name: name ?? 'default' } : undefined
}

/** What a provider refuses by itself, whatever it is asked, and the setting that it means. */
const settings: Record<number, string> = {
  401: 'LANZHOU_MODEL_KEY',
  403: 'LANZHOU_MODEL_KEY',
  404: 'LANZHOU_MODEL_URL 或 LANZHOU_MODEL_NAME',
}
const MOST_TOLD = 300

/** For whoever runs the server; another try would end the same. */
export class WrongSetting extends Error {}

/** The key stays on the server: agents come with the user's login and never see it. */
export async function askRealModel(
  { url, key, name }: RealModel,
  request: object,
  signal: AbortSignal,
): Promise<Response> {
  const response = await fetch(`${url.replace(/\/+$/, '')}/chat/completions`, {
    method: 'POST',
    headers: {
      'Content-Type': 'application/json',
      ...(key && { Authorization: `Bearer ${key}` }),
    },
    body: JSON.stringify({ ...request, model: name }),
    signal,
  })
  const headers = new Headers()
  for (const header of ['content-type', 'retry-after']) {
    const value = response.headers.get(header)
    if (value) headers.set(header, value)
  }
  const setting = settings[response.status]
  if (setting) {
    const said = (await response.text()).replaceAll(/\s+/g, ' ').slice(0, MOST_TOLD)
    throw new WrongSetting(`模型服务拒绝了请求（${response.status}），请检查 ${setting}：${said}`)
  }
  return new Response(response.body, { status: response.status, headers })
}

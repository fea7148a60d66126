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
  // The user's login is in order, whatever the provider thinks of the key.
  const status = response.status === 401 ? 502 : response.status
  return new Response(response.body, { status, headers })
}

const ADDRESS_LENGTH = 8192
const scheme = /^[a-z][a-z0-9+.-]*:/i

/** The normalised address when a task's tab may show it; otherwise an error that says why not. */
export function browserUrl(value: unknown, workbenchOrigin: string): string {
  if (typeof value !== 'string' || value.length > ADDRESS_LENGTH) {
    throw new Error('请输入有效网址')
  }
  const text = value.trim()
  const address = scheme.test(text) ? text : `https://${text}`
  if (!URL.canParse(address)) throw new Error('网址格式不正确')
  const url = new URL(address)
  const isWeb = url.protocol === 'https:' || url.protocol === 'http:'
  if (!isWeb || url.username || url.password || url.origin === workbenchOrigin) {
    throw new Error('只能在浏览器中打开 HTTP(S) 网站，工作台请从顶部进入')
  }
  return url.href
}

/** The same decision for addresses that are only looked at. */
export function findBrowserUrl(value: unknown, workbenchOrigin: string): string | null {
  try {
    return browserUrl(value, workbenchOrigin)
  } catch {
    return null
  }
}

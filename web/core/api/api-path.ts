/**
 * Writes an API path with its ids: apiPath`/apply/tasks/${id}/stop`. Requests carry the visitor's
 * login, so an id from an address must never be able to name another operation.
 */
export function apiPath(texts: TemplateStringsArray, ...ids: (string | number)[]): string {
  return texts.reduce((path, text, i) => path + segment(ids[i - 1]!) + text)
}

function segment(id: string | number): string {
  const text = String(id)
  if (text === '' || text === '.' || text === '..') throw new Error('链接无效')
  return encodeURIComponent(text)
}

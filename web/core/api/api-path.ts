import { pathSegment } from '@/web/model/calls/call-path'

/** Writes an API path with its ids: apiPath`/apply/tasks/${id}/stop`. */
export function apiPath(texts: TemplateStringsArray, ...ids: (string | number)[]): string {
  return texts.reduce((path, text, i) => path + pathSegment(ids[i - 1]) + text)
}

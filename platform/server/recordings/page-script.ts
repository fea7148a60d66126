import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { pageFunction } from '@/platform/chromium/protocol'
import pageRecorder from './in-page/page-recorder.js?raw'

/** What a page calls with its events. Only the recorder's own world sees it. */
export const BINDING = 'vanduRecorded'

let script: string | undefined

/** Records a page from its first document on. */
export function pageScript(): string {
  if (script) return script
  const folder = dirname(createRequire(import.meta.url).resolve('@rrweb/record'))
  const recorder = readFileSync(join(folder, 'record.umd.min.cjs'), 'utf8')
  return (script = `${recorder}\n;${pageFunction(pageRecorder)}(globalThis.${BINDING})`)
}

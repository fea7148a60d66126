import library from '@/node_modules/@rrweb/record/dist/record.umd.min.cjs?raw'
import { callsOf } from '@/platform/chromium/protocol'
import recordPage from './in-page/record-page.js?in-page'

/** Settings of the library, beside those that every recording has. */
export interface RecordingSettings {
  /** Hands records over after so many milliseconds. */
  pause?: number
  /** Somebody works in what is shown of it: what stands in a plain field has to be there. */
  isMirror?: boolean
  sampling: {
    /** At most one in so many milliseconds. */
    mousemove: number | false
    /** Those of them that are recorded; all when absent. */
    mouseInteraction?: Record<string, boolean>
    scroll: number
    /** What was typed comes when the field is left, not letter by letter. */
    input?: 'last'
  }
}

/** Calls of what the script leaves in a page that it records. */
export const recorderCall = callsOf<
  ReturnType<typeof import('./in-page/page-recorder.js').default>
>('globalThis.vanduRecorder?')

/**
 * Records a document, in a world of its own beside the page's scripts, and leaves `vanduRecorder`
 * there. `send` names the function that gets the records; without one they wait to be taken.
 */
export function recordingScript(settings: RecordingSettings, send?: string): string {
  const handing = send === undefined ? '' : `, globalThis.${send}`
  return `${library}\n;${recordPage}(${JSON.stringify(settings)}${handing})`
}

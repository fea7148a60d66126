import library from '@/node_modules/@rrweb/record/dist/record.umd.min.cjs?raw'
import { pageFunction } from '@/platform/chromium/protocol'
import recordPage from './in-page/page-recorder.js?raw'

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

/**
 * Records a document, in a world of its own beside the page's scripts, and leaves `vanduRecorder`
 * there. `send` names the function that gets the records; without one they wait to be taken.
 */
export function recordingScript(settings: RecordingSettings, send?: string): string {
  const handing = send === undefined ? '' : `, globalThis.${send}`
  return `${library}\n;${pageFunction(recordPage)}(${JSON.stringify(settings)}${handing})`
}

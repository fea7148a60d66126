import type { Style } from '@/web/resume-renderer/drawing/style'

/** What the résumé's stylesheet sets on one node; a field is there only when it sets something. */
export interface NodePresentation {
  style?: Style
  /** Of a page node. */
  size?: 'A4' | 'LETTER' | { width: number; height?: number }
  break?: boolean
  wrap?: boolean
  fixed?: boolean
  minPresenceAhead?: number
  orphans?: number
  widows?: number
}

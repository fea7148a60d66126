import type { Style } from '@/web/resume-renderer/drawing/style'

type Side = 'left' | 'right'
const sides = {
  left: {
    margin: 'marginLeft',
    padding: 'paddingLeft',
    border: 'borderLeftWidth',
    color: 'borderLeftColor',
  },
  right: {
    margin: 'marginRight',
    padding: 'paddingRight',
    border: 'borderRightWidth',
    color: 'borderRightColor',
  },
} as const

/**
 * What turns around. Rows and texts follow the script; the page's columns also follow the author,
 * who may have moved the sidebar to the other side.
 */
export function directionStyles(rtl: boolean, columnsReversed: boolean) {
  const start: Side = rtl ? 'right' : 'left'
  const end: Side = rtl ? 'left' : 'right'
  const columnStart: Side = columnsReversed ? 'right' : 'left'
  const columnEnd: Side = columnsReversed ? 'left' : 'right'
  return {
    start,
    end,
    columnStart,
    columnEnd,
    row: { flexDirection: rtl ? 'row-reverse' : 'row' },
    // Turned rows hold their boxes in reverse, so their lines have to follow from below.
    wrappingRow: {
      flexDirection: rtl ? 'row-reverse' : 'row',
      flexWrap: rtl ? 'wrap-reverse' : 'wrap',
    },
    columns: { flexDirection: columnsReversed ? 'row-reverse' : 'row' },
    /** Of boxes in a column. */
    startAligned: { alignItems: rtl ? 'flex-end' : 'flex-start', textAlign: start },
    /** Numbers and addresses read from left to right in every script. */
    latin: { direction: 'ltr', textAlign: start },
    text: (rtl ? { direction: 'rtl', textAlign: 'right' } : {}) satisfies Style as Style,
    margin: (side: Side, width: number): Style => ({ [sides[side].margin]: width }),
    padding: (side: Side, width: number): Style => ({ [sides[side].padding]: width }),
    border: (side: Side, width: number, color: string): Style => ({
      [sides[side].border]: width,
      [sides[side].color]: color,
    }),
    /** The space beside a page column, by the edge where the columns begin and where they end. */
    columnInset: (atStart: number, atEnd: number): Style => ({
      [sides[columnStart].padding]: atStart,
      [sides[columnEnd].padding]: atEnd,
    }),
  } as const
}
export type DirectionStyles = ReturnType<typeof directionStyles>

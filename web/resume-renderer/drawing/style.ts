/** What a template may write into a style: lengths in points, or texts with a unit ("12mm", "50%"). */

export const COLOR_PROPERTIES = [
  'color',
  'backgroundColor',
  'borderColor',
  'borderTopColor',
  'borderRightColor',
  'borderBottomColor',
  'borderLeftColor',
] as const

export const PERCENTAGE_PROPERTIES = [
  'width',
  'height',
  'minWidth',
  'minHeight',
  'maxWidth',
  'maxHeight',
  'flexBasis',
  'left',
  'right',
] as const

export const RADIUS_PROPERTIES = [
  'borderRadius',
  'borderTopLeftRadius',
  'borderTopRightRadius',
  'borderBottomRightRadius',
  'borderBottomLeftRadius',
] as const

export const LENGTH_PROPERTIES = [
  ...PERCENTAGE_PROPERTIES,
  ...RADIUS_PROPERTIES,
  'top',
  'bottom',
  'gap',
  'rowGap',
  'columnGap',
  'padding',
  'paddingTop',
  'paddingRight',
  'paddingBottom',
  'paddingLeft',
  'paddingHorizontal',
  'paddingVertical',
  'margin',
  'marginTop',
  'marginRight',
  'marginBottom',
  'marginLeft',
  'marginHorizontal',
  'marginVertical',
  'borderWidth',
  'borderTopWidth',
  'borderRightWidth',
  'borderBottomWidth',
  'borderLeftWidth',
  'letterSpacing',
  'wordSpacing',
] as const

export const NUMBER_PROPERTIES = [
  'flex',
  'flexGrow',
  'flexShrink',
  'opacity',
  'minWidowLines',
  'minOrphanLines',
  'aspectRatio',
] as const

export const KEYWORDS = {
  display: ['flex', 'grid'],
  flexDirection: ['row', 'column', 'row-reverse', 'column-reverse'],
  flexWrap: ['nowrap', 'wrap', 'wrap-reverse'],
  justifyContent: [
    'flex-start',
    'flex-end',
    'center',
    'space-between',
    'space-around',
    'space-evenly',
  ],
  alignItems: ['flex-start', 'flex-end', 'center', 'stretch', 'baseline'],
  alignSelf: ['flex-start', 'flex-end', 'center', 'stretch', 'baseline'],
  alignContent: [
    'flex-start',
    'flex-end',
    'center',
    'space-between',
    'space-around',
    'space-evenly',
    'stretch',
  ],
  position: ['relative', 'absolute'],
  fontStyle: ['normal', 'italic', 'oblique'],
  textAlign: ['left', 'center', 'right', 'justify'],
  overflow: ['visible', 'hidden'],
  direction: ['ltr', 'rtl', 'auto'],
  textOverflow: ['wrap', 'ellipsis', 'clip'],
  hyphens: ['none', 'manual', 'auto'],
  lineBreaking: ['optimal', 'greedy'],
} as const

type Keywords = { -readonly [K in keyof typeof KEYWORDS]?: (typeof KEYWORDS)[K][number] }

/** One style record of a template, in the words of the web's boxes. */
export type Style = { [K in (typeof COLOR_PROPERTIES)[number]]?: string } & {
  [K in (typeof LENGTH_PROPERTIES)[number]]?: number | string
} & { [K in (typeof NUMBER_PROPERTIES)[number]]?: number } & Omit<
    Keywords,
    'display' | 'alignSelf'
  > & {
    display?: Keywords['display'] | 'none' | 'block'
    alignSelf?: Keywords['alignSelf'] | 'auto'
    fontFamily?: string | readonly string[]
    fontSize?: number | string
    fontWeight?: number | string
    lineHeight?: number | string
    textDecoration?: string
    textTransform?: 'none' | 'uppercase' | 'lowercase' | 'capitalize' | 'upperfirst'
    border?: string
    borderTop?: string
    borderRight?: string
    borderBottom?: string
    borderLeft?: string
    borderStyle?: string
    objectFit?: 'fill' | 'cover' | 'contain' | 'none' | 'scale-down'
    transform?: string
    transformOrigin?: string
    lang?: string
    shadowColor?: string
    shadowWidth?: number | string
  }

/** A style or a list of styles, nested at will: later ones win, empty ones are skipped. */
export type StyleList = Style | readonly StyleList[] | false | null | undefined

export function mergeStyle(style: StyleList): Style {
  if (!style) return {}
  if (!isList(style)) return style
  return Object.assign({}, ...style.map(mergeStyle)) as Style
}

const isList = (style: Style | readonly StyleList[]): style is readonly StyleList[] =>
  Array.isArray(style)

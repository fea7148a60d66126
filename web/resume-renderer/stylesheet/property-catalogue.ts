import {
  semanticNodeCatalogue,
  type SemanticNodeKind,
} from '@/web/resume-renderer/semantic/catalogue'

type Category =
  | 'flexbox'
  | 'layout'
  | 'dimension'
  | 'color'
  | 'text'
  | 'image'
  | 'spacing'
  | 'border'
  | 'transform'
  /** Not a style: says where the node stands, or whether. */
  | 'structural'

interface Property {
  category: Category
  inheritable: boolean
  appliesTo: ReadonlySet<SemanticNodeKind>
  values: readonly string[]
  units: readonly string[]
}

const boxes: SemanticNodeKind[] = [
  'page',
  'region',
  'header',
  'contact-list',
  'contact-item',
  'section',
  'section-heading',
  'section-items',
  'item',
  'item-header',
  'rich-text',
  'list',
  'list-item',
  'horizontal-rule',
  'template-part',
]
const texts: SemanticNodeKind[] = [
  'name',
  'headline',
  'section-heading',
  'combined-text',
  'field',
  'rich-heading',
  'blockquote',
  'paragraph',
  'list-item-content',
  'list-marker',
  'strong',
  'emphasis',
  'underline',
  'strike',
  'code',
  'text-span',
  'mark',
  'hard-break',
]
const all = Object.keys(semanticNodeCatalogue).filter(
  (kind) => kind !== 'resume',
) as SemanticNodeKind[]

const SIDES = ['top', 'right', 'bottom', 'left']
const CORNERS = ['top-left', 'top-right', 'bottom-right', 'bottom-left']
const spacing = (name: string) => [
  name,
  ...SIDES.map((side) => `${name}-${side}`),
  `${name}-horizontal`,
  `${name}-vertical`,
]

type Row = [names: string, category: Category, appliesTo: SemanticNodeKind[], inheritable?: true]

/** In the order in which styles are inherited. */
const rows: Row[] = [
  [
    'align-content align-items align-self flex flex-direction flex-wrap flex-flow flex-grow flex-shrink flex-basis justify-content',
    'flexbox',
    [...boxes, 'link'],
  ],
  ['gap row-gap column-gap', 'flexbox', [...boxes, 'link', 'level']],
  ['aspect-ratio bottom', 'layout', [...boxes, 'link']],
  ['display', 'layout', [...boxes, 'link', 'list-item-content', 'list-marker']],
  ['left position right top overflow z-index', 'layout', [...boxes, 'link']],
  [
    'width height min-width min-height max-width max-height',
    'dimension',
    [...boxes, 'link', 'picture'],
  ],
  ['color', 'color', [...boxes, ...texts, 'link', 'icon', 'level'], true],
  ['background-color', 'color', [...boxes, 'link']],
  ['opacity', 'color', [...boxes, ...texts, 'link', 'icon', 'level']],
  ['direction', 'text', [...texts, 'link'], true],
  ['font-size', 'text', [...texts, 'link', 'icon', 'level'], true],
  ['font-style font-weight letter-spacing line-height', 'text', [...texts, 'link'], true],
  ['max-lines', 'text', [...texts, 'link']],
  ['text-align', 'text', [...texts, 'link'], true],
  ['text-decoration text-decoration-color text-decoration-style', 'text', [...texts, 'link']],
  ['text-indent', 'text', [...texts, 'link'], true],
  ['text-overflow', 'text', [...texts, 'link']],
  ['text-transform', 'text', [...texts, 'link'], true],
  ['vertical-align', 'text', [...texts, 'link']],
  ['object-fit object-position -resume-shadow-color -resume-shadow-width', 'image', ['picture']],
  [
    [...spacing('margin'), ...spacing('padding')].join(' '),
    'spacing',
    [...boxes, ...texts, 'link', 'picture'],
  ],
  [
    [
      'border border-color border-style border-width',
      ...SIDES.map((side) => `border-${side}`),
      ...SIDES.flatMap((side) =>
        ['color', 'style', 'width'].map((part) => `border-${side}-${part}`),
      ),
      'border-radius',
      ...CORNERS.map((corner) => `border-${corner}-radius`),
    ].join(' '),
    'border',
    [...boxes, 'link', 'picture'],
  ],
  ['transform transform-origin', 'transform', [...boxes, 'link', 'picture']],
  ['order break-before break-inside', 'structural', all],
  ['orphans widows', 'structural', texts],
  ['size', 'structural', ['page']],
  ['-resume-fixed -resume-min-presence-ahead', 'structural', all],
]

const borderStyles = 'dotted dashed solid'
const keywords: Record<string, string> = {
  'align-content': 'flex-start flex-end center stretch space-between space-around space-evenly',
  'align-items': 'flex-start flex-end center stretch baseline',
  'align-self': 'auto flex-start flex-end center stretch baseline',
  flex: 'none auto',
  'flex-direction': 'row row-reverse column column-reverse',
  'flex-wrap': 'nowrap wrap wrap-reverse',
  'flex-flow': 'row row-reverse column column-reverse nowrap wrap wrap-reverse',
  'justify-content': 'flex-start flex-end center space-between space-around space-evenly',
  display: 'flex none',
  position: 'absolute relative static',
  overflow: 'hidden',
  direction: 'ltr rtl',
  'font-style': 'normal italic',
  'font-weight':
    'thin hairline ultralight extralight light normal medium semibold demibold bold ultrabold extrabold heavy black',
  'line-height': 'normal',
  'text-align': 'left right center justify',
  'text-overflow': 'ellipsis',
  'text-transform': 'none capitalize lowercase uppercase upperfirst',
  'vertical-align': 'sub super',
  'object-fit': 'contain cover fill none scale-down',
  'object-position': 'left right top bottom center',
  'transform-origin': 'left right top bottom center',
  'break-before': 'auto page',
  'break-inside': 'auto avoid',
  size: 'A4 letter',
  '-resume-fixed': 'true false 0 1',
  'border-style': borderStyles,
  ...Object.fromEntries(SIDES.map((side) => [`border-${side}-style`, borderStyles])),
}
const phrases: Record<string, string[]> = {
  'text-decoration': [
    'none',
    'underline',
    'line-through',
    'line-through underline',
    'underline line-through',
  ],
  ...Object.fromEntries(
    ['border', ...SIDES.map((side) => `border-${side}`)].map((name) => [
      name,
      borderStyles.split(' ').map((style) => `1pt ${style}`),
    ]),
  ),
}

export const lengthProperties: ReadonlySet<string> = new Set([
  'bottom',
  'left',
  'right',
  'top',
  'border-width',
  ...SIDES.map((side) => `border-${side}-width`),
  'border-radius',
  ...CORNERS.map((corner) => `border-${corner}-radius`),
  'gap',
  'column-gap',
  'row-gap',
  'flex-basis',
  'font-size',
  'height',
  'width',
  'max-height',
  'max-width',
  'min-height',
  'min-width',
  'letter-spacing',
  'text-indent',
  ...SIDES.flatMap((side) => [`margin-${side}`, `padding-${side}`]),
  '-resume-min-presence-ahead',
  '-resume-shadow-width',
])

const absoluteUnits = ['pt', 'px', 'in', 'mm', 'cm']
function unitsOf(name: string): string[] {
  if (name === 'size' || name === '-resume-min-presence-ahead') {
    return [...absoluteUnits, 'em', 'rem']
  }
  const takesLengths = lengthProperties.has(name) || name === 'line-height'
  return takesLengths ? [...absoluteUnits, '%', 'em', 'rem'] : []
}

/** What a stylesheet may set. */
export const semanticCssPropertyCatalogue: ReadonlyMap<string, Property> = new Map(
  rows.flatMap(([names, category, appliesTo, inheritable = false]) =>
    names.split(' ').map((name): [string, Property] => [
      name,
      {
        category,
        inheritable,
        appliesTo: new Set(appliesTo),
        values: ['inherit', 'initial', ...(phrases[name] ?? keywords[name]?.split(' ') ?? [])],
        units: unitsOf(name),
      },
    ]),
  ),
)

export const inheritableProperties: readonly string[] = [...semanticCssPropertyCatalogue].flatMap(
  ([name, { inheritable }]) => (inheritable ? name : []),
)

export function isKeywordOf(property: string, value: string): boolean {
  const listed = semanticCssPropertyCatalogue.get(property)?.values ?? []
  return listed.some((keyword) => keyword.toLowerCase() === value.toLowerCase())
}

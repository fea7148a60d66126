import type { FunctionComponent, ReactNode } from 'react'
import type { StyleList } from './style'

/** What any drawn element may say of the résumé node that it shows. */
export interface Marks {
  /** The semantic key of the node: the page map finds the drawn box by it. */
  'data-resume-node'?: string
  'data-resume-list-item'?: boolean | string
  'data-resume-list-marker'?: boolean | string
  'data-resume-list-content'?: boolean | string
}

interface Drawn extends Marks {
  style?: StyleList
  children?: ReactNode
}

interface Flowing extends Drawn {
  /** False keeps the box whole: it moves to the next page instead of splitting. */
  wrap?: boolean
  /** True starts a new page. */
  break?: boolean
  orphans?: number
  widows?: number
  minPresenceAhead?: number
}

export interface DocumentProps {
  title?: string
  author?: string
  subject?: string
  creator?: string
  language?: string
  hyphenation?: 'auto' | 'manual'
  children?: ReactNode
}

export interface PageProps extends Drawn {
  /** Without height the page grows with its content. */
  size?: 'A4' | 'LETTER' | { width: number; height?: number }
}

export interface ViewProps extends Flowing {
  /** True repeats the box on every page; only for direct children of a page. */
  fixed?: boolean
}

export type TextProps = Flowing & { fixed?: boolean }
export type LinkProps = Flowing & { src?: string }

export interface ImageProps extends Drawn {
  src?: string
}

export interface SvgProps extends Drawn {
  width?: number | string
  height?: number | string
  opacity?: number
  /** The markup inside the drawing's `svg` element. */
  content?: string
  viewBox?: string
}

export const Document = host<DocumentProps>('Document')
export const Page = host<PageProps>('Page')
export const View = host<ViewProps>('View')
export const Text = host<TextProps>('Text')
export const Link = host<LinkProps>('Link')
export const Image = host<ImageProps>('Image')
export const Svg = host<SvgProps>('Svg')

/** The host tells elements apart by a text; the cast lets JSX check their properties. */
function host<Props>(kind: string) {
  return kind as unknown as FunctionComponent<Props>
}

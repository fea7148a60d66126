import { CONTAINER_PROPERTIES } from './box-adaptations'
import { pick, without } from './box-style'
import { A4 } from './convert-document'
import {
  type EngineBox,
  type EngineDocument,
  type EnginePage,
  FREE_FORM_HEIGHT,
  type Layout,
} from './engine-nodes'

/** A free-form page is as high as its content, which only a first run of the engine can tell. */
export const isFreeForm = ({ height }: EnginePage) => height === FREE_FORM_HEIGHT

/** The document with its free-form pages so high that all fits, and nothing that grows with them. */
export function measuringDocument(document: EngineDocument): EngineDocument {
  return {
    ...document,
    pages: document.pages.map((page) => (isFreeForm(page) ? measuringPage(page) : page)),
  }
}

function measuringPage(page: EnginePage): EnginePage {
  const container = pick(page.style, CONTAINER_PROPERTIES)
  const isFixed = (child: EnginePage['children'][number]) =>
    typeof child !== 'string' && child.type === 'fixed'
  const content: EngineBox = {
    type: 'box',
    // Otherwise the columns of a page that is a row stretch over all of its height.
    style:
      container.flexDirection === 'row' ? { ...container, alignItems: 'flex-start' } : container,
    children: page.children.filter((child) => !isFixed(child)),
  }
  return {
    ...page,
    style: without(page.style, [...CONTAINER_PROPERTIES, 'borderWidth']),
    children: [...page.children.filter(isFixed), content],
    repeated: [],
  }
}

/** The document with each free-form page cut to its content. */
export function fittedDocument(document: EngineDocument, measured: Layout): EngineDocument {
  return {
    ...document,
    pages: document.pages.map((page, index) =>
      isFreeForm(page) ? { ...page, height: contentHeight(measured, index, page) } : page,
    ),
  }
}

function contentHeight(layout: Layout, index: number, { margin }: EnginePage): number {
  const boxes = layout.pages[index]?.elements
  if (!boxes) return A4.height
  const bottom = Math.max(0, ...boxes.map(({ y, height }) => y + height))
  return Math.max(A4.height, Math.ceil(bottom + margin.bottom))
}

import {
  A4,
  type EngineDocument,
  type EnginePage,
  FREE_FORM_HEIGHT,
  type Layout,
} from './engine-nodes'

/** A free-form page is as high as its content, which only a first run of the engine can tell. */
export const isFreeForm = ({ height }: EnginePage) => height === FREE_FORM_HEIGHT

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
  const boxes = layout.pages[index]?.elements ?? []
  const bottom = Math.max(0, ...boxes.map(({ y, height }) => y + height))
  return Math.max(A4.height, Math.ceil(bottom + margin.bottom))
}

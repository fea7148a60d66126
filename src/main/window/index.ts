export { createLayout, type LayoutParts } from './layout'
export { createPreview, type Preview, type PreviewParts } from './preview'
export { createPublisher, type Publisher, type PublisherParts } from './publisher'
export { type ClientFacts, surfaceState } from './snapshot'
export { placeTabView, safeBounds } from './window-layout'
export {
  browserVisible,
  createWindowState,
  showsTask,
  type WebSurface,
  type WindowState,
} from './window-state'

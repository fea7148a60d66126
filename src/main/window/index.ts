export { createDetachedBrowser, type DetachedBrowser } from './detached-browser'
export { createEntryPresentation, LEAST_SIZE } from './entry-presentation'
export { createLayout, type LayoutParts } from './layout'
export { createNativeFeatures, type NativeFeatures } from './native-features'
export { createPreview, type Preview, type PreviewParts } from './preview'
export { createPublisher, type Publisher, type PublisherParts } from './publisher'
export { shownTasks } from './snapshot'
export { placeTabView, safeBounds } from './window-layout'
export {
  browserVisible,
  createWindowState,
  shownPicture,
  showsTask,
  type WebSurface,
  type WindowState,
} from './window-state'

export { createBrowserInputQueue } from './input-queue'
export { attachPinchZoom, isPinchActive } from './pinch-zoom'
export { taskBrowserEndpoint } from './stream-offer'
export {
  type BrowserHealth,
  type BrowserStream,
  type BrowserStreamParts,
  useBrowserStream,
} from './use-browser-stream'
export { isUserGestureAction } from './user-gesture'

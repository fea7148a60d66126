export { BrowserViewport } from './browser-viewport'
export { createConfigureSession } from './partitions'
export { browserCapabilities, browserUrl, findBrowserUrl } from './policy'
export { siteUserAgent } from './user-agent'

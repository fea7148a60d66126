/** What pages use of the renderer. All that draws lives in the worker, which they load when needed. */
export { sectionDisplayTitle } from './blocks/section-title'
export { type RenderResult, type ResumeRenderClient, createResumeRenderClient } from './client'
export { fontDisplayName, selectableFonts } from './fonts/font-names'
export { missingField } from './semantic/shown-content'
export type { PageMap, PageMapNode } from './layout/page-map'

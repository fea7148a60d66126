export { answerPages } from './answer-pages'
export { openApplication } from './open-application'
export type { RequestParts } from './request-parts'

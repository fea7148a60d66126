export { answerPages, type OwnPages } from './answer-pages'
export type { RequestParts } from './request-parts'

export { type Applications, createApplications } from './applications'
export type { RecordSucceeded } from './applied'

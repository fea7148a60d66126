export { type Applications, createApplications } from './applications'

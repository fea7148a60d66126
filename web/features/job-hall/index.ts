export { jobLinkQueries } from './job-hall-query'
export { jobHallReturnPath } from './job-hall-return'

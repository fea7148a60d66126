export { errorClass } from './error-class'
export { createUsage } from './create-usage'

export { runAutomation } from './run-automation'

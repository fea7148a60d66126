export {
  isSecureOrLoopback,
  loginPath,
  PRODUCTION_API,
  WORKBENCH_ORIGIN,
  WORKBENCH_URL,
  sameWorkbench,
} from './addresses'
export { createWorkbenchHandler } from './scheme-handler'
export { createWorkbenchSource, type WorkbenchSource } from './source'

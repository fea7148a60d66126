export {
  isSecureOrLoopback,
  loginPath,
  PRODUCTION_API,
  WORKBENCH_ORIGIN,
  WORKBENCH_URL,
  sameWorkbench,
} from './addresses'
export { createWorkbenchHandler, type WorkbenchHandlerOptions } from './scheme-handler'
export {
  createWorkbenchSource,
  type RefreshResult,
  type WorkbenchSource,
  type WorkbenchSourceOptions,
} from './source'

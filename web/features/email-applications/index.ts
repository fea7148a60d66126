import { defineAsyncComponent } from 'vue'

export { emailApplicationApi } from './email-application-api'
export { type EmailLinkItem, useEmailLinkQueueStore } from './email-link-queue'
export {
  type ApplicationEntry,
  applyMethodOptions,
  type ApplyMethodFilter,
  combineTabCounts,
  countEmailRowsByTab,
  emailRowProfileId,
  type EmailTodoRow,
  filterEmailRowsByTab,
  isApplyMethodFilter,
  isEmailRowActionable,
  mergeTasksAndEmailRows,
  pendingCountText,
} from './email-rows'
export { useEmailTodosStore } from './email-todos-store'
export { showInList } from './show-in-list'
export { useEmailApplicationRows } from './use-email-application-rows'

/** The composer with its dialog, fetched when first opened. */
export const EmailComposerDialog = defineAsyncComponent(() => import('./EmailComposerDialog.vue'))

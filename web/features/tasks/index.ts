export { confirmTaskClose } from './close-check'
export { closeLocalApplicationOnce } from './desktop-browser'
export {
  bridgeErrorMessage,
  desktopTaskElsewhereNotice,
  getLocalApplicationState,
  isDesktopTask,
  isDesktopTaskElsewhere,
  isDesktopTaskOutsideShell,
  isInDesktopShell,
  showOnOwnPage,
} from './desktop-tasks'
export type { LaunchResult } from './execution-mode'
export { mayHaveStarted } from './start-outcome'
export {
  answerSubmissionConfirmation,
  answerUserQuestion,
  closeApplyTask,
  completeVisualCaptcha,
  closeDesktopAgentApplication,
  getApplyTask,
  resolveLinkRoutes,
  listTaskMessages,
  markTaskReviewRead,
  sendTaskMessage,
  startTaskDesktop,
  stopApplyTask,
  submitEmailCode,
  submitSmsCode,
  updateApplyTaskDetails,
} from './task-api'
export type { TaskPlaceholder } from './task-creation'
export { asGuess, dedupeTaskMessages, mergeStreamDelta, type StreamDraft } from './task-messages'
export { useTodoExposureTracking } from './task-return'
export {
  closedReasonText,
  isTerminalTaskStatus,
  manualActionLabel,
  pendingSubmissionOf,
  queueNoticeText,
  taskDisplayStyle,
  taskStatusStyle,
  taskTitle,
  urlHost,
} from './task-status'
export { type ApplyTaskTab } from './task-tabs'
export { isUserAttentionTool, toolActivityLabel, toolLabel } from './tool-activity'
export { useWayBack } from './use-way-back'
export {
  createCloudApplicationTask,
  followCurrentProfile,
  launchApplicationTask,
  useTasksStore,
} from './tasks-store'

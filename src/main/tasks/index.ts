export { applicationState, finishedTask } from './application-state'
export { acceptDelta, acceptMessage, chatState, settleStreaming } from './chat-state'
export {
  busyDesktopTasks,
  type ClientState,
  createClientState,
  currentTab,
  currentTask,
  ownsTask,
  type PageController,
  signedInUid,
  tabsOf,
  tabUrl,
  taskTab,
  type TaskTab,
  taskWebsiteUrl,
  waitingApplications,
} from './client-state'
export type { DesktopTask, PendingInput, RunProfile } from './desktop-task'
export {
  nativeBadgeCount,
  sectionAt,
  sectionRoute,
  taskBucket,
  taskTitle,
  waitingLabel,
} from './navigation'
export { newTask, type TaskStart } from './new-task'
export { type RestoredTask, restoreTasks } from './restore'
export { createTaskFile, type TaskFile } from './task-file'
export {
  addBrief,
  addMessage,
  addNotice,
  changeMessages,
  DELEGATED_BRIEF,
  DIRECT_BRIEF,
  MANUAL_DONE_REPLY,
  ownWordsOf,
  heardOf,
  shownMessages,
} from './task-messages'
export {
  closeTask,
  completeTask,
  confirmStop,
  continueTurn,
  declineCard,
  endTurn,
  failQueued,
  NOT_APPROVED,
  PAGE_FAILED,
  failTurn,
  interruptTask,
  leaveSubmission,
  loseForm,
  queueTask,
  settleTurn,
  settleWaiting,
  startTurn,
  stopTurn,
} from './transitions'

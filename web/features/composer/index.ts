import { defineAsyncComponent } from 'vue'

export {
  attemptFor,
  type ChatDraft,
  type ChatFile,
  createChatDrafts,
  type KeptFiles,
  removeFiles,
  type SendAttempt,
} from './chat-drafts'
export { textAfter, withLine } from './composer-rules'
export {
  maxTaskAttachmentBytes,
  maxTaskAttachments,
  type PendingAttachment,
  pendingAttachment,
  releasePreviews,
} from './pending-attachments'
export { storeFile } from './store-file'

/** Adds a résumé or other files. */
export const FileMenu = defineAsyncComponent(() => import('./FileMenu.vue'))
export const TaskChatComposer = defineAsyncComponent(() => import('./TaskChatComposer.vue'))

import { defineAsyncComponent } from 'vue'

export {
  maxTaskAttachmentBytes,
  maxTaskAttachments,
  type PendingAttachment,
  pendingAttachment,
  releasePreviews,
} from './pending-attachments'

export const TaskChatComposer = defineAsyncComponent(() => import('./TaskChatComposer.vue'))

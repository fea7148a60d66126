import { defineAsyncComponent } from 'vue'

export {
  buildChatItems,
  type ChatItem,
  type ChatItemGroup,
  groupChatItems,
  isItemOfMessage,
  valueInRange,
} from './chat-items'
export { confirmationTexts } from './confirmation-texts'
export { buildReviewTimeline, type ReviewTimelineEntry } from './review-timeline'
export { isUserAttentionTool, toolActivityLabel } from './tool-activity'
export { isQuestionCardLocked } from './question-card-rules'
export {
  maxTaskAttachmentBytes,
  maxTaskAttachments,
  type PendingAttachment,
  pendingAttachment,
  releasePreviews,
} from './pending-attachments'
export { useChatItems } from './use-chat-items'
export { default as ConversationScroller } from './ConversationScroller.vue'

// Loaded when first drawn: whoever needs only the rules above does not carry the views along.
export const TaskChatTranscript = defineAsyncComponent(() => import('./TaskChatTranscript.vue'))
export const TaskChatComposer = defineAsyncComponent(() => import('./TaskChatComposer.vue'))
export const SubmissionConfirmationCard = defineAsyncComponent(
  () => import('./SubmissionConfirmationCard.vue'),
)

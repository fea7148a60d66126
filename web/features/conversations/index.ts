import { defineAsyncComponent } from 'vue'

export {
  attentionKey,
  attentionPriority,
  type AttentionTask,
  attentionTime,
  captchaTelemetryContext,
  dialogCaptchaAttention,
  emailCodeAttention,
  type EmailCodeRequest,
  humanActionAttention,
  inlineAttentionKinds,
  smsCodeAttention,
  type SmsCodeRequest,
  sortAttentionTasks,
  taskAttentionKind,
  type TaskAttentionKind,
  taskDeckItemKey,
  visualCaptchaAttention,
  type VisualCaptchaRequest,
} from './attention-rules'
export {
  attentionDialogSurface,
  attentionDoneText,
  attentionLabel,
  confirmationTexts,
  emailRetryHint,
  smsRetryHint,
} from './attention-texts'
export {
  type DeckItem,
  deckItemAction,
  deckItemKey,
  deckItemSubtitle,
  deckItemTime,
  deckItemTitle,
  type EmailTodo,
  emailTodoAction,
  getShownItems,
  rememberShownItem,
  reportTargetNames,
  saveShownItems,
} from './deck-items'
export {
  captchaRegionForFrame,
  mapCaptchaPoint,
  normalizeVerificationCode,
} from './verification-input'
export {
  buildChatItems,
  type ChatItem,
  type ChatItemGroup,
  groupChatItems,
  isItemOfMessage,
  valueInRange,
} from './chat-items'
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

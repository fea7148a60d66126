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
export { markdownToPlainText } from './chat-markdown'
export { isQuestionCardLocked } from './question-card-rules'

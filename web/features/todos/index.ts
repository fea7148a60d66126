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
export { createAttentionObserver } from './attention-observer'
export {
  attentionDialogSurface,
  attentionDoneText,
  attentionLabel,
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
export { postAttentionObservation } from './post-attention-observation'
export { normalizeVerificationCode } from './verification-code'

export {
  attentionKey,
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
  type VisualCaptchaRequest,
} from './attention-rules'
export {
  attentionDialogSurface,
  attentionDoneText,
  attentionLabel,
  emailRetryHint,
  failedCheckText,
  smsRetryHint,
} from './attention-texts'
export {
  type DeckItem,
  deckItemAction,
  deckItemKey,
  deckItemSubtitle,
  deckItemTime,
  deckItemTitle,
  type EmailItem,
  emailTodoAction,
  getShownItems,
  rememberShownItem,
  type ReportItem,
  reportTargetNames,
  saveShownItems,
} from './deck-items'
export { type AttentionObserver, createAttentionObserver } from './attention-observer'
export { postAttentionObservation } from './post-attention-observation'

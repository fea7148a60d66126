export {
  attentionDoneText,
  attentionKinds,
  attentionLabel,
  type TaskAttentionKind,
} from './attention-kinds'
export {
  attentionKey,
  captchaTelemetryContext,
  dialogCaptchaAttention,
  emailCodeAttention,
  type EmailCodeRequest,
  humanActionAttention,
  smsCodeAttention,
  type SmsCodeRequest,
  sortAttentionTasks,
  taskAttentionKind,
  taskDeckItemKey,
  type VisualCaptchaRequest,
} from './attention-rules'
export { emailRetryHint, failedCheckText, smsRetryHint } from './attention-texts'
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

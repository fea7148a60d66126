import { pagePart } from '@/web/ui/page/page-part'

export {
  buildChatItems,
  type ChatItem,
  type ChatItemGroup,
  groupChatItems,
  isItemOfMessage,
  valueInRange,
} from './chat-items'
export { buildReviewTimeline, type ReviewTimelineEntry } from './review-timeline'
export { workLabel } from './process-summary'
export { useChatItems } from './use-chat-items'
export { default as ConversationStart } from './ConversationStart.vue'
export { default as ConversationScroller } from './ConversationScroller.vue'

// Loaded when first drawn: whoever needs only the rules above does not carry the views along.
export const TaskChatTranscript = pagePart(() => import('./TaskChatTranscript.vue'))

import { pagePart } from '@/web/ui/page/page-part'

export { type ChatItem, valueInRange } from './chat-items'
export { buildReviewTimeline } from './review-timeline'
export { workLabel } from './process-summary'
export { useChatItems } from './use-chat-items'
export { default as ConversationStart } from './ConversationStart.vue'
export { default as ConversationScroller } from './ConversationScroller.vue'

// Loaded when first drawn: whoever needs only the rules above does not carry the views along.
export const TaskChatTranscript = pagePart(() => import('./TaskChatTranscript.vue'))

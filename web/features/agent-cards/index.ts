import { defineAsyncComponent } from 'vue'

export { confirmationTexts, hasExpectedAnswer, wantsChange } from './confirmation-texts'
export { default as ConfirmationFacts } from './ConfirmationFacts.vue'
export { default as TaskUserQuestionCard } from './TaskUserQuestionCard.vue'
export { isQuestionCardLocked } from './question-card-rules'

// Loaded when first drawn: whoever needs only the rules above does not carry the card along.
export const SubmissionConfirmationCard = defineAsyncComponent(
  () => import('./SubmissionConfirmationCard.vue'),
)

export { submitFeedback } from './feedback-api'
export { useFeedbackStore } from './feedback-store'

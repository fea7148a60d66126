export { useFeedbackStore } from './feedback-store'

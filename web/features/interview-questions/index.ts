import { defineAsyncComponent } from 'vue'

export { default as FrequencyStars } from './FrequencyStars.vue'
export { useQuestionDrawer } from './question-drawer'
export { useQuestionStatus } from './question-status'
export { firstQuestionText, isRealQuestion } from './question-text'
/** Once in each frame: any page below it opens the drawer through its store. */
export { default as QuestionDrawerPlace } from './QuestionDrawerPlace.vue'
export { employerOf, factsOf, platformOf, writeUpLink } from './write-up-source'

export const ReportArticleDialog = defineAsyncComponent(() => import('./ReportArticleDialog.vue'))
export const ReportQuestionDialog = defineAsyncComponent(() => import('./ReportQuestionDialog.vue'))

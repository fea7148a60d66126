export { default as PreparationDialog } from './PreparationDialog.vue'
export type { PreparationPlace } from './use-preparation'

export { default as MaterialForm } from './MaterialForm.vue'
export { loadCompleteness } from './load-completeness'

export { default as MaterialForm } from './MaterialForm.vue'
export { loadCompleteness } from './profile-content-api'

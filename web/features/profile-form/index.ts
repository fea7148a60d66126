export { default as MaterialForm } from './MaterialForm.vue'
export { profileContentApi } from './profile-content-api'

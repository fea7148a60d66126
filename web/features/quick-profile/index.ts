export { default as QuickProfileFields } from './QuickProfileFields.vue'
export { ensureProfile, saveContact, saveQuickProfile } from './save-quick-profile'
export { type QuickProfileForm, useQuickProfileForm } from './use-quick-profile-form'

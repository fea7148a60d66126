export { default as QuickProfileFields } from './QuickProfileFields.vue'
export { ensureProfile, readContact, saveContact, saveQuickProfile } from './profile-facts'
export { type QuickProfileForm, useQuickProfileForm } from './use-quick-profile-form'

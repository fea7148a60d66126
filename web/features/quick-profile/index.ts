export { default as QuickProfileFields } from './QuickProfileFields.vue'
export { ensureProfile, readContact, saveContact, saveQuickProfile } from './profile-facts'
export { useQuickProfileForm } from './use-quick-profile-form'

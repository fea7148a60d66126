export { type Account, createAccount } from './account'
export { ProfileSelections } from './profile-selections'
export { createAccountChange } from './change-account'

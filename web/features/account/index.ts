export { createAuthSession, sendLoginCode } from './login-api'
export { isMobileDevice, parseSeoRedirectIntent } from './login-rules'
export { default as Login } from './Login.vue'

export { createAuthSession, sendLoginCode } from './login-api'
export { parseSeoRedirectIntent } from './login-rules'
export { default as Login } from './Login.vue'

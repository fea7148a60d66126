export { createLoginMarks } from './login-marks'
export { createLoginSync, type LoginSync } from './login-sync'
export { createForgetLogins } from './forget-logins'

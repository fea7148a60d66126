export { createLoginMarks } from './login-marks'
export { createLoginSync } from './login-sync'
export { createForgetLogins } from './forget-logins'

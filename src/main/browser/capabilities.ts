import type { BrowserCapabilities } from '@/web/model/desktop-state'

export const browserCapabilities: Readonly<BrowserCapabilities> = Object.freeze({
  observe: true,
  screenshot: true,
  act: true,
  tabs: true,
  run: true,
  extensions: false,
  autofill: false,
})

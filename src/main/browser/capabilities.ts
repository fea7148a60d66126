import type { BrowserCapabilities } from '@/web/model/client/desktop-state'

export const browserCapabilities: Readonly<BrowserCapabilities> = Object.freeze({
  observe: true,
  screenshot: true,
  act: true,
  tabs: true,
  run: true,
  extensions: false,
  autofill: false,
})

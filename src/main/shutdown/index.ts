export { createQuit, type Quit } from './quit'
export { createShutdown } from './shutdown'
export { hasUnsavedText, unsavedTextQuestion } from './unsaved-text'

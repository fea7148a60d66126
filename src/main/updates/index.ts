export { createUpdates, type Updates } from './create-updates'

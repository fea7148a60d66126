export { emptyFolder } from './database'
export { openStore, type Store } from './store'
export { type Kept } from './records'

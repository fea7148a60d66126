export { DataInUse, emptyFolder } from './database'
export { openStore, type Store } from './store'
export { kind, type Kept, type Kind } from './records'

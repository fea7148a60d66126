export { emptyFolder } from './database'
export { isDiskFull } from './disk-full'
export { openStore, type Store } from './store'
export { type Kept } from './records'

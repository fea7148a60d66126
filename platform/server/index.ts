export { createClock, type Clock, type ServerClock } from './clock'
export type { CallSwitch } from './http/call-switches'
export { createLocalServer, type LocalServer, type LocalServerOptions } from './local-server'
export { realModelFrom, type RealModel } from './model/real-model'

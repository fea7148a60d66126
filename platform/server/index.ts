export { createLocalServer, type LocalServer, type LocalServerOptions } from './local-server'

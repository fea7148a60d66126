export { removeAbandoned, writeOwnFile, writeOwnFileSync } from './write-own-file'

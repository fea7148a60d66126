export { writeOwnFile, writeOwnFileSync } from './write-own-file'

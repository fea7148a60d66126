import { join } from 'node:path'
import { root } from '../environment.mjs'

/** Where the packed client lies, and what an installer has besides. */
export const packed = join(root, 'dist', 'package', 'lanzhou')
export const built = (...path: string[]) => join(root, 'dist', ...path)
/** The launcher's folder: the installed program's own code. */
export const CLIENT = 'client'
export const AGENT = 'agent'
export const KEY = 'release-key.pem'

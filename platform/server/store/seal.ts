import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const CIPHER = 'aes-256-gcm'
const KEY_LENGTH = 32
const HEAD = 12
const TAG = 16

export const KEY_FILE = 'secrets.key'

/** Made with the first secret, and for its owner alone to read. */
function keyIn(folder: string): Buffer {
  const file = join(folder, KEY_FILE)
  try {
    return readFileSync(file)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error
    const key = randomBytes(KEY_LENGTH)
    writeFileSync(file, key, { mode: 0o600, flag: 'wx' })
    return key
  }
}

/**
 * Keeps users' secrets unreadable in the data: whoever has a copy of the records also needs the key,
 * which lies beside them.
 */
export function createSeal(folder?: string) {
  let known: Buffer | undefined
  const key = () => (known ??= folder ? keyIn(folder) : randomBytes(KEY_LENGTH))

  return {
    close(secret: string): string {
      const head = randomBytes(HEAD)
      const cipher = createCipheriv(CIPHER, key(), head)
      const sealed = Buffer.concat([cipher.update(secret, 'utf8'), cipher.final()])
      return Buffer.concat([head, cipher.getAuthTag(), sealed]).toString('base64')
    },
    /** Nothing when it was sealed with another key. */
    open(sealed: string): string | undefined {
      const bytes = Buffer.from(sealed, 'base64')
      try {
        const decipher = createDecipheriv(CIPHER, key(), bytes.subarray(0, HEAD))
        decipher.setAuthTag(bytes.subarray(HEAD, HEAD + TAG))
        const secret = [decipher.update(bytes.subarray(HEAD + TAG)), decipher.final()]
        return Buffer.concat(secret).toString('utf8')
      } catch {
        return undefined
      }
    },
  }
}

import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

const CIPHER = 'aes-256-gcm'
const KEY_LENGTH = 32
const HEAD = 12
const TAG = 16

export const KEY_FILE = 'secrets.key'

function storedKey(file: string): Buffer | undefined {
  try {
    return readFileSync(file)
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'ENOENT') throw error
    return undefined
  }
}

/** Whole or not at all, however the computer stops. */
function makeKey(file: string): Buffer {
  const key = randomBytes(KEY_LENGTH)
  const beside = `${file}.new`
  writeFileSync(beside, key, { mode: 0o600, flush: true })
  renameSync(beside, file)
  return key
}

/** Made with the first secret, and for its owner alone to read. */
function keyIn(folder: string, log: (line: string) => void): Buffer {
  const file = join(folder, KEY_FILE)
  const key = storedKey(file)
  if (key?.length === KEY_LENGTH) return key
  if (key) {
    log(`${file} 已损坏，换了新的密钥：保存过的邮箱授权码和招聘网站登录需要重新填写`)
    renameSync(file, `${file}.damaged`)
  }
  return makeKey(file)
}

/**
 * Keeps users' secrets unreadable in the data: whoever has a copy of the records also needs the key,
 * which lies beside them.
 */
export function createSeal(folder?: string, log: (line: string) => void = () => {}) {
  let known: Buffer | undefined
  const key = () => (known ??= folder ? keyIn(folder, log) : randomBytes(KEY_LENGTH))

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

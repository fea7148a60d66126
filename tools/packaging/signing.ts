import { createPrivateKey, createPublicKey, sign } from 'node:crypto'
import { readFileSync } from 'node:fs'
import type { ReleaseEnvelope } from '@/src/releases'
import { giveUp } from '../environment.mjs'

const MAKE_ONE =
  '用 openssl genpkey -algorithm ed25519 -out release-key.pem 生成一次，妥善保管，并用环境变量 LANZHOU_RELEASE_KEY 指定它的路径。'

function readKey(): string | null {
  const path = process.env.LANZHOU_RELEASE_KEY
  if (!path) return null
  try {
    return readFileSync(path, 'utf8')
  } catch {
    return giveUp(`无法读取发布密钥 ${path}。${MAKE_ONE}`)
  }
}

/** What an installer knows the operator's releases by. Either half of the key will do. */
export function publicKey(): string | null {
  const pem = readKey()
  if (pem === null) return null
  const key = createPublicKey(pem)
  if (key.asymmetricKeyType !== 'ed25519') giveUp(`发布密钥必须是 Ed25519。${MAKE_ONE}`)
  return key.export({ type: 'spki', format: 'pem' }).toString()
}

export function privateKey(): string {
  const pem = readKey() ?? giveUp(`发布需要签名密钥。${MAKE_ONE}`)
  if (!pem.includes('PRIVATE KEY')) giveUp(`签名需要密钥的私有部分。${MAKE_ONE}`)
  return pem
}

/** As `signedPayload` reads it. */
export function signRelease(release: object, key: string): ReleaseEnvelope {
  const payload = JSON.stringify(release)
  const signature = sign(null, Buffer.from(payload), createPrivateKey(key)).toString('base64')
  return { payload, signature }
}

/** The same with the signature beside the release's own fields, as `readPublished` reads it. */
export const signInPlace = <Release extends object>(release: Release, key: string) => ({
  ...release,
  signature: signRelease(release, key).signature,
})

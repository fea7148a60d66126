import { createHash, createPublicKey, verify } from 'node:crypto'
import { z } from 'zod'

const LARGEST_PAYLOAD = 256_000

/** How every release travels: a text, and the Ed25519 signature over its bytes in Base64. */
export const ReleaseEnvelope = z.object({ payload: z.string(), signature: z.string() })
export type ReleaseEnvelope = z.infer<typeof ReleaseEnvelope>

export const Channel = z.enum(['stable', 'test'])
export type Channel = z.infer<typeof Channel>

export const Sha256 = z.string().regex(/^[0-9a-f]{64}$/)

export const sha256 = (bytes: Uint8Array | string): string =>
  createHash('sha256').update(bytes).digest('hex')

/** Whose releases count, and which of them. */
export interface Signer {
  channel: string
  /** The public half (PEM). */
  key: string
}

/** The signed text; null unless the owner of the key (PEM) has signed it. */
export function signedPayload(envelope: unknown, key: string): string | null {
  const known = ReleaseEnvelope.safeParse(envelope)
  if (!known.success) return null
  const payload = Buffer.from(known.data.payload)
  if (payload.length > LARGEST_PAYLOAD) return null
  const signature = Buffer.from(known.data.signature, 'base64')
  return verify(null, payload, createPublicKey(key), signature) ? known.data.payload : null
}

/** The release in an envelope; null unless it is the signer's, and of this kind. */
export function readRelease<Release extends { channel: string }>(
  kind: z.ZodType<Release>,
  envelope: unknown,
  { channel, key }: Signer,
): Release | null {
  const payload = signedPayload(envelope, key)
  if (payload === null) return null
  const release = kind.safeParse(JSON.parse(payload))
  return release.success && release.data.channel === channel ? release.data : null
}

/** Pages served without a secure connection have no `randomUUID`; everything later relies on it. */
export function installRandomUuid(source: Partial<Crypto> | undefined = globalThis.crypto): void {
  if (!source || source.randomUUID) return
  Object.defineProperty(source, 'randomUUID', {
    value: () => formatUuid(randomBytes(source)),
    writable: true,
    configurable: true,
  })
}

function randomBytes(source: Partial<Crypto>): Uint8Array {
  const bytes = new Uint8Array(16)
  if (source.getRandomValues) return source.getRandomValues(bytes)
  return bytes.map(() => Math.floor(Math.random() * 256))
}

function formatUuid(bytes: Uint8Array): string {
  // Version 4, variant 1.
  bytes[6] = (bytes[6]! & 0x0f) | 0x40
  bytes[8] = (bytes[8]! & 0x3f) | 0x80
  const hex = Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join('')
  return hex.replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5')
}

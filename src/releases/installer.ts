import { z } from 'zod'
import { Channel, Sha256, signedPayload } from './envelope'

/**
 * What the feed of installers publishes as "manifest.json", in an envelope: an installer runs with
 * the rights of the whole system. Each package lies in the feed as "files/" and its digest.
 */
export const InstallerRelease = z.object({
  /** No other signed text passes for this one. */
  kind: z.literal('installer'),
  channel: Channel,
  version: z.string().regex(/^\d+\.\d+\.\d+$/),
  builtAt: z.iso.datetime(),
  packages: z.array(
    z.object({
      /** As Node.js names them: "linux", "x64". */
      platform: z.string(),
      arch: z.string(),
      /** For people who download it themselves. */
      name: z.string().regex(/^[\w.-]+$/),
      sha256: Sha256,
      size: z.int().positive(),
    }),
  ),
})
export type InstallerRelease = z.infer<typeof InstallerRelease>

/** The release in an envelope of this channel; null unless the key's owner has signed it. */
function readInstallerRelease(
  envelope: unknown,
  channel: string,
  key: string,
): InstallerRelease | null {
  const payload = signedPayload(envelope, key)
  if (payload === null) return null
  const release = InstallerRelease.safeParse(JSON.parse(payload))
  return release.success && release.data.channel === channel ? release.data : null
}

/** The client that looks for its successor. */
export interface InstalledClient {
  version: string
  channel: string
  /** Whose signature counts (PEM). */
  key: string
}

/** What to install in this client's place; null when there is nothing newer for this computer. */
export function findNewer(envelope: unknown, { version, channel, key }: InstalledClient) {
  const release = readInstallerRelease(envelope, channel, key)
  if (!release) throw new Error('更新清单的签名无效')
  const { platform, arch } = process
  const own = release.packages.find((one) => one.platform === platform && one.arch === arch)
  const isNewer = byNumber.compare(release.version, version) > 0
  return own && isNewer ? { ...own, version: release.version } : null
}

const byNumber = new Intl.Collator('en', { numeric: true })

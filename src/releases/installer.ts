import { z } from 'zod'
import { Channel, readRelease, Sha256, type Signer } from './envelope'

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

/** The client that looks for its successor. */
export interface InstalledClient extends Signer {
  version: string
}

/** What to install in this client's place; null when there is nothing newer for this computer. */
export function findNewer(envelope: unknown, client: InstalledClient) {
  const release = readRelease(InstallerRelease, envelope, client)
  if (!release) throw new Error('更新清单的签名无效')
  const { platform, arch } = process
  const own = release.packages.find((one) => one.platform === platform && one.arch === arch)
  const isNewer = byNumber.compare(release.version, client.version) > 0
  return own && isNewer ? { ...own, version: release.version } : null
}

const byNumber = new Intl.Collator('en', { numeric: true })

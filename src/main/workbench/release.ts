import { z } from 'zod'
import { Channel, readRelease, type Signer } from '@/src/releases'
import { WorkbenchManifest } from './manifest'

/**
 * What the feed of workbenches publishes as "manifest.json". Its signature stands beside the fields, which
 * can be read without it, too.
 */
export const WorkbenchRelease = WorkbenchManifest.extend({
  /** No other signed text passes for this one. */
  kind: z.literal('workbench'),
  channel: Channel,
})

/**
 * A workbench runs with its user's login and may ask much of the client, so only the signer's is
 * one. Where no signer was installed, manifests are taken as they are.
 */
export function readPublished(manifest: unknown, signer: Signer | null): WorkbenchManifest | null {
  if (!signer) return WorkbenchManifest.safeParse(manifest).data ?? null
  const { signature, ...release } = Object(manifest) as { signature?: unknown }
  return readRelease(WorkbenchRelease, { payload: JSON.stringify(release), signature }, signer)
}

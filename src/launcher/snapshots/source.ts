import { existsSync, readFileSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { z } from 'zod'
import type { SnapshotEvent, SnapshotRefresh, SnapshotSource } from '@/src/boot-record'
import { writeOwnFile } from '@/src/files'
import {
  Channel,
  ReleaseEnvelope,
  readEnvelope,
  Sha256,
  SnapshotFile,
  type SnapshotManifest,
  shellVersion,
} from '@/src/releases'
import { downloadSnapshot } from './download'
import { createSnapshotFeed, type SnapshotFeed } from './feed'
import { checkFiles, isThere, linkLibraries, MANIFEST, refuseLink, removeSnapshot } from './folder'
import { readState, saveState } from './state'

const KEPT_BY_AGE = 2

/** What the installer brought. Releases for another runtime need another installer. */
const Baseline = z.object({
  version: Sha256,
  runtime: Sha256,
  builtAt: z.string().optional(),
  files: z.array(SnapshotFile).optional(),
})

export interface SnapshotSourceOptions {
  /** The installer's agent. */
  builtAgent: string
  cacheRoot: string
  /** The feed's address; without one the installer's own files are always used. */
  remote?: string | undefined
  channel: string
  /** Whose signature counts (PEM); without one nobody's does. */
  key: string | null
  fetch?: typeof fetch
  track?: (event: SnapshotEvent) => void
}

interface Snapshot {
  root: string
  manifest: SnapshotSource['manifest']
}
interface SignedSnapshot extends Snapshot {
  manifest: SnapshotManifest
}

export function createAgentSource(options: SnapshotSourceOptions): SnapshotSource {
  const { builtAgent, remote, key, fetch: request = fetch, track = () => {} } = options
  const { data: channel } = Channel.safeParse(options.channel)
  if (!channel) throw new Error('Invalid Agent update channel')
  const baseline = readBaseline(builtAgent)
  const cacheRoot = baseline
    ? join(options.cacheRoot, channel, baseline.runtime)
    : options.cacheRoot
  if (remote && !/^(https:\/\/|http:\/\/127\.0\.0\.1:\d+\/)/.test(remote)) {
    throw new Error('Insecure Agent update origin')
  }
  const feed = remote && baseline && key ? createSnapshotFeed(remote, request) : null
  const state = readState(cacheRoot)
  const save = () => saveState(cacheRoot, state)

  /** Proves that a folder may be used as a snapshot, or fails. */
  function validated(root: string, { allowsOld = false } = {}): SignedSnapshot {
    refuseLink(root)
    const envelope: unknown = JSON.parse(readFileSync(join(root, MANIFEST), 'utf8'))
    const manifest = readEnvelope(envelope, channel!, key!)
    const isOld = !allowsOld && manifest.builtAt < (baseline?.builtAt ?? '')
    const isRejected = state.rejected.includes(manifest.version)
    if (manifest.runtime !== baseline?.runtime || isOld || isRejected) {
      throw new Error('Agent snapshot incompatible or rejected')
    }
    checkFiles(root, manifest.files)
    return { root, manifest }
  }

  function find(version: string | null, allowed = {}): SignedSnapshot | null {
    if (!feed || version === null) return null
    try {
      const found = validated(join(cacheRoot, version), allowed)
      return found.manifest.version === version ? found : null
    } catch {
      return null
    }
  }

  // The last launch neither got its agent ready nor ended in order.
  if (state.pendingBoot !== null) {
    state.rejected.push(state.pendingBoot)
    state.pendingBoot = null
    save()
  }
  const bundled: Snapshot = { root: builtAgent, manifest: baseline ?? { version: 'bundled' } }
  const lastConfirmed = () => find(state.confirmed) ?? find(state.previousConfirmed) ?? bundled
  let active = lastConfirmed()
  let pending = find(state.downloaded)
  // What was downloaded is used from the next start on.
  if (pending && pending.manifest.version !== active.manifest.version) active = pending

  /** The next start uses it. */
  function choose(snapshot: SignedSnapshot): SnapshotRefresh {
    const { version, builtAt } = snapshot.manifest
    pending = snapshot
    Object.assign(state, { downloaded: version, newest: builtAt })
    save()
    return { status: 'ready', version }
  }

  async function check(from: SnapshotFeed): Promise<SnapshotRefresh> {
    const envelope = await from.envelope()
    const published = readEnvelope(envelope, channel!, key!)
    const { version, runtime, builtAt } = published
    const inUse = active.manifest.version
    if (runtime !== baseline?.runtime) return { status: 'needs-app-update', version: inUse }
    if (state.rejected.includes(version) || builtAt < (baseline.builtAt ?? '')) {
      return { status: 'current', version: inUse }
    }
    if (builtAt < state.newest) {
      return { status: 'current', version: pending?.manifest.version ?? inUse }
    }
    if (version === inUse) {
      if (state.newest < builtAt) {
        state.newest = builtAt
        save()
      }
      return { status: 'current', version }
    }
    const signed = ReleaseEnvelope.parse(envelope)
    const kept = await renew(published, signed)
    if (kept) return choose(kept)
    const stores = [active, bundled, ...(pending ? [pending] : [])]
    const root = await downloadSnapshot(published, signed, {
      feed: from,
      cacheRoot,
      stores: stores.map(({ root: folder, manifest }) => ({ root: folder, files: manifest.files })),
      check: validated,
    })
    const result = choose(validated(root))
    prune()
    track({ action: 'agent_downloaded', version, revision: published.revision })
    return result
  }

  /** The same build was downloaded before; it may be signed anew once an installer is newer. */
  async function renew(
    { version, builtAt }: SnapshotManifest,
    envelope: ReleaseEnvelope,
  ): Promise<SignedSnapshot | null> {
    const root = join(cacheRoot, version)
    const kept = find(version, { allowsOld: true })
    if (kept) {
      if (builtAt > kept.manifest.builtAt) {
        await writeOwnFile(join(root, MANIFEST), JSON.stringify(envelope))
      }
      return validated(root)
    }
    // A damaged one would be in the way for good.
    if (isThere(root)) removeSnapshot(root)
    return null
  }

  function prune(): void {
    const { confirmed, previousConfirmed, pendingBoot, downloaded } = state
    const needed = [active.manifest.version, confirmed, previousConfirmed, pendingBoot, downloaded]
    readdirSync(cacheRoot)
      .flatMap((name) => (Sha256.safeParse(name).success ? (find(name) ?? []) : []))
      .toSorted((one, other) => (one.manifest.builtAt < other.manifest.builtAt ? 1 : -1))
      .slice(KEPT_BY_AGE)
      .filter(({ manifest }) => !needed.includes(manifest.version))
      .forEach(({ root }) => removeSnapshot(root))
  }

  let checking: Promise<SnapshotRefresh> | null = null

  return {
    enabled: feed !== null,
    cacheRoot,
    get version() {
      return active.manifest.version
    },
    get manifest() {
      return active.manifest
    },
    beginBoot() {
      if (active !== bundled) {
        validated(active.root)
        linkLibraries(active.root, builtAgent)
        state.pendingBoot = active.manifest.version
        save()
      }
      return active.root
    },
    confirmBoot() {
      if (active === bundled) return
      const { version, revision = '' } = active.manifest
      if (state.confirmed !== version) {
        Object.assign(state, {
          previousConfirmed: state.confirmed ?? state.previousConfirmed,
          confirmed: version,
        })
      }
      state.pendingBoot = null
      save()
      track({ action: 'agent_activated', version, revision })
    },
    abandonBoot() {
      if (state.pendingBoot !== active.manifest.version) return
      state.pendingBoot = null
      save()
    },
    rollback() {
      if (active === bundled) return false
      const { version } = active.manifest
      state.rejected.push(version)
      Object.assign(state, { pendingBoot: null, downloaded: null })
      pending = null
      active = lastConfirmed()
      state.confirmed = active === bundled ? null : active.manifest.version
      save()
      track({ action: 'agent_rollback', version, activeVersion: active.manifest.version })
      return true
    },
    get shellRoot() {
      return active === bundled ? null : join(active.root, 'shell')
    },
    get shellVersion() {
      return shellVersion(active.manifest)
    },
    activatePending(shell) {
      const isFitting =
        pending !== null &&
        !state.rejected.includes(pending.manifest.version) &&
        pending.manifest.version !== active.manifest.version &&
        shellVersion(pending.manifest) === shell
      if (isFitting) active = pending!
      return isFitting
    },
    refresh() {
      if (!feed) return Promise.resolve({ status: 'disabled', version: active.manifest.version })
      checking ??= check(feed).finally(() => (checking = null))
      return checking
    },
  }
}

function readBaseline(builtAgent: string): z.infer<typeof Baseline> | null {
  const path = join(builtAgent, 'hot-baseline.json')
  if (!existsSync(path)) return null
  try {
    return Baseline.parse(JSON.parse(readFileSync(path, 'utf8')))
  } catch (error) {
    throw new Error('Invalid bundled Agent baseline', { cause: error })
  }
}

export { askFeed } from './ask-feed'
export { Channel, ReleaseEnvelope, readRelease, Sha256, sha256, type Signer } from './envelope'
export { findNewer, type InstalledClient, InstallerRelease } from './installer'
export { readEnvelope, shellVersion, SnapshotFile, SnapshotManifest } from './snapshot'

export { askFeed } from './ask-feed'
export { Channel, ReleaseEnvelope, Sha256, sha256 } from './envelope'
export { findNewer, type InstalledClient, InstallerRelease } from './installer'
export { readEnvelope, shellVersion, SnapshotFile, SnapshotManifest } from './snapshot'

export { askFeed } from './ask-feed'
export { Channel, ReleaseEnvelope, Sha256, sha256, signedPayload } from './envelope'
export {
  findNewer,
  type InstalledClient,
  InstallerRelease,
  readInstallerRelease,
} from './installer'
export {
  readEnvelope,
  REQUIRED_FILES,
  shellVersion,
  SnapshotFile,
  SnapshotManifest,
} from './snapshot'

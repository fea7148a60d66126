import type { SnapshotSource } from '@/src/boot-record'

/** Which agent program runs, and what there is to fall back to when it does not come up. */
export type AgentSource = Pick<
  SnapshotSource,
  | 'enabled'
  | 'version'
  | 'shellVersion'
  | 'beginBoot'
  | 'confirmBoot'
  | 'rollback'
  | 'activatePending'
>

import { createHash } from 'node:crypto'
import { mkdirSync, utimesSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { StoredMaterial } from '@/platform/server/materials/kinds'
import type { ServerParts } from '@/platform/server/parts'
import { describeProfiles } from '@/platform/server/profiles/rules'
import { filesIn } from '@/platform/server/task-reviews/questions'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import type { AttachmentFile } from '@/web/model/client/desktop-task'

const fileName = (name: string) => name.replaceAll(/[/\\\0]/g, '_') || '附件'

/**
 * A page tells files of one name apart by their size and age. So the age follows from the content: the same
 * file is the same to it after a restart, too.
 */
function ageOf(bytes: Uint8Array): Date {
  const digest = createHash('sha256').update(bytes).digest()
  return new Date(Date.UTC(2008, 0) + digest.readUInt32BE() * 100)
}

interface KeptFile {
  id: number | string
  name: string
  /** Its name in the store. */
  file: string
}

type Store = Pick<ServerParts, 'store'>

/** What the user has sent in this task, the newest first. */
function sentFor({ store }: Store, { id, uid }: StoredTask): StoredMaterial[] {
  const ids = store.taskMessages
    .under(id)
    .flatMap(({ content }) => (content.type === 'text' ? (content.attachments ?? []) : []))
    .map((attachment) => attachment.id)
  const own = new Map(store.materials.of(uid).map((material) => [material.id, material]))
  return [...new Set(ids.toReversed())].flatMap((one) => own.get(one) ?? [])
}

/**
 * The résumé that the task's profile has chosen comes first; the account's other ones stay out of it. What was
 * sent in another task, such as a photo, is for all of them.
 */
export function chosenFor({ store }: Store, task: StoredTask): StoredMaterial[] {
  const profile = describeProfiles({ store }, task.uid).find(({ id }) => id === task.profileId)
  const all = store.materials.of(task.uid)
  const chosen = all.filter(({ id }) => id === profile?.activeResumeId)
  const others = all.filter(
    ({ type, profileIds }) =>
      type !== 'resume' &&
      (profileIds.length === 0 || (profile && profileIds.includes(profile.id))),
  )
  return [...new Set([...chosen, ...sentFor({ store }, task), ...others])]
}

/** The files that a task's agent may read and upload, on the disk. */
export function createTaskFiles({ store }: Store) {
  /** Forms read a file only when they are sent, so it stays as it is until its task ends. */
  function onDisk(task: StoredTask, { id, name, file }: KeptFile): string | undefined {
    const place = join(store.inUse.folder(), task.id, String(id))
    const path = join(place, fileName(name))
    const bytes = store.files.read(file)
    if (!bytes) return undefined
    mkdirSync(place, { recursive: true, mode: 0o700 })
    try {
      writeFileSync(path, bytes, { flag: 'wx', mode: 0o600 })
      utimesSync(path, ageOf(bytes), ageOf(bytes))
    } catch {
      // It lies there from an earlier turn.
    }
    return path
  }

  const sentByHelpers = ({ id }: StoredTask) =>
    filesIn(store.reviews.find(id)?.rounds ?? [])
      .flatMap((asset) => store.reviewAssets.find(asset) ?? [])
      .map((asset) => ({ ...asset, type: 'other', description: '其他人在分享页补充' }))

  const filesFor = (task: StoredTask) => [...chosenFor({ store }, task), ...sentByHelpers(task)]

  return {
    filesFor,
    /** As the agent finds them. */
    listFor: (task: StoredTask): AttachmentFile[] =>
      filesFor(task).flatMap((file) => {
        const localPath = onDisk(task, file)
        const { id, name, type, description } = file
        return localPath ? [{ id, name, type, description, localPath }] : []
      }),
    forget: (taskId: string) => store.inUse.drop(taskId),
    close: () => store.inUse.clear(),
  }
}
export type TaskFiles = ReturnType<typeof createTaskFiles>

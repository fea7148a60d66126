import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { writeOwnFile } from '@/src/files'
import { AssetManifest } from '@/web/model/calls/desktop-applications'
import type { AttachmentFile } from '@/web/model/client/desktop-task'

function keyOf({ id, ossPath }: AttachmentFile): string {
  if (!ossPath) return `id:${id}`
  const path =
    /^https?:/i.test(ossPath) && URL.canParse(ossPath) ? new URL(ossPath).pathname : ossPath
  return `oss:${path.replace(/^\/+/, '')}`
}

/** One file is there once: a later copy takes the place of the earlier one. */
export function mergeAttachments(
  ...groups: (readonly AttachmentFile[] | undefined)[]
): AttachmentFile[] {
  const files = new Map<string, AttachmentFile>()
  for (const file of groups.flatMap((group) => group ?? [])) files.set(keyOf(file), file)
  return [...files.values()]
}

const control = /[\p{Cc}]/u
const isFileName = (name: string) =>
  name !== '' && name !== '.' && name !== '..' && !control.test(name)

const lastPart = (name: string) => name.replaceAll('\\', '/').split('/').at(-1) ?? ''

/** Sites are told it, and judge a file by its ending. */
export function attachmentName(name: string): string {
  const part = lastPart(name)
  return isFileName(part) ? part : '附件'
}

/** The last 64 digits of a download path name the file's content. */
function digestIn(path: string, taskId: string): string | undefined {
  const start = `/desktop-agent/applications/${taskId}/assets/`
  const digest = path.slice(start.length)
  return path.startsWith(start) && /^[0-9a-f]{64}$/.test(digest) ? digest : undefined
}

export interface AssetParts {
  taskId: string
  dataRoot: string
  manifest: unknown
  download: (path: string) => Promise<Uint8Array>
}

/** Downloads the files of an application's profile for its agent. */
export async function prepareApplicationAssets(parts: AssetParts): Promise<AttachmentFile[]> {
  const { taskId, dataRoot, download } = parts
  const manifest = AssetManifest.safeParse(parts.manifest)
  if (!manifest.success) throw new Error('任务附件清单无效')
  const files: AttachmentFile[] = []
  for (const { downloadPath, ...entry } of manifest.data.attachments) {
    const name = lastPart(entry.name)
    const digest = digestIn(downloadPath, taskId)
    if (!digest || !isFileName(name)) throw new Error('任务附件清单无效')
    const localPath = join(dataRoot, 'attachments', taskId, digest, name)
    // Its folder is named after what is in it.
    if (!existsSync(localPath)) await writeOwnFile(localPath, await download(downloadPath))
    files.push({ ...entry, name, localPath })
  }
  return files
}

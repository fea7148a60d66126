import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { z } from 'zod'
import { writeOwnFile } from '@/src/files'
import { attachmentName, readList } from '@/src/main/account'
import type { ChatSend } from '@/web/model/client/desktop-bridges'
import type { AttachmentFile } from '@/web/model/client/desktop-task'
import { Material } from '@/web/model/profiles/material'

export type SentFile = Pick<ChatSend['attachments'][number], 'id' | 'data'> &
  Partial<ChatSend['attachments'][number]>

const MiB = 1024 * 1024
const ENCODED_LENGTH = 14 * MiB
const FILE_SIZE = 10 * MiB

const { name, path, type, description } = Material.shape
const KnownMaterial = z.object({ id: z.number(), name, path, type, description })
type KnownMaterial = z.infer<typeof KnownMaterial>

/** The account's files as its workbench lists them; null when that is no list. */
export const readMaterials = (list: unknown) => readList(KnownMaterial, list)

function decode(data: string): Uint8Array {
  const letters = data.replace(/={1,2}$/, '')
  if (data.length > ENCODED_LENGTH || /[^A-Za-z0-9+/]/.test(letters)) {
    throw new Error('附件数据无效或过大')
  }
  const bytes = Buffer.from(data, 'base64')
  if (bytes.length > FILE_SIZE) throw new Error('每个附件不能超过 10MB')
  return bytes
}

async function saveFile(
  folder: string,
  material: KnownMaterial,
  sent: SentFile,
): Promise<AttachmentFile & { id: number }> {
  const bytes = decode(sent.data)
  const localPath = join(folder, randomUUID(), attachmentName(material.name))
  await writeOwnFile(localPath, bytes)
  return {
    id: material.id,
    name: material.name,
    ossPath: material.path,
    type: material.type,
    description: material.description,
    mimeType: sent.mimeType || 'application/octet-stream',
    url: sent.url?.startsWith('https://') ? sent.url : '',
    localPath,
  }
}

/** Keeps the files that come with a message in the task's own folder. */
export async function saveAttachments(
  folder: string,
  materials: readonly KnownMaterial[],
  sent: readonly SentFile[],
) {
  const files = []
  for (const file of sent) {
    const material = materials.find(({ id }) => id === Number(file.id))
    if (!material) throw new Error('附件不存在或不属于当前账号')
    files.push(await saveFile(folder, material, file))
  }
  return files
}

import { toRaw } from 'vue'
import { createFileKeeper } from '@/web/core/kept-files'
import { readBase64 } from '@/web/core/read-base64'
import { uploadMaterial } from '@/web/core/upload-material'
import {
  type ChatDraft,
  type ChatFile,
  type KeptFiles,
  maxTaskAttachmentBytes,
  maxTaskAttachments,
  pendingAttachment,
  storeFile,
  withLine,
} from '@/web/features/composer'
import type { ChatSend } from '@/web/model/client/desktop-bridges'

const TOO_MANY = '最多添加 5 个附件'

/** Files that wait to be sent, also after the client was closed. */
export function keptAttachments(owner: () => number | null): KeptFiles {
  const keeper = createFileKeeper<Pick<ChatFile, 'file' | 'materialId' | 'url'>[]>(owner)
  const nameOf = (taskId: string) => `desktop-chat:${taskId}`
  return {
    async find(taskId) {
      const kept = (await keeper.find(nameOf(taskId))) ?? []
      return kept.map(({ file, ...stored }) => ({ ...pendingAttachment(file), ...stored }))
    },
    keep(taskId, files) {
      const kept = files.map(({ file, materialId, url }) => ({
        file: toRaw(file),
        ...(materialId !== undefined && { materialId }),
        ...(url !== undefined && { url }),
      }))
      void keeper.keep(nameOf(taskId), kept.length > 0 ? kept : null)
    },
  }
}

export function addFiles(draft: ChatDraft, files: readonly File[]): void {
  for (const file of files) {
    if (draft.files.length >= maxTaskAttachments) {
      draft.error = TOO_MANY
      return
    }
    if (file.size > maxTaskAttachmentBytes) draft.error = '每个附件不能超过 10MB'
    else draft.files.push(pendingAttachment(file))
  }
}

/** The file as the client takes it, stored on the server first. */
export async function attachmentOf(pending: ChatFile): Promise<ChatSend['attachments'][number]> {
  const { file } = pending
  return {
    id: await storeFile(pending),
    name: file.name,
    mimeType: file.type || 'application/octet-stream',
    url: pending.url ?? '',
    // An empty file has a data address without data.
    data: file.size > 0 ? await readBase64(file) : '',
  }
}

/** Why the file cannot be taken, or null. */
export function resumeProblem(draft: ChatDraft, file: File): string | null {
  if (file.size > maxTaskAttachmentBytes) return '简历不能超过 10MB'
  return draft.files.length >= maxTaskAttachments ? TOO_MANY : null
}

/** `isCurrent`: false once another account is signed in; the result is then nobody's. */
export async function attachResume(
  draft: ChatDraft,
  file: File,
  isCurrent: () => boolean,
): Promise<void> {
  const { id, url, name } = await uploadMaterial({ file, type: 'resume' })
  if (!isCurrent()) return
  draft.files.push({ key: crypto.randomUUID(), file, materialId: id, url })
  draft.text = withLine(draft.text, `我上传了简历「${name}」，请帮我查看并整理。`)
}

import { uploadMaterial } from '@/web/core/upload-material'
import type { ChatFile } from './chat-drafts'

/** Puts it among the user's files, where an agent reads it. A message sent again stores nothing twice. */
export async function storeFile(pending: ChatFile, description?: string): Promise<number> {
  if (pending.materialId !== undefined) return pending.materialId
  const { file } = pending
  const stored = await uploadMaterial({ file, type: 'other', description }).catch(
    (cause: Error) => {
      // The server may refuse without a word.
      throw cause.message ? cause : new Error('附件上传失败', { cause })
    },
  )
  pending.url = stored.url
  return (pending.materialId = stored.id)
}

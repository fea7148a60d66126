import { isAcceptedResumeFile, resumeFileTypesLabel } from '@/web/core/resume-file-types'
import { uploadMaterial } from '@/web/core/upload-material'
import {
  type ChatDraft,
  type ChatFile,
  maxTaskAttachmentBytes,
  maxTaskAttachments,
  pendingAttachment,
  storeFile,
} from '@/web/features/composer'
import { toast } from '@/web/ui/toast'

export function addFiles(draft: ChatDraft, files: readonly File[]): void {
  for (const file of files) {
    if (draft.files.length >= maxTaskAttachments) {
      toast.warning(`每条消息最多添加 ${maxTaskAttachments} 个附件`)
      return
    }
    const isTaken = file.size > 0 && file.size <= maxTaskAttachmentBytes
    if (isTaken) draft.files.push(pendingAttachment(file))
    else toast.warning(`「${file.name}」为空或超过 10MB`)
  }
}

/** How a message names a file, which the assistant reads by its id. */
export const fileLine = async (pending: ChatFile): Promise<string> =>
  `附件「${pending.file.name}」（材料 ID ${await storeFile(pending)}）`

/** Why the file cannot be taken as a résumé, or null. */
export function resumeProblem(file: File): string | null {
  if (!isAcceptedResumeFile(file)) return `文件格式不支持，仅支持 ${resumeFileTypesLabel()}`
  return file.size > maxTaskAttachmentBytes ? '简历不能超过 10MB' : null
}

export async function resumeLine(file: File): Promise<string> {
  const { id, name } = await uploadMaterial({ file, type: 'resume' })
  return `我上传了简历「${name}」（材料 ID ${id}），请帮我查看并整理。`
}

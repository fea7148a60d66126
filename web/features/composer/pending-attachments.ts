/** A file chosen for a message that is not sent yet. */
export interface PendingAttachment {
  key: string
  file: File
  /** A local picture of it; only images have one. */
  previewUrl?: string
}

export const maxTaskAttachments = 5
export const maxTaskAttachmentBytes = 10 * 1024 * 1024

export function pendingAttachment(file: File): PendingAttachment {
  const preview = file.type.startsWith('image/') && { previewUrl: URL.createObjectURL(file) }
  return { key: crypto.randomUUID(), file, ...preview }
}

/** The browser keeps a preview until it is told to let go. */
export function releasePreviews(attachments: readonly PendingAttachment[]): void {
  for (const { previewUrl } of attachments) if (previewUrl) URL.revokeObjectURL(previewUrl)
}

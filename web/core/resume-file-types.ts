export const resumeFileExtensions = [
  '.pdf',
  '.doc',
  '.docx',
  '.jpg',
  '.jpeg',
  '.png',
  '.webp',
  '.txt',
  '.md',
  '.markdown',
]

export const resumeMimeTypes = [
  'application/pdf',
  'application/msword',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  'image/jpeg',
  'image/png',
  'image/webp',
  'text/plain',
  'text/markdown',
  'text/x-markdown',
]

/** For texts such as "文件格式不支持，仅支持…". */
export const resumeFileTypesLabel = 'PDF、Word、图片、TXT、Markdown'

/** Systems differ in the types they report, so a known extension is enough, and so is a type. */
export function isAcceptedResumeFile({ name, type }: Pick<File, 'name' | 'type'>): boolean {
  const extension = `.${name.split('.').at(-1)?.toLowerCase()}`
  return resumeFileExtensions.includes(extension) || resumeMimeTypes.includes(type)
}

import { useUserStore } from './session/user-store'

const texts = ['.pdf', '.doc', '.docx', '.txt', '.md', '.markdown']
const textTypes = [
  'application/pdf',
  'application/msword',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  'text/plain',
  'text/markdown',
  'text/x-markdown',
]
const pictures = ['.jpg', '.jpeg', '.png', '.webp']
const pictureTypes = ['image/jpeg', 'image/png', 'image/webp']

/** Guests are told by the address. */
const readsPictures = () =>
  useUserStore().userInfo?.readsPictures ?? new URLSearchParams(location.search).has('pictures')

export const resumeFileExtensions = () => [...texts, ...(readsPictures() ? pictures : [])]

export const resumeMimeTypes = () => [...textTypes, ...(readsPictures() ? pictureTypes : [])]

/** For texts such as "文件格式不支持，仅支持…". */
export const resumeFileTypesLabel = () =>
  `PDF、Word、${readsPictures() ? '图片、' : ''}TXT、Markdown`

/** Systems differ in the types they report, so a known extension is enough, and so is a type. */
export function isAcceptedResumeFile({ name, type }: Pick<File, 'name' | 'type'>): boolean {
  const extension = `.${name.split('.').at(-1)?.toLowerCase()}`
  return resumeFileExtensions().includes(extension) || resumeMimeTypes().includes(type)
}

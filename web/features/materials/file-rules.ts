import { formatDay } from '@/web/core/format-time'
import { settings } from '@/web/core/settings'
import type { Material, MaterialType, MaterialWithProfiles } from '@/web/model/profiles/material'
import type { Tone } from '@/web/ui/marks'

/** Where the browser finds an uploaded file. */
export function materialFileUrl(path: string | null | undefined): string {
  if (!path) return ''
  return path.startsWith('http') ? path : `${settings.bucketOrigin}/${path.replace(/^\//, '')}`
}

/** In a tab of its own, which learns nothing about this page. */
export const openMaterialFile = ({ path }: Pick<Material, 'path'>) =>
  void window.open(materialFileUrl(path), '_blank', 'noopener,noreferrer')

export const materialDay = ({ createdAt }: Pick<Material, 'createdAt'>): string =>
  formatDay(createdAt)

const kinds = {
  image: { tone: 'accent', extensions: 'jpg jpeg png webp gif avif bmp svg heic heif' },
  pdf: { tone: 'danger', extensions: 'pdf' },
  word: { tone: 'sky', extensions: 'doc docx odt rtf' },
  sheet: { tone: 'success', extensions: 'xls xlsx csv ods' },
  slides: { tone: 'warning', extensions: 'ppt pptx odp key' },
  archive: { tone: 'neutral', extensions: 'zip rar 7z tar gz' },
  audio: { tone: 'sky', extensions: 'mp3 wav m4a flac ogg' },
  video: { tone: 'accent', extensions: 'mp4 mov webm avi mkv' },
  text: { tone: 'neutral', extensions: 'txt md' },
  code: { tone: 'sky', extensions: 'js ts py json html css java cpp' },
  file: { tone: 'neutral', extensions: '' },
} satisfies Record<string, { tone: Tone; extensions: string }>

export type MaterialFileKind = keyof typeof kinds

export const fileKindTone = (kind: MaterialFileKind): Tone => kinds[kind].tone

export function materialFileKind(
  name: string,
  type: MaterialType,
): { kind: MaterialFileKind; label: string } {
  const extension = /\.([a-z\d]+)$/i.exec(name)?.[1]?.toLowerCase() ?? ''
  const known = (Object.keys(kinds) as MaterialFileKind[]).find(
    (kind) => extension && kinds[kind].extensions.split(' ').includes(extension),
  )
  const kind = known ?? (type === 'photo' ? 'image' : 'file')
  const unnamed = kind === 'image' ? '图片' : '文件'
  return { kind, label: extension.toUpperCase().slice(0, 5) || unnamed }
}

export const ID_PHOTO = '证件照'
export const OTHER_FILES = '其他材料'

const PHOTO_TYPES = ['image/jpeg', 'image/png', 'image/webp']
const PHOTO_NAME = /证件照|一寸|二寸|寸照|头像|headshot|id[-_ ]?photo|passport.*photo/
const categories: [RegExp, string][] = [
  [/成绩单|transcript/, '成绩单'],
  [/作品集|portfolio/, '作品集'],
  [/证书|资格证|certificate|certification/, '资格证书'],
  [/证明|推荐信|recommendation/, '证明材料'],
]

/** What a file probably is, by its name. */
export function categorizeAttachmentByName({ name, type }: Pick<File, 'name' | 'type'>): string {
  const text = name.toLowerCase()
  if (PHOTO_TYPES.includes(type) && PHOTO_NAME.test(text)) return ID_PHOTO
  return categories.find(([pattern]) => pattern.test(text))?.[1] ?? OTHER_FILES
}

export const attachmentCategory = ({ category, type }: MaterialWithProfiles): string =>
  category || (type === 'photo' ? ID_PHOTO : OTHER_FILES)

export const isLinkedTo = ({ profiles }: MaterialWithProfiles, profileId: number | null): boolean =>
  profiles.some(({ id }) => id === profileId)

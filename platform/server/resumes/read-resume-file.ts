import { normalizeProfileForm } from '@/web/model/profile-form'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { readFileLines } from './file-lines'
import { readResume } from './resume-record'
import { SEEN } from './text-line'

export interface ReadResume {
  status: 'PARSED' | 'FAILED'
  /** Why it could not be read, for the user. */
  error?: string
  text?: string | undefined
  /** Pictures are read less surely than text. */
  isFromPicture?: boolean
  record?: ProfileRecord
}

export type ReadResumeFile = (bytes: Uint8Array) => Promise<ReadResume>

export const isResume = (record: ProfileRecord): boolean =>
  record.basic_info.name !== '' ||
  record.education_background.length > 0 ||
  record.work_experience.length > 0

/** Never rejects: what cannot be read is an outcome, too. */
export const readResumeFile: ReadResumeFile = async (bytes) => {
  try {
    if (bytes.length === 0) throw new Error('文件是空的，请重新上传')
    const lines = await readFileLines(bytes)
    const text = lines.map((line) => line.text.replaceAll('\t', '  ')).join('\n')
    const record = normalizeProfileForm(readResume(lines)).form
    const isFromPicture = lines.some(({ look }) => look?.startsWith(SEEN))
    if (isResume(record)) return { status: 'PARSED', text, record, isFromPicture }
    return { status: 'FAILED', error: '没有在文件中找到简历内容，请检查文件后重试', text }
  } catch (error) {
    return { status: 'FAILED', error: error instanceof Error ? error.message : '简历解析失败' }
  }
}

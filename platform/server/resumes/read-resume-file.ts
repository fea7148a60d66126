import { normalizeProfileForm } from '@/web/model/profile-form'
import type { ProfileRecord } from '@/web/model/profile-record'
import { readFileLines } from './file-lines'
import type { ResumeModel } from './model-reader'
import { readResume } from './resume-record'

export interface ReadResume {
  status: 'PARSED' | 'FAILED'
  /** Why it could not be read, for the user. */
  error?: string
  text?: string
  record?: ProfileRecord
}

/** Never rejects: what cannot be read is an outcome, too. A model, where there is one, comes first. */
export async function readResumeFile(
  name: string,
  bytes: Uint8Array,
  model?: ResumeModel,
): Promise<ReadResume> {
  try {
    if (bytes.length === 0) throw new Error('文件是空的，请重新上传')
    const lines = await readFileLines(name, bytes)
    const text = lines.map((line) => line.text.replaceAll('\t', '  ')).join('\n')
    const record = (await model?.(text)) ?? normalizeProfileForm(readResume(lines)).form
    const { basic_info: person, education_background: schools, work_experience: jobs } = record
    const isResume = person.name || schools.length > 0 || jobs.length > 0
    if (!isResume) throw new Error('没有在文件中找到简历内容，请检查文件后重试')
    return { status: 'PARSED', text, record }
  } catch (error) {
    return { status: 'FAILED', error: error instanceof Error ? error.message : '简历解析失败' }
  }
}

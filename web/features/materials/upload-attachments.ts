import { failureText } from '@/web/core/failure'
import { uploadMaterial } from '@/web/core/upload-material'
import { MEGABYTE, mostMegabytes } from '@/web/model/profiles/material-rules'
import { categorizeAttachmentByName, ID_PHOTO } from './file-rules'
import { profileFileApi } from './profile-file-api'

export interface AttachmentBatch {
  profileId: number
  files: readonly File[]
  /** Told before each file, counted from 1. */
  onFile: (position: number) => void
  /** The file was put under the category that its name suggests. */
  onCategory: (materialId: number) => void
}

interface BatchOutcome {
  uploaded: number
  /** One text for each thing that went wrong. */
  failures: string[]
}

/** Stores files one after another, each under the category that its name suggests. */
export async function uploadAttachments({
  profileId,
  files,
  onFile,
  onCategory,
}: AttachmentBatch): Promise<BatchOutcome> {
  const outcome: BatchOutcome = { uploaded: 0, failures: [] }
  const fail = ({ name }: File, reason: string) => outcome.failures.push(`${name}：${reason}`)
  for (const [at, file] of files.entries()) {
    onFile(at + 1)
    const category = categorizeAttachmentByName(file)
    const isPhoto = category === ID_PHOTO
    const type = isPhoto ? 'photo' : 'other'
    const limit = mostMegabytes[type]
    if (file.size > limit * MEGABYTE) {
      fail(file, `不能超过 ${limit}MB`)
      continue
    }
    try {
      const { id } = await uploadMaterial({ file, type, profileId, description: category })
      outcome.uploaded++
      if (await fileUnder(profileId, id, category)) onCategory(id)
      else fail(file, '已上传，分类保存失败，可手动修改')
    } catch (error) {
      fail(file, failureText(error, '上传失败，请重试'))
    }
  }
  return outcome
}

async function fileUnder(id: number, materialId: number, category: string): Promise<boolean> {
  try {
    await profileFileApi.addCategory({ id, body: { name: category } }, { silent: true })
    await profileFileApi.setCategory({ id, materialId, body: { category } }, { silent: true })
    return true
  } catch {
    return false
  }
}

const MOST_SHOWN = 3

export function summarizeFailures(failures: readonly string[]): string {
  const shown = failures.slice(0, MOST_SHOWN).join('；')
  const rest = failures.length - MOST_SHOWN
  return rest > 0 ? `${shown}；另有 ${rest} 项` : shown
}

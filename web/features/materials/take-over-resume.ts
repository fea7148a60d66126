import { profileContentApi } from '@/web/features/profiles'
import { profileFormChanges, resumeMaterialToProfileForm } from '@/web/model/profile-form'
import { toast } from '@/web/ui/toast'
import { profileFileApi } from './profile-file-api'
import { showResumeUpdateDialog } from './show-resume-update-dialog'
import type { ResumeUse } from './use-resume-activation'

function describeOffer({ isAutomatic, resume, profileName }: ResumeUse) {
  const warning = resume.isFromPicture ? '内容从图片识别，请核对电话和邮箱。' : ''
  return isAutomatic
    ? {
        message: `「${resume.name}」解析完成，要用它更新「${profileName}」吗？${warning}`,
        cancelText: '暂不更新',
      }
    : { message: `用「${resume.name}」更新「${profileName}」。${warning}`, cancelText: '取消' }
}

/** Offers what a résumé would change. Answers the words of success once something was changed. */
export async function takeOverResume(use: ResumeUse): Promise<string | undefined> {
  const { profileId, resume, isAutomatic, beforeImport, current } = use
  const incoming = resumeMaterialToProfileForm(resume)
  await beforeImport?.()
  if (!current()) return undefined
  const profile = await profileContentApi.content({ id: profileId })
  if (!current()) return undefined
  const changes = profileFormChanges(profile, incoming)
  if (changes.length === 0) {
    if (!isAutomatic) toast.success(`「${resume.name}」和档案内容一致，无需更新`)
    return undefined
  }
  const chosen = await showResumeUpdateDialog({ changes, ...describeOffer(use) })
  if (!chosen?.length || !current()) return undefined
  const body = { materialId: resume.id, changes: chosen }
  await profileFileApi.importResume({ id: profileId, body })
  return `已更新 ${chosen.length} 项，其余档案内容保留`
}

import type { Router } from 'vue-router'
import { toast } from '@/web/ui/toast'
import { profileApi } from './profile-api'
import { useProfileStore } from './profile-store'

/** Whether a profile can feed an application. True when nobody knows: the check never stands in the way. */
export async function isProfileReady(
  profileId: number | null = useProfileStore().currentProfileId,
): Promise<boolean> {
  try {
    const profile = (await profileApi.list()).find(({ id }) => id === profileId)
    return Boolean(profile && (profile.hasData || profile.activeResumeId !== null))
  } catch {
    return true
  }
}

/** `next`: the page to come back to once the résumé has been read. */
export async function redirectToResumeUpload(router: Router, next: string): Promise<void> {
  toast.info('先上传一份简历', {
    description: 'AI 要用简历里的信息帮你填表，解析好后会带你回来继续投递',
  })
  await router.push({ name: 'profile-resumes', query: { next } })
}

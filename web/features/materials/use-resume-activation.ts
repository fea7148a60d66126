import { onScopeDispose, ref, watch } from 'vue'
import { openConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { showFailure } from '@/web/core/failure'
import { createFence, type StillCurrent } from '@/web/core/fence'
import { profileApi, useProfileStore } from '@/web/features/profiles'
import type { MaterialWithProfiles } from '@/web/model/profiles/material'
import { toast } from '@/web/ui/toast'
import { materialApi } from './material-api'
import { isLatestResume } from './resume-rules'

type ActivationMode = 'select' | 'import'

interface ActivationOptions {
  /** Awaited after a change was made. */
  onActivated: (mode: ActivationMode) => Promise<void> | void
  beforeImport?: ResumeUse['beforeImport']
}

export interface ResumeUse {
  profileId: number
  profileName: string
  resume: MaterialWithProfiles & { id: number }
  /** Begun by the end of a parsing, not by the user. */
  isAutomatic: boolean
  /** Awaited before the profile is read: what is being typed belongs into the comparison. */
  beforeImport?: (() => Promise<void> | void) | undefined
  current: StillCurrent
}

/** Answers the words of success once something was changed, else nothing. */
type Activate = (use: ResumeUse) => Promise<string | undefined>

const chooseForApplications: Activate = async ({ profileId, profileName, resume, current }) => {
  const isConfirmed = await openConfirmDialog(
    `将「${resume.name}」设为「${profileName}」的默认投递附件？`,
    {
      title: '选择投递附件',
      description: '手动指定后，新上传的文件不再自动替换；可改回跟随最新上传。档案内容保持不变。',
      confirmText: '设为投递附件',
      cancelText: '取消',
    },
  )
  if (!isConfirmed || !current()) return undefined
  await profileApi.chooseResume({ id: profileId, body: { materialId: resume.id } })
  return '已设置默认投递附件，档案内容已保留'
}

/** What it needs to know of profiles is much, and the pages that offer it seldom come to it. */
const takeOver: Activate = async (use) => (await import('./take-over-resume')).takeOverResume(use)

/**
 * What a résumé can do for the current profile: be attached to its applications, or give it content.
 * One at a time; a switched profile or a left page silently ends it.
 */
export function useResumeActivation({ onActivated, beforeImport }: ActivationOptions) {
  const store = useProfileStore()
  const importingResume = ref(false)
  const runs = createFence()
  // Whoever switches away and back has left, too.
  watch(
    () => store.currentProfileId,
    () => void runs.enter(),
    { flush: 'sync' },
  )
  let isGone = false
  onScopeDispose(() => {
    isGone = true
    runs.enter()
  })

  async function findResume(profileId: number, materialId: number, isAutomatic: boolean) {
    const resumes = await materialApi.list({ query: { profileId, type: 'resume' } })
    const resume = resumes.find(({ id }) => id === materialId)
    // A file parsed once more is nothing new to offer.
    if (isAutomatic && !(resume && isLatestResume(resumes, materialId))) return undefined
    if (!resume) throw new Error('此简历未关联当前档案，请先管理关联')
    return { ...resume, id: materialId }
  }

  async function run(
    mode: ActivationMode,
    materialId: number,
    activate: Activate,
    isAutomatic = false,
  ): Promise<void> {
    const profileId = store.currentProfileId
    if (!profileId || importingResume.value || isGone) return
    const current = runs.join()
    importingResume.value = true
    try {
      const resume = await findResume(profileId, materialId, isAutomatic)
      if (!resume || !current()) return
      const profileName = store.currentProfile?.name ?? '当前档案'
      const done = await activate({
        profileId,
        profileName,
        resume,
        isAutomatic,
        beforeImport,
        current,
      })
      if (!done) return
      await store.fetchProfiles()
      if (!current()) return
      toast.success(done)
      await onActivated(mode)
    } catch (error) {
      if (current()) showFailure(error, '操作失败，请重试')
    } finally {
      importingResume.value = false
    }
  }

  async function followLatest(): Promise<void> {
    const profileId = store.currentProfileId
    if (!profileId || importingResume.value) return
    importingResume.value = true
    try {
      await profileApi.chooseResume({ id: profileId, body: { materialId: null } })
      await store.fetchProfiles()
      toast.success('默认投递附件将跟随最新上传')
      await onActivated('select')
    } catch (error) {
      showFailure(error, '操作失败，请重试')
    } finally {
      importingResume.value = false
    }
  }

  return {
    importingResume,
    /** Attaches it to the profile's applications. */
    handleResumeSelect: (id: number) => run('select', id, chooseForApplications),
    /** Offers what it would change in the profile. */
    handleResumeImport: (id: number) => run('import', id, takeOver),
    /** The same for one that was just parsed, if it is the newest. */
    handleResumeParsed: (id: number) => run('import', id, takeOver, true),
    /** Applications attach the newest upload again. */
    handleResumeAuto: followLatest,
  }
}

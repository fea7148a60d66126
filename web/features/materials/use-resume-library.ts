import { onScopeDispose, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { onPush } from '@/web/core/events/on-push'
import { showFailure } from '@/web/core/failure'
import { profileApi, useProfileStore } from '@/web/features/profiles'
import { materialPushes } from '@/web/model/calls/materials'
import type { MaterialType } from '@/web/model/profiles/material'
import type { MaterialDetail } from '@/web/model/profiles/material-detail'
import { toast } from '@/web/ui/toast'
import { resumeFindings } from './resume-findings'
import { safeNextPath } from './resume-rules'
import { useMaterials } from './use-materials'
import { useResumeActivation } from './use-resume-activation'

/** An upload whose reading the page waits for, and the profile that it was made for. */
interface PendingParse {
  materialId: number
  name: string
  profileId: number | null
  scoreBefore: number
}

/** All résumés of the account, and what follows when one of them was read. */
export function useResumeLibrary() {
  const store = useProfileStore()
  const route = useRoute()
  const router = useRouter()
  const list = useMaterials(() => ({ type: 'resume' }))
  const pendingParse = shallowRef<PendingParse | null>(null)

  const reload = () => list.load().catch((error: unknown) => showFailure(error, '加载简历列表失败'))
  /** Asked for every few seconds: one failure is no news. */
  const refresh = () => list.load({ silent: true }).catch(() => {})

  async function openProfile(): Promise<void> {
    const next = safeNextPath(route.query['next']) ?? '/dashboard/jobs'
    await router.push({ path: '/dashboard/profile', query: { next } })
  }

  const activation = useResumeActivation({
    async onActivated(mode) {
      await reload()
      if (mode === 'import') await openProfile()
    },
  })

  /** The server files under an account's first profile what was uploaded before. */
  async function createFirstProfile(): Promise<void> {
    try {
      await profileApi.create({ body: { name: '我的档案' } })
      await store.fetchProfiles()
    } catch (error) {
      showFailure(error, '创建档案失败，请到档案中心新建')
    }
  }

  async function noteUpload(_kind: MaterialType, { id, name }: MaterialDetail): Promise<void> {
    if (store.loaded && store.profiles.length === 0) await createFirstProfile()
    const { currentProfileId: profileId, currentProfile } = store
    const scoreBefore = currentProfile?.completenessScore ?? 0
    pendingParse.value = { materialId: id, name: name || '简历', profileId, scoreBefore }
    void store.fetchProfiles()
    void reload()
  }

  /** Answers whether the result was the one waited for. */
  async function finishPendingParse(
    materialId: number,
    status: 'PARSED' | 'FAILED',
    filledProfileIds: number[] = [],
  ): Promise<boolean> {
    const pending = pendingParse.value
    if (pending?.materialId !== materialId) return false
    pendingParse.value = null
    if (status === 'FAILED') return true
    await Promise.all([store.fetchProfiles(), refresh()])
    const { currentProfileId, currentProfile } = store
    // The score from before the upload says nothing about another profile.
    const wasEmpty = pending.scoreBefore === 0 && pending.profileId === currentProfileId
    const isFilled =
      currentProfileId !== null &&
      (filledProfileIds.includes(currentProfileId) ||
        (wasEmpty && (currentProfile?.completenessScore ?? 0) > 0))
    if (isFilled) {
      const resume = list.materials.value.find(({ id }) => id === materialId)
      const description = resume && resumeFindings(resume)
      toast.success(`已用「${pending.name}」填好档案，检查一下有没有要改的`, { description })
      await openProfile()
    } else await activation.handleResumeParsed(materialId)
    return true
  }

  watch(list.materials, (materials) => {
    const found = materials.find(({ id }) => id === pendingParse.value?.materialId)
    if (!found?.id || !found.parseStatus || found.parseStatus === 'PARSING') return
    void finishPendingParse(found.id, found.parseStatus)
  })

  const stopListening = onPush(
    materialPushes.update,
    async ({ materialId, status, error, filledProfileIds }) => {
      if (status !== 'PARSED' && status !== 'FAILED') return
      if (status === 'FAILED') toast.error(`简历解析失败：${error || '未知错误'}`)
      const settled = finishPendingParse(materialId, status, filledProfileIds)
      void refresh()
      if ((await settled) || status === 'FAILED') return
      await store.fetchProfiles()
      if (store.currentProfileId && filledProfileIds.includes(store.currentProfileId)) {
        toast.success('已用这份简历填好档案，可到档案中心检查')
      } else await activation.handleResumeParsed(materialId)
    },
  )
  onScopeDispose(stopListening)

  return { ...list, ...activation, pendingParse, reload, refresh, noteUpload, openProfile }
}

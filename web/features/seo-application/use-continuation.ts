import { ref } from 'vue'
import { bindHallLoginActionOwner } from '@/web/core/entry/hall-login-action'
import { keepChosenResume } from '@/web/core/entry/kept-resume'
import {
  SeoProductContinuation,
  saveSeoProductContinuation,
} from '@/web/core/entry/seo-product-continuation'
import { failureText } from '@/web/core/failure'
import { createFence, type StillCurrent } from '@/web/core/fence'
import { useOnboardingStore } from '@/web/core/session/onboarding-store'
import { saveOnboardingTarget } from '@/web/core/session/onboarding-target'
import { useUserStore } from '@/web/core/session/user-store'
import { type SeoEmbedFlow, seoJobSelection } from '@/web/core/tracking/seo-embed'
import { uploadMaterial } from '@/web/core/upload-material'
import { profileApi, useProfileStore } from '@/web/features/profiles'
import type { OnboardingAction } from '@/web/model/profiles/onboarding'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { tellPage, type useStepReports } from './use-step-reports'

interface PreparedUpload {
  ownerUid: number
  profileId: number
  materialId: number
}

/** A failure with words of its own: what the server or the browser says is no use here. */
async function orFail<Result>(work: Promise<Result>, text: string): Promise<Result> {
  try {
    return await work
  } catch (cause) {
    throw new Error(text, { cause })
  }
}

/** Takes a signed-in visitor, with the résumé chosen before, to the application for the job. */
export function useContinuation(
  { jobId, redirect }: SeoEmbedFlow,
  { note, report }: ReturnType<typeof useStepReports>,
) {
  const user = useUserStore()
  const onboarding = useOnboardingStore()
  const profiles = useProfileStore()
  const login = createFence(() => user.account)

  const continuing = ref(false)
  const error = ref('')
  const needsSetup = ref(false)
  let prepared: PreparedUpload | null = null

  const held = () => {
    const { value } = seoJobSelection.value
    return value?.jobId === jobId ? value : null
  }

  async function findProfile(): Promise<number> {
    const list = await orFail(profileApi.list(), '档案暂时无法读取，请重试')
    const current = list.find(({ id }) => id === profiles.currentProfileId)
    const chosen = current ?? list.find(({ isDefault }) => isDefault) ?? list[0]
    if (chosen) return chosen.id
    const { id } = await profileApi.create({ body: { name: '我的档案' } })
    if (!id) throw new Error('暂时无法准备投递档案，请重试')
    return id
  }

  async function upload(ownerUid: number, check: () => void): Promise<PreparedUpload> {
    const profileId = await findProfile()
    check()
    const file = held()?.file
    if (!file) throw new Error('暂时无法准备投递档案，请重试')
    const { id } = await uploadMaterial({ file, type: 'resume', profileId }).catch((failure) => {
      throw new Error(failureText(failure, '简历保存失败，请重试'), { cause: failure })
    })
    check()
    prepared = { ownerUid, profileId, materialId: id }
    note(TrackingEventType.JOB_ENTRY_RESUME_UPLOADED, { profileId, materialId: id })
    return prepared
  }

  async function saveResume(ownerUid: number, check: () => void): Promise<void> {
    const { profileId, materialId, ...known } = prepared ?? (await upload(ownerUid, check))
    if (known.ownerUid !== ownerUid) throw new Error('登录账号已变化，请重新选择简历')
    const chosen = profileApi.chooseResume({ id: profileId, body: { materialId } })
    await orFail(chosen, '简历已保存，投递附件暂时未能确认，请重试')
    check()
    const { progress } = onboarding
    if (progress && !progress.profileCreatedAt) {
      await advance({ action: 'resume_uploaded', materialId }, check)
    }
    seoJobSelection.consumed(jobId, ownerUid)
    void keepChosenResume(jobId, null)
  }

  async function advance(action: OnboardingAction, check: () => void): Promise<void> {
    await onboarding.update(action)
    check()
  }

  /** The account that goes on; an older one has to be tidied up first. */
  async function identify(): Promise<number> {
    await user.fetchUserInfo()
    const account = user.userInfo
    if (!account) throw new Error('暂时无法确认登录状态，请重试')
    needsSetup.value = Boolean(account.legacyAccountOwnerUid)
    if (needsSetup.value) throw new Error('请先完成账号设置，再继续投递。')
    return account.uid
  }

  async function handOver(uid: number, check: () => void): Promise<void> {
    seoJobSelection.bind(uid)
    bindHallLoginActionOwner(uid)
    saveOnboardingTarget(redirect, uid)
    await onboarding.refresh(true)
    check()
    report('authenticated')
    const { progress } = onboarding
    if (progress && !progress.applicationFocusedAt) {
      await advance({ action: 'continue_application', jobId }, check)
    }
    if (held()?.file || prepared) await saveResume(uid, check)

    const { quick = false, experiment = null } = held() ?? {}
    saveSeoProductContinuation({
      ownerUid: uid,
      jobId,
      redirect,
      profileId: prepared?.profileId ?? null,
      materialId: prepared?.materialId ?? null,
      quick,
      experiment: SeoProductContinuation.shape.experiment.parse(experiment),
    })
    report('application_handoff')
    tellPage({ type: 'vandu-seo-authenticated' })
    tellPage({ type: 'vandu-seo-continue', path: redirect })
  }

  async function proceed(): Promise<void> {
    if (continuing.value) return
    continuing.value = true
    error.value = ''
    let isSameLogin: StillCurrent = () => true
    try {
      const uid = await identify()
      isSameLogin = login.join()
      await handOver(uid, () => {
        if (!isSameLogin()) throw new Error('Overtaken')
      })
    } catch (failure) {
      // Another account has signed in, or none is: what was begun ends without a word.
      if (!isSameLogin()) return
      error.value = failureText(failure, '读取失败，请重试')
      report('continuation_failed', 'product_handoff')
    } finally {
      continuing.value = false
    }
  }

  return {
    continuing,
    error,
    needsSetup,
    held,
    proceed,
    /** What was uploaded belongs to a choice that is gone. */
    forgetUpload: () => void (prepared = null),
  }
}

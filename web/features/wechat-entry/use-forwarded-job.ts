import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { isCancelled } from '@/web/core/api/api-error'
import { failureText, showFailure } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { profileApi, redirectToResumeUpload } from '@/web/features/profiles'
import { createCloudApplicationTask, mayHaveStarted } from '@/web/features/tasks'
import { resolveWechatLink } from '@/web/features/wechat-login'
import type { ProfileWithData } from '@/web/model/profiles/application-profile'
import { usableJobLink } from './job-link'

/** A job that the user forwarded to the official account: checked, then applied for in the cloud. */
export function useForwardedJob() {
  const route = useRoute()
  const router = useRouter()

  const link = ref<string | null>(null)
  const profiles = shallowRef<ProfileWithData[]>([])
  const profileId = ref<number | null>(null)
  const loading = ref(true)
  const starting = ref(false)
  /** There may be a task: another try could apply twice. */
  const attempted = ref(false)
  const error = ref('')

  const loads = createFence()
  onScopeDispose(() => void loads.enter())

  const findLink = async (message: unknown, url: unknown): Promise<unknown> =>
    message && typeof message === 'string' ? (await resolveWechatLink(message)).url : url

  async function load(): Promise<void> {
    const current = loads.enter()
    const { message, url } = route.query
    loading.value = true
    error.value = ''
    link.value = null
    profiles.value = []
    profileId.value = null
    attempted.value = false
    try {
      const [found, list] = await Promise.all([findLink(message, url), profileApi.list()])
      if (!current()) return
      link.value = usableJobLink(found)
      profiles.value = list
    } catch (failure) {
      if (current()) error.value = failureText(failure, '无法读取岗位或简历档案，请稍后再试')
    } finally {
      if (current()) loading.value = false
    }
  }

  const canStart = computed(
    () =>
      !loading.value &&
      !starting.value &&
      !attempted.value &&
      link.value !== null &&
      profileId.value !== null,
  )

  function noteFailure(failure: unknown): void {
    attempted.value = mayHaveStarted(failure)
    if (attempted.value) {
      showFailure(failure, '投递任务没有创建成功')
      error.value = '未能确认创建结果，请先检查我的投递，避免重复发起。'
    } else if (!isCancelled(failure)) {
      error.value = failureText(failure, '投递任务没有创建成功，请稍后重试')
    }
  }

  async function start(): Promise<void> {
    if (!canStart.value || !link.value) return
    const current = loads.join()
    starting.value = true
    attempted.value = true
    error.value = ''
    const request = { url: link.value, profileId: profileId.value }
    const id = await createCloudApplicationTask(request).catch((failure: unknown) => {
      if (current()) noteFailure(failure)
    })
    try {
      if (id && current()) await router.replace({ name: 'apply-detail', params: { id } })
    } finally {
      starting.value = false
    }
  }

  watch(() => [route.query['message'], route.query['url']], load, { immediate: true })

  return {
    link,
    profiles,
    profileId,
    loading,
    starting,
    attempted,
    error,
    canStart,
    load,
    start,
    upload: () => redirectToResumeUpload(router, route.fullPath),
  }
}

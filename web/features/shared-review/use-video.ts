import { computed, ref, shallowRef } from 'vue'
import { downloadFile } from '@/web/core/download-file'
import type { ReplayVideoExport } from '@/web/model/browsers/replay'
import { shown, taskShareApi } from './share-api'
import type { SharedReview } from './use-shared-review'

function textOf({ status, error, chunks, progress }: ReplayVideoExport): string {
  if (status === 'failed') return error ?? ''
  if (status === 'completed') return `视频已生成，含申请时保存的 ${chunks} 个片段`
  return `视频生成中 ${progress}%`
}

/** A video of the recording, made on the server. */
export function useVideo({ token, access, failures, follow }: SharedReview) {
  const video = shallowRef<ReplayVideoExport | null>(null)
  const isLoading = ref(false)
  const isUnderWay = computed(() => ['queued', 'running'].includes(video.value?.status ?? ''))

  follow(async () => {
    const { id: exportId } = video.value ?? {}
    if (!exportId || !isUnderWay.value) return
    video.value = await taskShareApi.videoState({ token, exportId }, shown(access.value))
  })

  async function act(work: () => Promise<void>): Promise<void> {
    if (isLoading.value) return
    isLoading.value = true
    try {
      await work()
      failures.clear('video')
    } catch (error) {
      failures.note('video', error)
    }
    isLoading.value = false
  }

  return {
    text: computed(() => video.value && textOf(video.value)),
    isReady: computed(() => video.value?.status === 'completed'),
    isUnderWay,
    isLoading,
    order: () =>
      act(async () => {
        video.value = await taskShareApi.orderVideo({ token, body: {} }, shown(access.value))
      }),
    download: () =>
      act(async () => {
        const exportId = video.value?.id ?? ''
        const file = await taskShareApi.video({ token, exportId }, shown(access.value))
        downloadFile(file, '网申过程.webm')
      }),
  }
}

import { computed, onMounted, ref, watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { isUnanswered } from '@/web/core/api/api-error'
import { openConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { failureText, showFailure } from '@/web/core/failure'
import { formatMoment } from '@/web/core/format-time'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { usePoller } from '@/web/core/use-poller'
import {
  confirmReportRemoval,
  refreshReport,
  useReportStore,
} from '@/web/features/interview-reports'
import { useProfileStore } from '@/web/features/profiles'
import type { InterviewReportDetail } from '@/web/model/interviews/report-requests'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { toast } from '@/web/ui/toast'
import {
  describeShared,
  howLinkEnds,
  isLinkLive,
  isReadable,
  isWaitingForProfile,
  shareLabel,
  sharesLess,
} from './report-state'

export type ReportAction = 'share' | 'endSharing' | 'stop' | 'resume' | 'regenerate' | 'delete'

/** One report: its owner's page, and the one that the holders of its link see. */
export function useReportPage() {
  const route = useRoute()
  const router = useRouter()
  const store = useReportStore()
  const profiles = useProfileStore()
  const { track } = useTracking()

  const reportId = computed(() => {
    const { reportId: id } = route.params
    return typeof id === 'string' ? id : ''
  })
  /** Visitors only read. */
  const isPublicView = route.name === 'mianjing-report-public-detail'
  const loadError = ref<string | null>(null)

  const report = computed(() => store.currentReport)
  const status = computed(() => report.value?.processingStatus)
  const isWaiting = computed(() => !!report.value && isWaitingForProfile(report.value))
  const isReady = computed(() => !!report.value && isReadable(report.value))
  const canResume = computed(() =>
    ['INTERRUPTED', 'CANCELED', 'FAILED'].includes(status.value ?? ''),
  )
  const title = computed(() => {
    const { companies = [], positions = [] } = report.value ?? {}
    const isNamed = companies.length + positions.length > 0
    return isNamed ? `${companies.join(', ')} · ${positions.join(', ')}` : ''
  })

  async function load(): Promise<void> {
    if (!reportId.value) return
    loadError.value = null
    const loadDetail = isPublicView ? store.loadPublicReportDetail : store.loadReportDetail
    try {
      await loadDetail(reportId.value)
    } catch (error) {
      loadError.value = failureText(error, '暂时无法加载报告，请稍后重试。')
    }
  }
  watch(reportId, load, { immediate: true })

  /** What is shown of the progress may be old. */
  const isCutOff = ref(false)
  const poller = usePoller(
    async () => {
      if (!report.value) return
      const asked = store.loadReportProgress(report.value.reportId, { silent: true })
      isCutOff.value = await asked.then(
        () => false,
        () => true,
      )
    },
    { every: 4000 },
  )
  watch(
    () => status.value === 'PROCESSING',
    (isRunning) => (isRunning ? poller.start() : poller.stop()),
    { immediate: true },
  )

  /** The action under way: the others wait. */
  const busy = ref<ReportAction | null>(null)

  async function run(
    action: ReportAction,
    failed: string,
    act: (report: InterviewReportDetail) => unknown,
  ) {
    if (isPublicView || busy.value || !report.value) return
    busy.value = action
    try {
      await act(report.value)
    } catch (error) {
      showFailure(error, failed)
    } finally {
      busy.value = null
    }
  }

  const shareText = computed(
    () => report.value && shareLabel(report.value, busy.value === 'share', Date.now()),
  )

  const isShared = computed(() => !!report.value && isLinkLive(report.value, Date.now()))

  const askToShare = (shown: InterviewReportDetail) =>
    openConfirmDialog('拿到链接的人不用登录就能看到：', {
      title: '生成分享链接？',
      description: describeShared(shown),
      confirmText: '生成分享链接',
    })

  async function share(): Promise<void> {
    const wasLive = isShared.value
    if (!report.value || !isReady.value) return
    if (!wasLive && !(await askToShare(report.value))) return
    await run('share', '分享失败，请稍后重试', async (shown) => {
      const { publicUrl, shareExpiresAt, shareTier } = await store.share(shown.reportId)
      try {
        await navigator.clipboard.writeText(publicUrl)
      } catch {
        toast.error('分享链接已生成，复制失败', { description: '请检查浏览器剪贴板权限后重试' })
        return
      }
      const until = shareExpiresAt ? `有效期至 ${formatMoment(shareExpiresAt)}` : ''
      toast.success(wasLive ? '分享链接已复制' : '分享链接已生成并复制', {
        description: sharesLess({ ...shown, shareTier })
          ? `${until}。它只含题库和来源面经；要分享整份报告，请先停止分享，再生成新链接。`
          : until,
      })
    })
  }

  async function endSharing(): Promise<void> {
    const isSure = await openConfirmDialog('停止后，拿到链接的人将看不到这份报告。', {
      title: '停止分享？',
      confirmText: '停止分享',
    })
    if (!isSure) return
    await run('endSharing', '停止分享失败，请稍后重试', async (shown) => {
      try {
        await store.endSharing(shown.reportId)
        toast.success('已停止分享')
      } catch (error) {
        if (isUnanswered(error)) throw error
        toast.error('没能停止分享', { description: howLinkEnds(shown) })
      }
    })
  }

  async function stop(): Promise<void> {
    const isSure = await openConfirmDialog(
      '停止后会结束当前生成任务，但会保留已生成内容与进度记录。你之后仍可继续处理这份报告。',
      { title: '确认停止当前生成？', confirmText: '停止生成', cancelText: '取消' },
    )
    if (!isSure || status.value !== 'PROCESSING') return
    await run('stop', '停止失败，请稍后重试', async (shown) => {
      await store.cancel(shown.reportId)
      await load()
    })
  }

  const resume = () =>
    run('resume', '继续处理失败，请稍后重试', async (shown) => {
      await store.resume(shown.reportId)
      await load()
    })

  /** A finished report is made anew in its place; any other gives way to a new one. */
  async function regenerate(): Promise<void> {
    const replaces = isReady.value
    if (replaces) {
      const isSure = await openConfirmDialog(
        '确定要重新生成这份面试报告吗？完成后会换成新的内容。',
        { title: '重新生成报告', confirmText: '确定生成' },
      )
      if (!isSure) return
    }
    await run('regenerate', '重新生成失败，请稍后重试', async (shown) => {
      const { reportId: id, companies, positions, jd } = shown
      const profileId = shown.profileId ?? profiles.currentProfileId
      const order = { companies, positions, ...(jd && { jd }), ...(profileId && { profileId }) }
      const { reportId: next = id } = replaces ? await refreshReport(id) : await store.create(order)
      // The address of a report that keeps its id does not change: nothing else would load it.
      if (next === reportId.value) await load()
      else await router.push({ name: 'mianjing-report-detail', params: { reportId: next } })
    })
  }

  async function remove(): Promise<void> {
    if (!(await confirmReportRemoval())) return
    await run('delete', '删除失败，请稍后重试', async (shown) => {
      await store.remove(shown.reportId)
      toast.success('报告已删除')
      await router.push({ name: 'mianjing-reports' })
    })
  }

  const note = (eventType: (typeof TrackingEventType)[keyof typeof TrackingEventType], more = {}) =>
    void track({
      eventType,
      metadata: { reportId: reportId.value, isPublic: isPublicView, ...more },
    })
  onMounted(() =>
    note(isPublicView ? TrackingEventType.VIEW_PUBLIC_REPORT : TrackingEventType.VIEW_REPORT),
  )

  return {
    reportId,
    isPublicView,
    loadError,
    report,
    title,
    status,
    isWaiting,
    isReady,
    isCutOff,
    canResume,
    busy,
    shareText,
    isShared,
    load,
    share,
    endSharing,
    stop,
    resume,
    regenerate,
    remove,
    note,
  }
}

export type ReportPage = ReturnType<typeof useReportPage>

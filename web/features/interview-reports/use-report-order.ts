import { reactive, ref, shallowRef, watch } from 'vue'
import { useRouter } from 'vue-router'
import { useDrafts } from '@/web/core/drafts'
import { showFailure } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useUserStore } from '@/web/core/session/user-store'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { toast } from '@/web/ui/toast'
import { pendingOrder, type ReportOrder } from './pending-order'
import { useReportStore } from './report-store'

const DRAFT = 'report-order'
const emptyOrder: ReportOrder = { company: '', position: '', jd: '' }

/** The form in which a report is ordered, with what becomes of the order. */
export function useReportOrder() {
  const router = useRouter()
  const user = useUserStore()
  const reports = useReportStore()
  const { track, trackLandingFormSubmit } = useTracking()

  const drafts = useDrafts()
  const form = reactive(drafts.find(DRAFT, emptyOrder) ?? { ...emptyOrder })
  watch(form, () => drafts.keep(DRAFT, emptyOrder, { ...form }))
  const creating = ref(false)
  /** The report that was ordered before it was known who orders: a dialog shows how it begins. */
  const gathering = shallowRef<{ company: string; position: string; reportId?: string }>()

  const open = (reportId: string) =>
    router.push({ name: 'mianjing-report-detail', params: { reportId } })

  /** Answers the new report's id; the form keeps its values when that fails. */
  async function create(): Promise<string | null> {
    if (creating.value) return null
    const { company, position, jd } = form
    const isSameLogin = createFence(() => user.account).join()
    const uid = user.userInfo?.uid ?? null
    creating.value = true
    try {
      const order = { companies: [company], positions: [position], ...(jd && { jd }) }
      const { reportId } = await reports.create(order)
      drafts.drop(DRAFT)
      const eventType = TrackingEventType.CREATE_REPORT
      void track({ eventType, eventName: 'report_created', metadata: { reportId } })
      return reportId
    } catch (error) {
      // Whoever signs in again finds the order where it was left.
      if (!isSameLogin()) pendingOrder.write({ ...form }, uid)
      showFailure(error, '创建报告失败，请稍后重试')
      return null
    } finally {
      creating.value = false
    }
  }

  async function submit(): Promise<void> {
    const { company, position, jd } = form
    if (!company || !position) {
      toast.error('请完善您的求职意向', { description: '前两项（目标公司、岗位）为必填项' })
      return
    }
    void trackLandingFormSubmit({ company, position })
    void track({
      eventType: TrackingEventType.LANDING_FORM_SUBMIT,
      label: 'report',
      metadata: { company, position, hasJd: Boolean(jd) },
    })
    const showsBeginning = !user.userInfo
    if (showsBeginning) gathering.value = { company, position }
    const reportId = await create()
    if (!showsBeginning && reportId) await open(reportId)
    else gathering.value = reportId ? { company, position, reportId } : undefined
  }

  async function proceed(): Promise<void> {
    const { reportId } = gathering.value ?? {}
    gathering.value = undefined
    if (reportId) await open(reportId)
  }

  async function takePending(uid: number): Promise<void> {
    pendingOrder.claim(uid)
    const order = pendingOrder.read(uid)
    if (!order) return
    // Once only, whatever becomes of it: the form keeps it for another try.
    pendingOrder.clear()
    Object.assign(form, order)
    const reportId = await create()
    if (!reportId) return
    toast.success('您的专属面试报告正在生成中')
    await open(reportId)
  }
  watch(
    () => user.userInfo?.uid,
    (uid) => {
      if (uid !== undefined) void takePending(uid)
    },
    { immediate: true },
  )

  return { form, creating, gathering, submit, proceed }
}

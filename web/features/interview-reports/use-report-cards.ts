import { computed, ref } from 'vue'
import { useRouter } from 'vue-router'
import { openConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { showFailure } from '@/web/core/failure'
import { useProfileStore } from '@/web/features/profiles'
import type { InterviewReport } from '@/web/model/interviews/interview-report'
import { toast } from '@/web/ui/toast'
import { confirmReportRemoval } from './confirm-removal'
import { cardStateOf } from './report-cards'
import { useReportStore } from './report-store'

/** What the cards of the list do. */
export function useReportCards() {
  const router = useRouter()
  const store = useReportStore()
  const profiles = useProfileStore()
  // While the profiles are unknown nobody is sent to upload what may be there.
  const hasResume = computed(() => !profiles.loaded || profiles.defaultProfile?.hasData === true)
  const busyId = ref<string>()

  async function during(reportId: string, fallback: string, act: () => Promise<unknown>) {
    if (busyId.value !== undefined) return
    busyId.value = reportId
    try {
      await act()
    } catch (error) {
      showFailure(error, fallback)
    } finally {
      busyId.value = undefined
    }
  }

  const upload = () => router.push({ name: 'profile' })

  async function view(report: InterviewReport): Promise<void> {
    if (cardStateOf(report) === 'waiting_personalization' && !hasResume.value) {
      const wantsUpload = await openConfirmDialog(
        '上传简历可以生成包含简历解析、竞争力分析、个性化回答建议、个人经历提问预测等专属个性化内容。您现在想去上传简历吗？',
        { title: '专属解析待生成', confirmText: '去上传简历', cancelText: '跳过并查看题库' },
      )
      if (wantsUpload === null) return
      if (wantsUpload) {
        await upload()
        return
      }
    }
    await router.push({
      name: 'mianjing-report-detail',
      params: { reportId: report.reportId },
    })
  }

  const personalize = ({ reportId }: InterviewReport) =>
    during(reportId, '启动失败，请稍后重试', () => store.personalize(reportId))

  async function retry({ reportId, processingStatus }: InterviewReport): Promise<void> {
    const [title, message] =
      processingStatus === 'FAILED'
        ? ['重新生成报告', '确定要重新生成这份面试报告吗？将重新执行完整的生成流程。']
        : ['立即生成报告', '确定要立即生成这份面试报告吗？AI 将为您准备专属面试攻略。']
    if (!(await openConfirmDialog(message, { title, confirmText: '确定生成' }))) return
    await during(reportId, '生成失败，请稍后再试', async () => {
      await store.resume(reportId)
      toast.success('已开始生成报告')
    })
  }

  async function remove({ reportId }: InterviewReport): Promise<void> {
    if (!(await confirmReportRemoval())) return
    await during(reportId, '删除失败，请稍后重试', async () => {
      await store.remove(reportId)
      toast.success('报告已删除')
    })
  }

  return { hasResume, busyId, view, upload, personalize, retry, remove }
}

import type { ReportProgressUpdate } from '@/web/model/interviews/report-requests'
import { toast } from '@/web/ui/toast'

/** Tells the user what a report has come to, and leads there. */
export function announceReport(
  { status, stage, progress }: ReportProgressUpdate,
  run?: () => void,
): void {
  const leading = (label: string) => run && { action: { label, run } }
  if (status === 'COMPLETED' && stage !== 'waiting_personalization') {
    const description = '现在可以查看完整报告与来源面经。'
    toast.success('面经报告已生成完成', { description, ...leading('查看报告') })
  } else if (status === 'FAILED') {
    const description = progress || '请重新生成或稍后再试。'
    toast.error('面经报告生成失败', { description, ...leading('查看详情') })
  } else if (status === 'CANCELED') {
    toast.info('已停止面经报告生成', { description: progress || '你可以稍后继续处理。' })
  } else if (status === 'INTERRUPTED') {
    toast.info('面经报告生成已中断', { description: progress || '可继续处理或重新生成。' })
  }
}

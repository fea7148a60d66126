import type { ReportProgressUpdate } from '@/web/model/report-requests'
import { toast } from '@/web/ui/toast'

/** Tells the user what a report has come to, if that is news. */
export function announceReport({ status, stage, progress }: ReportProgressUpdate): void {
  if (status === 'COMPLETED' && stage !== 'waiting_personalization') {
    toast.success('面经报告已生成完成', { description: '现在可以查看完整报告与来源面经。' })
  } else if (status === 'FAILED') {
    toast.error('面经报告生成失败', { description: progress || '请重新生成或稍后再试。' })
  } else if (status === 'CANCELED') {
    toast.info('已停止面经报告生成', { description: progress || '你可以稍后继续处理。' })
  } else if (status === 'INTERRUPTED') {
    toast.info('面经报告生成已中断', { description: progress || '可继续处理或重新生成。' })
  }
}

import { openDestructiveConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'

/** Asks before a report goes for good. */
export const confirmReportRemoval = async (): Promise<boolean> =>
  (await openDestructiveConfirmDialog('删除后将移除当前报告内容与进度记录，此操作不可撤销。', {
    title: '确认删除这份报告？',
    confirmText: '确认删除',
    cancelText: '取消',
  })) === true

import { formatMoment } from '@/web/core/format-time'
import type { ReviewMaterial, ReviewMaterialAsset, ReviewState } from '@/web/model/reviews/review'

export const assetStates: Record<ReviewMaterialAsset['status'], string> = {
  captured: '已保存原文件',
  attempted: '已交给浏览器，待核实网站结果',
  confirmed: '已在网站确认成功',
  failed: '上传失败',
}

/** For those who help: what waits is the owner's business. */
export const taskStates: Record<string, string> = {
  QUEUED: '排队中',
  RUNNING: '执行中',
  IDLE: '等待中',
  SUCCEEDED: '投递成功',
  CLOSED: '已关闭',
}

export function materialState(
  { confirmation, reason, complete }: ReviewMaterial,
  isLatest: boolean,
): string {
  if (confirmation) {
    const rest = isLatest ? '，等待求职者本人确认投递' : '；材料已有更新，此次确认已失效'
    return `持链接者于 ${formatMoment(confirmation.at)} 核对本版无误${rest}。`
  }
  if (!complete) return '采集完整后才能核对。'
  return reason === 'final'
    ? '填写已完成，请核对截图和附件。材料变动后需重新确认。'
    : '当前仍在填写中，最终材料就绪后可确认核对。'
}

/** For the task's owner; null when nothing was ever asked or captured. */
export function reviewStatus({ rounds, materials }: ReviewState): string | null {
  const latest = materials.at(-1)
  if (rounds.some(({ state }) => state === 'open')) return '分享页等待补充资料'
  if (rounds.some(({ delivery }) => delivery === 'pending')) {
    return '分享资料已冻结，等待 AI 接收'
  }
  if (latest?.confirmation) return `第 ${latest.version} 版材料已核对，可以由你确认投递`
  return rounds.length + materials.length > 0 ? '分享核对进行中' : null
}

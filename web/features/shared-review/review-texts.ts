import type { ReviewMaterial, ReviewMaterialAsset } from '@/web/model/review'

export const localTime = (time: string): string => new Date(time).toLocaleString('zh-CN')

export const assetStates: Record<ReviewMaterialAsset['status'], string> = {
  captured: '已保存原文件',
  attempted: '已交给浏览器，待核实网站结果',
  confirmed: '已在网站确认成功',
  failed: '上传失败',
}

export function materialState({ confirmation, reason }: ReviewMaterial, isLatest: boolean): string {
  if (confirmation) {
    const rest = isLatest ? '，等待老师最终投递' : '；材料已有更新，此次确认已失效'
    return `持链接者于 ${localTime(confirmation.at)} 核对本版无误${rest}。`
  }
  return reason === 'final'
    ? '填写已完成，请核对截图和附件。材料变动后需重新确认。'
    : '当前仍在填写中，最终材料就绪后可确认核对。'
}

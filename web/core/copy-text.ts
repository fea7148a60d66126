import { toast } from '@/web/ui/toast'

/** Copies and says so. False when the browser refused. */
export async function copyText(
  text: string,
  { done = '已复制', refused = '复制失败，请手动复制' } = {},
): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
  } catch {
    toast.error(refused)
    return false
  }
  toast.success(done)
  return true
}

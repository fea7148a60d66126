import { safeNextPath } from '@/web/features/materials'

/** The first that the path begins with counts. */
const labels = [
  ['/dashboard/apply-job/', '回到岗位，继续投递'],
  ['/dashboard/jobs', '去岗位大厅挑选岗位投递'],
  ['/dashboard/status', '回到求职进度继续投递'],
  ['/dashboard/apply', '回到AI自动网申继续'],
] as const

/** What leads back to the application that the user has interrupted, if the address tells. */
export function findWayBack(next: unknown) {
  const path = safeNextPath(next)
  if (!path) return null
  const label = labels.find(([start]) => path.startsWith(start))?.[1] ?? '继续投递'
  return { path, label, offersLink: !path.startsWith('/dashboard/apply') }
}

import { findBrowserUrl } from '@/platform/agent-pages'
import type { Shell } from '@/platform/shell'
import type { LaunchSettings } from '@/src/main/preferences'
import { sameWorkbench } from '@/src/main/workbench'

/** Opens an address in the user's own browser, or tells why it can't. */
export async function openInSystem(
  { openExternal, dialogs }: Pick<Shell, 'openExternal' | 'dialogs'>,
  url: string,
): Promise<void> {
  await openExternal(url).catch((error: Error) =>
    dialogs.errorBox('无法打开链接', `${error.message}：${url}`),
  )
}

/** Where a link of the client's own pages leads; null for one that is not followed. */
export function linkTarget(
  link: string,
  { workbenchUrl, workbenchOrigin }: Pick<LaunchSettings, 'workbenchUrl' | 'workbenchOrigin'>,
): { in: 'workbench' | 'system'; url: string } | null {
  if (!URL.canParse(link, workbenchOrigin)) return null
  const { href, pathname } = new URL(link, workbenchOrigin)
  if (sameWorkbench(href, workbenchUrl) && pathname.startsWith('/dashboard/')) {
    return { in: 'workbench', url: href }
  }
  const url = findBrowserUrl(href, workbenchOrigin)
  return url ? { in: 'system', url } : null
}

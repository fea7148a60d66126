import type { Page, Shell } from '@/platform/shell'

const SOON_MS = 30_000

export interface BringBackParts {
  shell: { dialogs: Pick<Shell['dialogs'], 'errorBox'> }
  isClosing: () => boolean
  now: () => number
}

/** Loads the client's own pages anew when their process has ended, and says so once for all of them. */
export function createBringBack({ shell, isClosing, now }: BringBackParts): (page: Page) => void {
  let telling: Promise<void> | null = null
  const tell = () => {
    telling ??= shell.dialogs
      .errorBox(
        '页面意外退出，正在重新打开',
        '任务不受影响，会继续进行。刚才还没有发送或保存的内容，请重新填写。',
      )
      // The whole browser may end meanwhile, which is told at the next start.
      .catch(() => {})
      .finally(() => (telling = null))
    return telling
  }
  return (page) => {
    let endedAt = -Infinity
    page.on('rendererGone', async () => {
      if (isClosing()) return
      const endsAgain = now() - endedAt < SOON_MS
      endedAt = now()
      const told = tell()
      // A page that ends as soon as it is there would otherwise do so for ever.
      if (endsAgain) await told
      if (!page.destroyed) page.reload()
    })
  }
}

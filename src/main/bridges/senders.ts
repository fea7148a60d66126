import { fileURLToPath } from 'node:url'
import type { BridgeCall, Page } from '@/platform/shell'
import { sameWorkbench } from '@/src/main/workbench'

type Sender = Pick<BridgeCall, 'page' | 'mainFrame' | 'frameUrl'>

const isMainFrameOf = ({ page, mainFrame }: Sender, own: Page | undefined) =>
  page === own && mainFrame && !page.destroyed

export function checkShellSender(sender: Sender, own: Page | undefined, file: string): void {
  if (!isMainFrameOf(sender, own) || filePath(sender.frameUrl) !== file) {
    throw new Error('无效的桌面请求')
  }
}

function filePath(address: string): string | null {
  try {
    return fileURLToPath(address)
  } catch {
    return null
  }
}

export function checkChatSender(sender: Sender, own: Page | undefined, chatUrl: string): void {
  const [address] = sender.frameUrl.split(/[?#]/)
  if (!isMainFrameOf(sender, own) || address !== chatUrl) throw new Error('无效对话请求')
}

export function checkWorkbenchSender(
  sender: Sender,
  own: Page | undefined,
  workbenchUrl: string,
): void {
  if (!isMainFrameOf(sender, own) || !sameWorkbench(sender.frameUrl, workbenchUrl)) {
    throw new Error('无效工作台请求')
  }
}

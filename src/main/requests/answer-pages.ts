import type { Page, Shell } from '@/platform/shell'
import {
  answerBridge,
  checkChatSender,
  checkShellSender,
  checkWorkbenchSender,
} from '@/src/main/bridges'
import { chatBridge, shellBridge, workbenchBridge } from '@/web/model/client/desktop-bridges'
import { chatRequests } from './chat-requests'
import type { RequestParts } from './request-parts'
import { shellRequests } from './shell-requests'
import { workbenchRequests } from './workbench-requests'

/** The client's own pages and where each has to be to be answered. */
export interface OwnPages {
  window: () => Page | undefined
  chat: () => Page | undefined
  workbench: () => Page | undefined
  shellFile: string
  chatUrl: string
  workbenchUrl: string
}

export function answerPages(
  shell: Pick<Shell, 'answerCalls'>,
  pages: OwnPages,
  parts: RequestParts,
): void {
  const { state } = parts
  const answerShell = answerBridge(
    shellBridge,
    (call) => checkShellSender(call, pages.window(), pages.shellFile),
    shellRequests(parts),
  )
  // The shell page goes on asking until the window is gone.
  shell.answerCalls(shellBridge.name, (call) => (state.closing ? null : answerShell(call)))
  shell.answerCalls(
    chatBridge.name,
    answerBridge(
      chatBridge,
      (call) => checkChatSender(call, state.closing ? undefined : pages.chat(), pages.chatUrl),
      chatRequests(parts),
    ),
  )
  shell.answerCalls(
    workbenchBridge.name,
    answerBridge(
      workbenchBridge,
      (call) => checkWorkbenchSender(call, pages.workbench(), pages.workbenchUrl),
      workbenchRequests(parts),
    ),
  )
}

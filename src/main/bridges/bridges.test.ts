import { describe, expect, test } from 'vitest'
import { createMemoryShell } from '@/platform/shell/memory'
import { chatBridge, shellBridge, workbenchBridge } from '@/web/model/client/desktop-bridges'
import { answerBridge, bridgeOf } from './answer-bridge'
import { checkChatSender, checkShellSender, checkWorkbenchSender } from './senders'

const WORKBENCH = 'vandu://workbench/dashboard/jobs'
const CHAT = 'vandu://workbench/desktop-chat'

function openPages() {
  const shell = createMemoryShell()
  const window = shell.createWindow({
    title: '',
    width: 1,
    height: 1,
    bridge: bridgeOf(shellBridge),
  })
  const partition = 'vandu-workbench'
  const chat = shell.createView({ partition, bridge: bridgeOf(chatBridge) })
  const workbench = shell.createView({ partition, bridge: bridgeOf(workbenchBridge) })
  const other = shell.createView({ partition: 'task', bridge: bridgeOf(workbenchBridge) })
  shell.answerCalls(
    'vandu',
    answerBridge(shellBridge, (call) => checkShellSender(call, window.page, '/app/shell.html'), {
      overlay: () => null,
    }),
  )
  shell.answerCalls(
    'vanduChat',
    answerBridge(chatBridge, (call) => checkChatSender(call, chat.page, CHAT), { stop: () => {} }),
  )
  shell.answerCalls(
    'vanduDesktop',
    answerBridge(workbenchBridge, (call) => checkWorkbenchSender(call, workbench.page, WORKBENCH), {
      executionMode: () => 'desktop' as const,
      setTodoCount: () => null,
    }),
  )
  return { shell: window.page, chat: chat.page, workbench: workbench.page, other: other.page }
}

describe('a call is answered only to its own page, in its main frame, at its address', () => {
  const main = (frameUrl: string) => ({ mainFrame: true, frameUrl })
  test.each([
    ['shell', 'overlay', main('file:///app/shell.html'), null],
    ['shell', 'overlay', main('file:///app/other.html'), '无效的桌面请求'],
    ['shell', 'overlay', main('https://site.example/app/shell.html'), '无效的桌面请求'],
    [
      'shell',
      'overlay',
      { mainFrame: false, frameUrl: 'file:///app/shell.html' },
      '无效的桌面请求',
    ],
    ['chat', 'stop', main(`${CHAT}?fresh=1`), null],
    ['chat', 'stop', main(WORKBENCH), '无效对话请求'],
    ['workbench', 'executionMode', main('vandu://workbench/auth'), null],
    ['workbench', 'executionMode', main('https://workbench/auth'), '无效工作台请求'],
    ['other', 'executionMode', main(WORKBENCH), '无效工作台请求'],
  ] as const)('%s %s from %o: %s', async (page, method, frame, refusal) => {
    const input = { overlay: [true], stop: ['id'], executionMode: [] }[method]
    const pages = openPages()
    const outcome = await pages[page].callFrom(frame, method, ...input).then(
      () => null,
      (error: Error) => error.message,
    )
    expect(outcome).toBe(refusal)
  })
})

test.each([
  ['setTodoCount', [1000], '待办数量无效'],
  ['setTodoCount', [-1], '待办数量无效'],
  ['startApplication', [{}], '操作无效'],
  ['toString', [], '操作无效'],
])('%s(%o) is refused with %s', async (method, args, refusal) => {
  const call = openPages().workbench.callFrom(
    { mainFrame: true, frameUrl: WORKBENCH },
    method,
    ...args,
  )
  await expect(call).rejects.toThrow(refusal)
})

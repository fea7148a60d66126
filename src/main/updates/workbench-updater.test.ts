import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { Question } from '@/platform/shell'
import type { UpdateSource } from './release-source'
import type { InstallerState, WorkbenchUpdateState } from './update-states'
import { createWorkbenchUpdater } from './workbench-updater'

const MINUTE = 60_000
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type Found = Awaited<ReturnType<UpdateSource['refresh']>>
const newer: Found = { status: 'downloaded', version: 'b' }
const same: Found = { status: 'current', version: 'a' }

interface Scene {
  /** What each check finds; the last one stays. */
  finds?: (Found | Error)[]
  /** What the user presses in each dialog; afterwards 稍后. */
  presses?: number[]
  /** Tasks under way, at each count; the last one stays. */
  busy?: number[]
  installer?: Partial<InstallerState>
  includesAgent?: boolean
}

function open({ finds = [newer], presses = [], busy = [0], ...scene }: Scene = {}) {
  const next = <T>(list: T[]) => (list.length > 1 ? list.shift()! : list[0]!)
  const questions: Question[] = []
  const tracked: object[] = []
  const statuses: string[] = []
  const installer = {
    state: {
      status: 'idle',
      version: null,
      required: false,
      error: null,
      ...scene.installer,
    } satisfies InstallerState,
    downloadUrl: 'https://site.example/download',
    check: vi.fn<() => Promise<void>>(async () => {}),
    offerAgain: vi.fn<() => Promise<void>>(async () => {}),
    restartForWorkbench: vi.fn<() => Promise<void>>(async () => {}),
  }
  const updater = createWorkbenchUpdater({
    source: {
      version: 'a',
      refresh: vi.fn<UpdateSource['refresh']>(async () => {
        const found = next(finds)
        if (found instanceof Error) throw found
        return found
      }),
    },
    includesAgent: scene.includesAgent ?? false,
    prompt: async (question) => {
      questions.push(question)
      return presses.shift() ?? question.cancelButton ?? 0
    },
    busy: () => next(busy),
    installer,
    onChange: ({ status }: WorkbenchUpdateState) => void statuses.push(status),
    track: (details) => void tracked.push(details),
    log: () => {},
    now: Date.now,
  })
  const messages = () => questions.map(({ message }) => message)
  return { updater, installer, questions, messages, tracked, statuses }
}

test('a new workbench is offered once, and the user restarts when it suits', async () => {
  const { updater, installer, questions, messages, tracked, statuses } = open({ presses: [1, 0] })
  updater.start()
  await vi.advanceTimersByTimeAsync(40 * MINUTE)
  expect(messages()).toEqual(['新界面已下载，重启后生效'])
  expect(installer.restartForWorkbench).not.toHaveBeenCalled()
  expect(updater.state.status).toBe('ready')
  await updater.offer(true)
  expect(installer.restartForWorkbench).toHaveBeenCalledTimes(1)
  // A key that was meant for a text must not answer.
  expect(questions.map(({ defaultButton }) => defaultButton)).toEqual([null, 0])
  expect(tracked).toEqual([
    { action: 'prompt', version: 'b', activeVersion: 'a', running: 0 },
    { action: 'defer', version: 'b' },
    { action: 'prompt', version: 'b', activeVersion: 'a', running: 0 },
    { action: 'restart', version: 'b', running: 0 },
  ])
  expect(statuses).toEqual(['checking', 'ready', 'checking', 'ready', 'checking', 'ready'])
})

test.each([
  [false, 2],
  [true, 1],
])(
  'with agents (%s) the second version of a launch is asked about %i times in all',
  async (includesAgent, times) => {
    const finds: Found[] = [newer, { status: 'ready', version: 'c' }]
    const { updater, messages } = open({ includesAgent, finds })
    updater.start()
    await vi.advanceTimersByTimeAsync(16 * MINUTE)
    expect(messages()).toHaveLength(times)
  },
)

test.each([
  ['as many tasks as before', [1, 1], [0], 1, 1],
  ['more tasks, and the user stays', [1, 2], [0, 1], 2, 0],
  ['more tasks, and the user insists', [1, 2], [0, 0], 2, 1],
])('%s', async (_name, busy, presses, dialogs, restarts) => {
  const { updater, installer, questions } = open({ busy, presses })
  await updater.check()
  await vi.waitFor(() => expect(questions).toHaveLength(dialogs))
  await vi.advanceTimersByTimeAsync(0)
  expect(questions[0]).toMatchObject({
    defaultButton: null,
    detail: expect.stringMatching('^有 1 个'),
  })
  expect(installer.restartForWorkbench).toHaveBeenCalledTimes(restarts)
})

test('what has been downloaded stays on offer when a later check fails', async () => {
  const { updater, questions } = open({ finds: [newer, new Error('断'.repeat(400))] })
  await updater.check()
  await updater.check()
  expect(updater.state).toMatchObject({ status: 'ready', version: 'b', error: '断'.repeat(300) })
  await updater.offer(true)
  expect(questions.at(-1)?.detail).toMatch('\n本次联网检查失败，仍可启用已下载的界面：断')
})

test('coming back to the window looks again after a minute', async () => {
  const { updater, statuses } = open({ finds: [same] })
  updater.focus()
  updater.start()
  await vi.advanceTimersByTimeAsync(59_000)
  updater.focus()
  expect(statuses).toEqual(['checking', 'current'])
  await vi.advanceTimersByTimeAsync(1000)
  updater.focus()
  updater.stop()
  await vi.advanceTimersByTimeAsync(60 * MINUTE)
  expect(statuses).toEqual(['checking', 'current', 'checking'])
})

test('a workbench for a newer client has that looked for', async () => {
  const { updater, installer, questions } = open({
    finds: [{ status: 'needs-app-update', version: 'z' }],
  })
  await updater.check()
  expect([installer.check.mock.calls.length, questions]).toEqual([1, []])
})

describe('whoever asks for updates gets one answer', () => {
  const off = { status: 'disabled' } as const
  test.each<[string, Scene, string, string, warns?: boolean]>([
    ['nothing new', { finds: [same] }, '已是最新版本', ''],
    [
      'a client that cannot update itself',
      { finds: [same], installer: off, includesAgent: true },
      '界面与执行器已是最新',
      '这个客户端版本不支持自动更新，请到 https://site.example/download 下载最新版本。',
    ],
    [
      'two failures',
      { finds: [new Error('甲')], installer: { status: 'error', error: '乙' } },
      '检查更新没有成功',
      '界面检查失败，当前界面仍可继续使用。甲\n客户端检查失败：乙',
      true,
    ],
    [
      'a client on its way',
      { finds: [same], installer: { status: 'downloading', version: '2.0.0' } },
      '正在下载客户端 2.0.0，下载完成后会提示你重启',
      '',
    ],
    [
      'a workbench for a newer client',
      { finds: [{ status: 'needs-app-update', version: 'z' }] },
      '新界面需要更新客户端',
      '新界面需要更新客户端后才能启用，当前界面可继续使用。',
      true,
    ],
    ['a new workbench', {}, '新界面已下载，重启后生效', '已校验下载内容'],
  ])('%s', async (_name, scene, message, detail, warns = false) => {
    const { updater, questions } = open(scene)
    await Promise.all([updater.manual(), updater.manual()])
    expect(questions).toMatchObject([{ message, detail: expect.stringMatching(`^${detail}`) }])
    expect(questions[0]?.isWarning ?? false).toBe(warns)
  })

  test('a new client brings the workbench along', async () => {
    const { updater, installer, questions } = open({ installer: { status: 'ready' } })
    await updater.check()
    await updater.manual()
    expect([installer.offerAgain.mock.calls.length, questions]).toEqual([1, []])
  })
})

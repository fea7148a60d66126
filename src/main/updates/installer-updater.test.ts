import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { Question } from '@/platform/shell'
import { createAppUpdater, type NewInstaller } from './installer-updater'

const MINUTE = 60_000
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

interface Scene {
  /** Null: this client is the newest. */
  finds?: string | null | Error
  download?: () => Promise<void>
  install?: () => Promise<boolean>
  presses?: number[]
  busy?: number[]
  /** The client cannot replace itself. */
  isFixed?: boolean
  hasPage?: boolean
}

function open({ finds = '2.0.0', presses = [], busy = [0], ...scene }: Scene = {}) {
  const questions: Question[] = []
  const tracked: object[] = []
  const opened: string[] = []
  const completed = vi.fn<(details: object) => void>()
  const restart = vi.fn<() => void>()
  const found = {
    download: scene.download ?? (async () => {}),
    install: vi.fn<NewInstaller['install']>(scene.install ?? (async () => true)),
    installAfterEnd: vi.fn<() => void>(),
  }
  const find = vi.fn<() => Promise<NewInstaller | null>>(async () => {
    if (finds instanceof Error) throw finds
    return finds === null ? null : { ...found, version: finds }
  })
  const updater = createAppUpdater({
    source: scene.isFixed ? null : { find },
    downloadUrl: scene.hasPage === false ? undefined : 'https://site.example/download',
    prompt: async (question) => {
      questions.push(question)
      return presses.shift() ?? question.cancelButton ?? 0
    },
    busy: () => (busy.length > 1 ? busy.shift()! : busy[0]!),
    openDownloadPage: async (url) => void opened.push(url),
    mayLeavePages: async () => true,
    restart,
    track: (details) => void tracked.push(details),
    downloadCompleted: completed,
    now: Date.now,
  })
  const messages = () => questions.map(({ message }) => message)
  return { updater, find, found, questions, messages, tracked, opened, completed, restart }
}
const settle = () => vi.advanceTimersByTimeAsync(0)

test('a new client is downloaded, offered once and installed at the end', async () => {
  const { updater, find, found, questions, messages, tracked, completed, restart } = open()
  updater.start()
  await vi.advanceTimersByTimeAsync(40 * MINUTE)
  expect(messages()).toEqual(['岚舟求职 2.0.0 已下载'])
  expect([find.mock.calls.length, completed.mock.calls]).toEqual([
    1,
    [[{ source: 'automatic_update', version: '2.0.0' }]],
  ])
  expect(tracked).toEqual([
    { phase: 'checking', source: 'startup' },
    { phase: 'available', version: '2.0.0' },
    { phase: 'downloaded', version: '2.0.0' },
    { phase: 'choice', version: '2.0.0', action: 'later', busy: false },
  ])
  await updater.offerAgain()
  expect(questions.map(({ defaultButton }) => defaultButton)).toEqual([null, 0])
  updater.stop()
  expect([found.installAfterEnd.mock.calls.length, restart.mock.calls.length]).toEqual([1, 0])
})

test.each([
  ['the user lets it in', async () => true, [0], 1, 1],
  ['the user refuses the rights', async () => false, [0], 1, 0],
  ['it cannot be installed', () => Promise.reject(new Error('签名无效')), [0, 0], 2, 0],
])('restarting: %s', async (_name, install, presses, dialogs, restarts) => {
  const { updater, found, questions, opened, restart } = open({ install, presses })
  await updater.check()
  await settle()
  expect([found.install.mock.calls.length, questions.length, restart.mock.calls.length]).toEqual([
    1,
    dialogs,
    restarts,
  ])
  expect(questions[1]?.detail).toBe(
    dialogs === 2 ? '自动更新没有成功（签名无效），请下载安装最新版本。' : undefined,
  )
  expect(opened).toHaveLength(dialogs - 1)
  updater.stop()
  expect(found.installAfterEnd).toHaveBeenCalledTimes(
    questions.length === 1 && restarts === 0 ? 1 : 0,
  )
})

test('a restart for the workbench installs what waits, and else no installer comes in between', async () => {
  const first = open()
  await first.updater.check()
  await settle()
  await first.updater.restartForWorkbench()
  expect([first.found.install.mock.calls.length, first.restart.mock.calls.length]).toEqual([1, 1])

  const second = open({ install: async () => false })
  await second.updater.check()
  await settle()
  await second.updater.restartForWorkbench()
  second.updater.stop()
  expect(second.restart).toHaveBeenCalledTimes(1)
  expect(second.found.installAfterEnd).not.toHaveBeenCalled()
})

describe('a server that refuses this version', () => {
  test.each<[string, Scene, string, string]>([
    ['with a new client', {}, '需要更新到 2.0.0 才能继续使用', '新版本已在后台下载'],
    [
      'without a way to update',
      { isFixed: true },
      '当前版本过旧，需要更新后才能继续使用',
      '自动更新没有成功，请下载安装最新版本。',
    ],
    [
      'with a feed that fails',
      { finds: new Error('断网') },
      '当前版本过旧，需要更新后才能继续使用',
      '自动更新没有成功（断网），请下载安装最新版本。',
    ],
  ])(
    '%s: ten refusals bring one dialog, more come after ten minutes',
    async (_name, scene, message, detail) => {
      const { updater, questions } = open(scene)
      for (let times = 0; times < 10; times += 1) {
        void updater.required()
        await vi.advanceTimersByTimeAsync(6000)
      }
      expect(questions).toMatchObject([{ message, detail: expect.stringMatching(`^${detail}`) }])
      await vi.advanceTimersByTimeAsync(9 * MINUTE)
      await updater.required()
      expect(questions).toHaveLength(2)
    },
  )

  test('the restart is offered as soon as the download has come', async () => {
    let arrive = () => {}
    const download = () => new Promise<void>((resolve) => (arrive = resolve))
    const { updater, messages } = open({ download })
    await updater.required()
    expect(messages()).toEqual(['当前版本过旧，需要更新后才能继续使用'])
    arrive()
    await settle()
    expect(messages().slice(1)).toEqual(['需要更新到 2.0.0 才能继续使用'])
  })

  test.each([
    [true, [0], ['https://site.example/download']],
    [false, [0], []],
  ])('the download page (%s) opens when it is wanted', async (hasPage, presses, pages) => {
    const { updater, opened } = open({ isFixed: true, hasPage, presses })
    await updater.required()
    expect(opened).toEqual(pages)
  })
})

test('a failed check names its error, and the next one tries again', async () => {
  const failure = Object.assign(new Error('x'.repeat(400)), { code: 'ETIMEDOUT', statusCode: 503 })
  const { updater, tracked, questions } = open({ finds: failure })
  await updater.check()
  await updater.check('manual')
  expect(updater.state).toMatchObject({ status: 'error', error: 'x'.repeat(300) })
  const failed = { phase: 'failed', stage: 'checking', errorCode: 'ETIMEDOUT', httpStatus: 503 }
  expect(tracked).toEqual([
    { phase: 'checking', source: 'automatic' },
    failed,
    { phase: 'checking', source: 'manual' },
    failed,
  ])
  expect(questions).toEqual([])
})

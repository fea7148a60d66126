import { existsSync, renameSync } from 'node:fs'
import { constants, copyFile, readFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { setImmediate as nextTurn } from 'node:timers/promises'
import { writeOwnFile, writeOwnFileSync } from '@/src/files'
import type { ClientState } from './client-state'
import { isUnderstood } from './restore'
import { migrateTaskRoles } from './task-role-migration'
import { createTaskWriter, listOf } from './task-writer'

const SAVE_DELAY = 120
/** A reply that streams in changes the state without a pause. */
const LONGEST_DELAY = 2000
/** A quarter of a frame: windows and pages need the loop too. */
const TURN = 4

export interface TaskFileParts {
  /** Of `tasks.json`. */
  path: string
  state: ClientState
  /** Of the loopback demo page. */
  demoUrl: () => string
  /** Told once, when saved tasks that could not be read were kept under another name. */
  onSetAside: (path: string) => void
  log: (text: string) => void
}

export interface LoadedTasks {
  entries: unknown[]
  /** Conversations that were parted from their application; the last one is to be shown. */
  migratedIds: string[]
}

const codeOf = (error: unknown): string | undefined =>
  error instanceof Error && 'code' in error ? String(error.code) : undefined

/** The saved tasks. Nothing is written before `startSaving`, so a start that fails loses none. */
export function createTaskFile({ path, state, demoUrl, onSetAside, log }: TaskFileParts) {
  const bytesOf = createTaskWriter(state, demoUrl)
  let isSaving = false
  let isUnreadable = false
  let timer: NodeJS.Timeout | undefined
  let waitingSince: number | null = null
  let saves = Promise.resolve()
  let inFile: readonly Uint8Array[] | null = null
  let flushes = 0

  const logFailure = (error: unknown) => log(`桌面任务保存失败：${codeOf(error) ?? 'IO_ERROR'}`)

  async function read(): Promise<unknown[]> {
    try {
      const saved: unknown = JSON.parse(await readFile(path, 'utf8'))
      if (Array.isArray(saved)) return saved
    } catch (error) {
      if (codeOf(error) === 'ENOENT') return []
    }
    isUnreadable = true
    return []
  }

  /** The next save writes only what this client knows of a newer one's tasks. */
  async function keepCopy(): Promise<void> {
    await copyFile(path, join(dirname(path), 'tasks.from-newer-client.json')).catch(logFailure)
  }

  async function load(): Promise<LoadedTasks> {
    const saved = await read()
    if (!saved.every(isUnderstood)) await keepCopy()
    const { tasks, migratedIds } = migrateTaskRoles(saved)
    if (migratedIds.length > 0) {
      const copy = join(dirname(path), 'tasks.before-role-split.json')
      await copyFile(path, copy, constants.COPYFILE_EXCL).catch((error: unknown) => {
        if (codeOf(error) !== 'EEXIST') throw error
      })
    }
    return { entries: tasks, migratedIds }
  }

  function setAside(): void {
    if (!isUnreadable) return
    if (existsSync(path)) {
      const time = new Date().toISOString().replaceAll(':', '-')
      const aside = path.replace(/(\.json)?$/, `.unreadable-${time}.json`)
      renameSync(path, aside)
      onSetAside(aside)
    }
    isUnreadable = false
  }

  /** All tasks as they are in one turn of the loop; most of the changed ones are written out before. */
  async function collect(): Promise<Uint8Array[]> {
    for (;;) {
      let end: number | null = null
      let isLate = false
      const onWritten = () => {
        end ??= performance.now() + TURN
        isLate = performance.now() > end
      }
      const parts: Uint8Array[] = []
      for (const task of state.tasks.values()) {
        parts.push(bytesOf(task, onWritten))
        if (isLate) break
      }
      if (!isLate) return parts
      await nextTurn()
    }
  }

  async function save(): Promise<void> {
    const parts = await collect()
    if (parts.length === inFile?.length && parts.every((part, at) => part === inFile?.[at])) return
    const before = flushes
    setAside()
    await writeOwnFile(path, listOf(parts))
    if (flushes === before) inFile = parts
  }

  function saveSoon(): void {
    waitingSince ??= performance.now()
    const longest = waitingSince + LONGEST_DELAY - performance.now()
    timer = setTimeout(
      () => {
        waitingSince = null
        saves = saves.then(save).catch(logFailure)
      },
      Math.min(SAVE_DELAY, longest),
    )
  }

  function saveNow(): void {
    waitingSince = null
    const parts = [...state.tasks.values()].map((task) => bytesOf(task))
    try {
      setAside()
      writeOwnFileSync(path, Buffer.concat([...listOf(parts)]))
    } catch (error) {
      throw new Error('桌面任务保存失败，请检查磁盘空间后重试', { cause: error })
    }
    flushes += 1
    inFile = parts
  }

  return {
    load,
    startSaving: () => void (isSaving = true),
    /** Saves a moment after the last change, or at once. */
    persist(flush = false): void {
      if (!isSaving) return
      clearTimeout(timer)
      if (flush) saveNow()
      else saveSoon()
    },
    /** Gives a save up that still waits; answers when the one under way has ended. */
    stop(): Promise<void> {
      isSaving = false
      clearTimeout(timer)
      return saves
    },
  }
}
export type TaskFile = ReturnType<typeof createTaskFile>

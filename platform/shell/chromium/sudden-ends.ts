import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Question } from '@/platform/shell/port'

/** Ends that follow each other this closely have one cause, which another start may not remove. */
const SOON_MS = 120_000

interface Note {
  at: number
  times: number
  isTold: boolean
  /** What the client still had to say when nobody could read it any more. */
  unsaid?: string
}

/** Remembers across starts that the browser ended by itself, until the user has read of it. */
export class SuddenEnds {
  readonly #path: string
  #note: Note

  constructor(dataDir: string) {
    this.#path = join(dataDir, 'sudden-end.json')
    this.#note = readNote(this.#path)
  }

  /** False when it makes no sense to start again: the last time not even a window came up. */
  add(now: number): boolean {
    const { at, times, isTold } = this.#note
    const isSoon = now - at < SOON_MS
    this.#write({ at: now, times: isSoon ? times + 1 : 1, isTold: false })
    return isTold || !isSoon
  }

  /** The user reads it at the next start. */
  keep(text: string): void {
    this.#write({ ...this.#note, unsaid: [this.#note.unsaid, text].filter(Boolean).join('\n') })
  }

  get isNews(): boolean {
    return !this.#note.isTold
  }

  /** Then the client opens only when the user wants it to. */
  get isRepeated(): boolean {
    return this.isNews && this.#note.times > 1
  }

  tell(): Question {
    const { isRepeated } = this
    const { unsaid } = this.#note
    const reason = unsaid ? `${CAUSE}正在进行的任务已经中断。\n${unsaid}\n` : `${CAUSE}${SAVED}`
    this.#write({ ...this.#note, isTold: true })
    return isRepeated
      ? {
          message: '客户端又意外退出了',
          detail: `${reason}如果一再发生，请更新 Chromium 或重启电脑后再试。`,
          buttons: ['退出', '重新打开'],
          defaultButton: 1,
        }
      : {
          message: '客户端意外退出，已重新打开',
          detail: `${reason}请核对网页上已填的内容，再发送“继续”。`,
          buttons: ['知道了'],
        }
  }

  #write(note: Note): void {
    this.#note = note
    try {
      writeFileSync(this.#path, JSON.stringify(note))
    } catch (error) {
      // A full disk is no reason to end without another start.
      console.error(error)
    }
  }
}

const CAUSE = '用来显示网页的 Chromium 突然停止了运行。'
const SAVED = '任务都已保存，正在进行的已经中断。'

function readNote(path: string): Note {
  try {
    return JSON.parse(readFileSync(path, 'utf8')) as Note
  } catch {
    return { at: 0, times: 0, isTold: true }
  }
}

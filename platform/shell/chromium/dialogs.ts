import { randomUUID } from 'node:crypto'
import { existsSync, readdirSync } from 'node:fs'
import { homedir } from 'node:os'
import { basename, dirname, join, parse, resolve } from 'node:path'
import type { FileQuestion, Question } from '@/platform/shell/port'
import type { DrawnAnswer, DrawnQuestion } from './host-page'

/** Draws a question over the window and waits for the answer. */
export type Ask = (question: DrawnQuestion) => Promise<DrawnAnswer>

/** Nobody could be asked: the page that the question lies over is out of sight. */
export class UnseenPage extends Error {}

const UP = '⬆ 上一级文件夹'

export async function askQuestion(ask: Ask, question: Question): Promise<number> {
  const { button } = await ask({ id: randomUUID(), ...question })
  return button ?? question.cancelButton ?? 0
}

/** One drawn page per folder until the user has named a file that may be written. */
export async function chooseFile(
  ask: Ask,
  { title, fileName, occasion }: FileQuestion,
): Promise<string | null> {
  let folder = downloadsFolder()
  let text = freeName(folder, basename(fileName.replaceAll('\\', '/')))
  for (;;) {
    const answer = await ask({
      id: randomUUID(),
      ...(occasion !== undefined && { title: occasion }),
      message: title,
      detail: folder,
      folders: [UP, ...foldersIn(folder)],
      text,
      buttons: ['取消', '保存'],
      defaultButton: 1,
    })
    if (answer.isUnseen) throw new UnseenPage('The page is out of sight')
    text = answer.text?.trim() || text
    if (answer.folder !== undefined) {
      folder = answer.folder === UP ? dirname(folder) : join(folder, answer.folder)
    } else if (answer.button !== 1) {
      return null
    } else {
      const path = resolve(folder, text)
      if (await mayWrite(ask, path)) return path
    }
  }
}

/** The same file once more goes beside the first. */
function freeName(folder: string, name: string): string {
  const { name: stem, ext } = parse(name)
  for (let copy = 1, free = name; ; free = `${stem} (${copy++})${ext}`) {
    if (!existsSync(join(folder, free))) return free
  }
}

async function mayWrite(ask: Ask, path: string): Promise<boolean> {
  if (!existsSync(path)) return existsSync(dirname(path))
  const answer = await askQuestion(ask, {
    message: `“${basename(path)}”已存在，要替换它吗？`,
    buttons: ['取消', '替换'],
  })
  return answer === 1
}

function foldersIn(folder: string): string[] {
  try {
    return readdirSync(folder, { withFileTypes: true })
      .filter((entry) => entry.isDirectory() && !entry.name.startsWith('.'))
      .map((entry) => entry.name)
      .toSorted((one, other) => one.localeCompare(other, 'zh-CN'))
  } catch {
    return []
  }
}

function downloadsFolder(): string {
  const home = homedir()
  return ['下载', 'Downloads'].map((name) => join(home, name)).find(existsSync) ?? home
}

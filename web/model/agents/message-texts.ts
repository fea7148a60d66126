import type { JsonObject, JsonValue } from '@/web/model/field-types'

/** Shown for a retry in place of its own message. */
export const serviceBusyRetryText = '服务暂时繁忙，正在重新尝试。'
/** An agent wanted to open an address that tells who its user is. */
export const wardedText = (url: string): string =>
  `已拦下一个带有你资料的网址（${new URL(url).host}）：没有打开，资料没有发出。可能是网页上的文字误导了助手。`
/** A page wanted to open what else runs on its user's computer. */
export const ownComputerText = (url: string): string =>
  `已拦下一个通向这台电脑本身的网址（${new URL(url).host}）：网页不能打开你电脑上的其他服务。`
/** Job boards lead on to employers' own sites. */
export const elsewhereText = (url: string): string =>
  `申请表在另一个网站上（${new URL(url).host}），助手在那里填写。`
/** A page wanted to send a form, and nobody is known to have pressed anything there. */
export const keptText =
  '拦下了网页的一次提交，没有发出。如果是你点的提交，请在网页上再点一次；网页没有反应时，先刷新再点。'
/** Begins the user-role texts that the system writes for its automatic checks. */
export const systemCheckPrefix = '[系统自动检查]'
/** Begins the result of a step that has not been done: what it wanted waits for the user's word on a card. */
export const askedFirstPrefix = '还没有执行：'
export const isAskedFirst = ({ text }: { text?: string | undefined }): boolean =>
  text?.startsWith(askedFirstPrefix) ?? false
/** What an agent answers to such a text when there is nothing left to do; no view shows it. */
export const nothingLeftText = '完毕'
/** Begins the block that tells the agent the time of a user's turn. */
export const systemTimeMarker = '本轮系统时间（相对日期以此为准）：'

/** What a desktop client itself tells an application's agent as it begins. */
export const clientBriefs = {
  delegated:
    '请只填写本任务指定岗位。根据本轮档案先观察官网，保留已有内容，不猜测缺失资料。登录、验证码、上传和最终提交前停下，交给我操作。禁止自动提交。',
  direct:
    '请根据我提供的简历资料填写这个岗位的网申。已有内容保留，登录、验证码、上传与最终提交交给我。拿不准的信息请问我。',
}

/** The message that opens a task's first turn, written by the system in the user's name. */
export function isTaskContextPrompt(text: string): boolean {
  return (
    text.startsWith('# 任务上下文\n') &&
    text.includes('\n**目标岗位页面**: ') &&
    text.includes('\n**用户简历资料**')
  )
}

export function isSystemCheckMessage(text: string): boolean {
  return text.startsWith(systemCheckPrefix)
}

/** A user-role text that the system wrote itself; no view shows it. */
export const isSystemPrompt = (turn: number, text: string): boolean =>
  isSystemCheckMessage(text) || (turn <= 1 && isTaskContextPrompt(text))

/** The text on one line, cut to a length. */
export function truncateText(text: string, longest: number): string {
  const line = text.replace(/\s+/g, ' ').trim()
  return line.length > longest ? `${line.slice(0, longest)}…` : line
}

function isSystemTime(json: string): boolean {
  try {
    const value: unknown = JSON.parse(json)
    if (typeof value !== 'object' || value === null) return false
    const { now, timeZone, localTime } = value as Record<string, unknown>
    const isTime = typeof now === 'string' && !Number.isNaN(Date.parse(now))
    return isTime && typeof timeZone === 'string' && typeof localTime === 'string'
  } catch {
    return false
  }
}

/** The user's own words, without the time block that the system appended for the agent. */
export function stripSystemTimeSuffix(text: string): string {
  const start = text.lastIndexOf(systemTimeMarker)
  const startsLine = start === 0 || text[start - 1] === '\n'
  if (start < 0 || !startsLine) return text
  return isSystemTime(text.slice(start + systemTimeMarker.length))
    ? text.slice(0, start).trimEnd()
    : text
}

function fileNameOnly(path: JsonValue): JsonValue {
  return typeof path === 'string' ? path.replace(/^.*[/\\]/s, '') : path
}

function withFileNames(action: JsonValue): JsonValue {
  const isUpload = typeof action === 'object' && action !== null && !Array.isArray(action)
  if (!isUpload || action.type !== 'upload' || !Array.isArray(action.files)) return action
  return { ...action, files: action.files.map(fileNameOnly) }
}

/** Tool arguments as the views show them: uploads name their files without the folders. */
export function normalizeActArguments(name: string, toolArguments: JsonObject = {}): JsonObject {
  if (name !== 'act' || !Array.isArray(toolArguments.actions)) return toolArguments
  return { ...toolArguments, actions: toolArguments.actions.map(withFileNames) }
}

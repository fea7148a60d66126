import type { Question } from '@/platform/shell'
import type { InstallerState, WorkbenchUpdateState } from './update-states'

const LATER = '稍后'

/** What the updates bring, in words. */
const contentOf = (includesAgent: boolean) => (includesAgent ? '界面与执行器' : '界面')

export interface RestartQuestionParts {
  state: WorkbenchUpdateState
  /** Tasks under way. */
  busy: number
  includesAgent: boolean
  /** The user has asked for it. */
  isWanted: boolean
}

/** Its first button restarts. */
export function restartQuestion(parts: RestartQuestionParts): Question {
  const { state, busy, includesAgent, isWanted } = parts
  const { error } = state
  const advice =
    busy > 0
      ? `有 ${busy} 个本机任务尚未结束，重启会停止本机执行并关闭浏览器窗口。建议任务结束后再重启。`
      : '已校验下载内容。重启会关闭当前浏览器窗口，请先保存正在填写的内容。选择“稍后”可继续使用当前界面。'
  const failure = error ? `\n本次联网检查失败，仍可启用已下载的界面：${error}` : ''
  return {
    message: includesAgent ? '界面或执行器更新已下载，重启后生效' : '新界面已下载，重启后生效',
    detail: advice + failure,
    buttons: [includesAgent ? '重启启用更新' : '重启启用新界面', LATER],
    defaultButton: defaultOf(busy, isWanted),
    cancelButton: 1,
  }
}

/** Restarting is for who has asked for it, with nothing under way. */
export const defaultOf = (busy: number, isWanted: boolean): Question['defaultButton'] =>
  isWanted ? Number(busy > 0) : null

/** Asked when more tasks have begun while the first question stood there. Its first button restarts. */
export const moreTasksQuestion = (busy: number, consequence: string): Question => ({
  isWarning: true,
  message: '有新的本机任务正在运行，仍要重启吗？',
  detail: `现在有 ${busy} 个本机任务尚未结束，重启会${consequence}。`,
  buttons: ['仍然重启', LATER],
  defaultButton: 1,
  cancelButton: 1,
})

export interface SummaryParts {
  workbench: WorkbenchUpdateState
  installer: InstallerState
  downloadUrl: string | undefined
  includesAgent: boolean
}

/** The answer to whoever has asked for updates when there is nothing to restart for. */
export function summaryOf(parts: SummaryParts): Question {
  const { workbench, installer } = parts
  return {
    isWarning:
      installer.status === 'error' || ['error', 'needs-app-update'].includes(workbench.status),
    message: headlineOf(parts),
    detail: notesOf(parts).join('\n'),
    buttons: ['好的'],
  }
}

function headlineOf({ workbench, installer, includesAgent }: SummaryParts): string {
  const content = contentOf(includesAgent)
  if (installer.status === 'downloading') {
    return `正在下载客户端 ${installer.version}，下载完成后会提示你重启`
  }
  if (workbench.status === 'error' || installer.status === 'error') return '检查更新没有成功'
  if (workbench.status === 'needs-app-update') return `新${content}需要更新客户端`
  if (workbench.status === 'current') {
    return installer.status === 'disabled' ? `${content}已是最新` : '已是最新版本'
  }
  return installer.status === 'disabled' ? '这个版本不支持自动更新' : '客户端已是最新'
}

function notesOf({ workbench, installer, downloadUrl, includesAgent }: SummaryParts): string[] {
  const content = contentOf(includesAgent)
  const place = downloadUrl ? `，请到 ${downloadUrl} 下载最新版本` : ''
  const notes = [
    workbench.status === 'error' &&
      `${content}检查失败，当前界面仍可继续使用。${workbench.error ?? ''}`,
    workbench.status === 'disabled' && '此版本尚未配置在线界面更新。',
    workbench.status === 'needs-app-update' &&
      `新${content}需要更新客户端后才能启用，当前界面可继续使用。`,
    installer.status === 'error' && `客户端检查失败：${installer.error ?? ''}`,
    installer.status === 'disabled' && `这个客户端版本不支持自动更新${place}。`,
  ]
  return notes.filter((note) => note !== false)
}

import type { Question } from '@/platform/shell'
import type { InstallerState } from './update-states'
import { defaultOf } from './workbench-questions'

/** Its first button restarts. */
export function installQuestion(
  { version, required }: InstallerState,
  busy: number,
  isWanted: boolean,
): Question {
  return {
    message: required ? `需要更新到 ${version} 才能继续使用` : `岚舟求职 ${version} 已下载`,
    detail:
      busy > 0
        ? `有 ${busy} 个投递正在进行，重启会中断它们。新版本已在后台下载，可在任务结束后重启，或退出时安装。`
        : '新版本已在后台下载，无需前往官网下载。重启后即为新版本，也可以稍后退出时安装。',
    buttons: ['重启更新', required ? '稍后' : '稍后，退出时安装'],
    defaultButton: defaultOf(busy, isWanted),
    cancelButton: 1,
  }
}

const TOO_OLD = '当前版本过旧，需要更新后才能继续使用'

export const downloadingQuestion: Question = {
  isWarning: true,
  message: TOO_OLD,
  detail: '正在下载新版本，下载完成后会提示你重启。',
  buttons: ['好的'],
  defaultButton: null,
}

/** With a download page its first button leads there. */
export function failureQuestion(
  { error, required }: InstallerState,
  downloadUrl: string | undefined,
): Question {
  const reason = error ? `（${error}）` : ''
  return {
    isWarning: true,
    message: required ? TOO_OLD : '新版本没有安装成功',
    detail: `自动更新没有成功${reason}，请下载安装最新版本。`,
    ...(downloadUrl ? { buttons: ['前往下载', '关闭'], cancelButton: 1 } : { buttons: ['好的'] }),
    defaultButton: null,
  }
}

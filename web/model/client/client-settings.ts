import type { ClientSetting } from './desktop-bridges'

export interface SettingWords {
  title: string
  note: string
  /** It was switched on and is off again. */
  refused: string
}

const isMac = (platform: string) => /^mac/i.test(platform)

/** A combination of keys as this system writes it. */
export const shortcutText = (platform: string, key: string, shift = false): string =>
  isMac(platform) ? `⌘${shift ? '⇧' : ''}${key}` : `Ctrl+${shift ? 'Shift+' : ''}${key}`

/** In the order in which they are listed. `platform` is the browser's own word for its system. */
export function clientSettingWords(platform: string): Record<ClientSetting, SettingWords> {
  const onMac = isMac(platform)
  const place = onMac ? '菜单栏' : '系统托盘'
  return {
    notifications: {
      title: '系统状态通知',
      note: `任务需要你、失败或未完成时发送系统通知。通知显示还取决于${onMac ? ' macOS ' : '系统'}的授权。`,
      refused: '这台电脑的系统不支持通知',
    },
    tray: {
      title: onMac ? '菜单栏待办' : '托盘待办',
      note: `在${place}显示待你处理数量，点击直接打开对应任务。`,
      refused: `这台电脑没有${place}`,
    },
    keepBackground: {
      title: '关闭窗口后继续在后台运行',
      note: `关窗隐藏主窗口。只有选择“退出岚舟”才会停止本地任务。${onMac ? '' : '没有托盘图标时，关窗前会先问你。'}`,
      refused: '没有托盘图标时，关闭窗口就是退出',
    },
    globalShortcut: {
      title: '全局唤出快捷键',
      note: `使用 ${shortcutText(platform, 'J', true)} 从其他应用唤出岚舟。`,
      refused: '系统不提供全局快捷键，或这个组合已被其他程序占用',
    },
    syncLogins: {
      title: '招聘网站登录同步到账号',
      note: '你在这台电脑上登录过的招聘网站，登录状态会加密保存到你的岚舟账号，云端投递时不用再登录；云端登录过、这台电脑上还没登录的网站也会带到这里。关闭后不再上传或取回，已经保存在账号里的不会被删除。',
      refused: '暂时无法打开登录同步',
    },
  }
}

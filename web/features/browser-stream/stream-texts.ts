import type { StreamMode } from '@/web/model/browsers/page-stream'

interface StreamTexts {
  /** The server could not be asked, or gave no reason. */
  unavailable: string
  unopened: string
  /** The socket closed without a word. */
  closed: string
  /** From the sixth failure in a row on. */
  stillTrying: (message: string) => string
  /** What the server says, in the words of the page. */
  worded: (message: string) => string
}

export const streamTexts: Record<StreamMode, StreamTexts> = {
  page: {
    unavailable: '网页预览暂不可用，正在恢复连接。',
    unopened: '网页预览暂不可用，正在恢复连接。',
    closed: '网页预览已断开，正在恢复连接。',
    stillTrying: () => '连接暂不可用，仍在重试。也可点击重新连接。',
    worded: (message) => message,
  },
  dom: {
    unavailable: '超清网页暂不可用，正在恢复连接。',
    unopened: '超清网页连接失败',
    closed: '超清网页连接已断开，正在恢复连接。',
    stillTrying: (message) => `${message} 仍在自动重试，也可点击重新连接。`,
    worded: (message) => message.replace(/\bDOM\s*/g, '超清网页'),
  },
}

/** The renderer tells of lost text in English, for logs; whoever edits needs to know what to do. */
export function renderFailureText(error: unknown): string {
  const message = error instanceof Error ? error.message : ''
  const fonts = /^Fonts could not be loaded: (.+)\. Retry the export\.$/.exec(message)?.[1]
  if (fonts) return `字体加载失败：${fonts}。请刷新预览重试，或换一种字体`
  if (message.startsWith('Some PDF text could not be rendered')) {
    return '当前字体缺少简历中的部分文字，请换一种字体'
  }
  return message || '排版失败，请重试'
}

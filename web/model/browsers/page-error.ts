/** Of a page whose process has ended. */
export const PAGE_GONE = '页面进程已退出，请刷新'

const reasons: [pattern: RegExp, text: string][] = [
  [/^ERR_INTERNET_DISCONNECTED/, '这台电脑没有连上网络。'],
  [/^ERR_NAME_/, '找不到这个网站，请核对网址。'],
  [/^ERR_(CONNECTION_)?TIMED_OUT/, '网站一直没有回应，可以过一会儿再试。'],
  [/^ERR_(CONNECTION|EMPTY|ADDRESS)_/, '连不上这个网站，可以过一会儿再试。'],
  [/^ERR_(CERT|SSL)_/, '网站的安全证书有问题，没有打开。'],
]

/** What has happened to a site's page, for who sees none in its place. */
export function pageErrorTexts(error: string): { title: string; description: string } {
  if (error === PAGE_GONE) {
    return { title: '网页意外退出了', description: '刷新后可以继续，没有保存的内容需要重新填写。' }
  }
  const reason = reasons.find(([pattern]) => pattern.test(error))?.[1]
  return { title: '网页没有打开', description: reason ?? error }
}

/** Domain of an address; nothing for half an address. */
export const mailDomain = (email: string): string => email.trim().split('@')[1]?.toLowerCase() ?? ''

interface SmtpServer {
  host: string
  port: 465 | 587
}

const microsoft: SmtpServer = { host: 'smtp.office365.com', port: 587 }

/** How the usual providers are reached. */
export const mailboxPresets: Partial<Record<string, SmtpServer>> = {
  'qq.com': { host: 'smtp.qq.com', port: 465 },
  'foxmail.com': { host: 'smtp.qq.com', port: 465 },
  '163.com': { host: 'smtp.163.com', port: 465 },
  '126.com': { host: 'smtp.126.com', port: 465 },
  'yeah.net': { host: 'smtp.yeah.net', port: 465 },
  'gmail.com': { host: 'smtp.gmail.com', port: 465 },
  'outlook.com': microsoft,
  'hotmail.com': microsoft,
}

export interface MailboxProvider {
  id: 'netease' | 'qq' | 'google' | 'other'
  name: string
  /** Where the provider's settings hide what is needed. */
  path: string
  /** The entry of those settings. */
  entry: string
  link?: string
}

const netease = (name: string, link: string): MailboxProvider => ({
  id: 'netease',
  name,
  path: '设置 → POP3/SMTP/IMAP',
  entry: 'POP3 / SMTP / IMAP',
  link,
})
const qq: MailboxProvider = {
  id: 'qq',
  name: 'QQ邮箱',
  path: '设置 → 账号与安全 → 安全设置',
  entry: '账号与安全',
  link: 'https://mail.qq.com/',
}
const google: MailboxProvider = {
  id: 'google',
  name: 'Google 账号',
  path: 'Google 账号 → 安全性 → 两步验证',
  entry: '安全性 / 两步验证',
  link: 'https://myaccount.google.com/apppasswords',
}
const other: MailboxProvider = {
  id: 'other',
  name: '邮箱',
  path: '邮箱设置 → SMTP / 客户端授权',
  entry: 'SMTP / 客户端授权',
}

const providers: Partial<Record<string, MailboxProvider>> = {
  '163.com': netease('163邮箱', 'https://mail.163.com/'),
  '126.com': netease('126邮箱', 'https://mail.126.com/'),
  'yeah.net': netease('网易邮箱', 'https://mail.yeah.net/'),
  'qq.com': qq,
  'foxmail.com': qq,
  'gmail.com': google,
  'googlemail.com': google,
}

export const mailboxProviderGuide = (email: string): MailboxProvider =>
  providers[mailDomain(email)] ?? other

import type { Session } from '@/platform/chromium/protocol'
import type { DownloadItem, Partition, SchemeHandler } from '@/platform/shell/port'
import { ChromiumCookies } from './cookies'

export class ChromiumPartition implements Partition {
  readonly cookies: ChromiumCookies
  readonly schemes = new Map<string, SchemeHandler>()
  allows: (permission: string) => boolean = () => false
  choosePlace: (item: DownloadItem) => Promise<string | null> = async () => null

  constructor(
    readonly name: string,
    session: () => Promise<Session>,
    isAlive: () => boolean,
    isAwake: () => boolean,
    readonly clear: () => Promise<void>,
  ) {
    this.cookies = new ChromiumCookies(session, isAlive, isAwake)
  }

  handleScheme(scheme: string, handler: SchemeHandler): void {
    this.schemes.set(scheme, handler)
  }

  decidePermissions(allow: (permission: string) => boolean): void {
    this.allows = allow
  }

  onDownload(choose: (item: DownloadItem) => Promise<string | null>): void {
    this.choosePlace = choose
  }
}

import { randomUUID } from 'node:crypto'
import { mkdirSync, rmSync } from 'node:fs'
import { copyFile, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Session } from '@/platform/chromium/protocol'
import type { ProtocolEvents } from '@/platform/chromium/protocol-events'
import type { Download, DownloadItem } from '@/platform/shell/port'
import { UnseenPage } from './dialogs'
import { fileNameOf, plainName } from './file-names'
import type { OfferedFile } from './host-page'
import type { ChromiumPage } from './page'

export interface DownloadParts {
  pageWith: (frameId: string) => ChromiumPage | undefined
  choosePlace: (page: ChromiumPage, item: DownloadItem) => Promise<string | null>
}

type Begun = ProtocolEvents['Browser.downloadWillBegin']

/** Files of pages: the user is asked before anything of them is written. */
export class Downloads {
  /** Files that the user has agreed to, by their address. Their page may be closed as they begin. */
  readonly #agreed = new Map<string, Agreed>()
  readonly #asking = new Map<ChromiumPage, Promise<string | null>>()
  readonly #running = new Map<string, (isComplete: boolean) => void>()

  constructor(readonly parts: DownloadParts) {}

  /**
   * The browser holds a site's answer back meanwhile. What a page has made itself is there already, and so
   * is what the client's own pages offer.
   */
  async mayBegin(page: ChromiumPage, file: OfferedFile): Promise<boolean> {
    if (page.bridge || !file.url.startsWith('http')) return true
    const { url, size } = file
    const fileName = fileNameOf(file, page.fileName)
    const place = await this.#ask(page, { page, url, size, fileName })
    if (place !== null) this.#agreed.set(url, { page, place })
    return place !== null
  }

  /** A download runs into a folder of the host, and then takes the place that was chosen for it. */
  async serve(root: Session, dataDir: string): Promise<void> {
    const folder = join(dataDir, 'downloads')
    // What a client that was killed had only half.
    rmSync(folder, { recursive: true, force: true })
    mkdirSync(folder, { recursive: true, mode: 0o700 })
    root.on('Browser.downloadProgress', ({ guid, state }) => {
      if (state !== 'inProgress') this.#running.get(guid)?.(state === 'completed')
    })
    root.on('Browser.downloadWillBegin', async (begun) => {
      const { guid } = begun
      const ending = new Promise<boolean>((resolve) => this.#running.set(guid, resolve))
      const agreed = await this.#findAgreed(begun)
      const cancel = () => root.tell('Browser.cancelDownload', { guid })
      if (agreed) await this.#follow({ ...agreed, file: join(folder, guid), ending, cancel })
      else cancel()
      await ending
      this.#running.delete(guid)
      await rm(join(folder, guid), { force: true })
    })
    await root.send('Browser.setDownloadBehavior', {
      behavior: 'allowAndName',
      downloadPath: folder,
      eventsEnabled: true,
    })
  }

  async #findAgreed({ url, frameId, suggestedFilename }: Begun): Promise<Agreed | null> {
    const agreed = this.#agreed.get(url)
    this.#agreed.delete(url)
    const page = this.parts.pageWith(frameId)
    if (agreed || !page) return agreed ?? null
    const fileName = plainName(suggestedFilename)
    const place = await this.#ask(page, { page, url, size: 0, fileName })
    return place === null ? null : { page, place }
  }

  /** One after the other; who declines one has enough of those that came with it. */
  async #ask(page: ChromiumPage, item: DownloadItem): Promise<string | null> {
    const before = this.#asking.get(page)
    const choosing = Promise.resolve(before)
      .then((last) => (last === null ? null : this.parts.choosePlace(page, item)))
      .catch((error: unknown) => {
        if (error instanceof UnseenPage) tellMissed(page, item.fileName)
        return null
      })
    this.#asking.set(page, choosing)
    page.fileDecision = choosing
    const place = await choosing
    if (this.#asking.get(page) === choosing) this.#asking.delete(page)
    if (place === null) page.onDownload()
    return place
  }

  async #follow({ page, place, file, ending, cancel }: Followed): Promise<void> {
    const download = { id: randomUUID(), path: place, cancel }
    const tell = (state: Download['state']) => page.emit('download', { ...download, state })
    tell('running')
    // A window that was opened for the file alone closes; the page that led there tells the rest.
    page.onDownload()
    const isSaved = (await ending) && (await move(file, place))
    tell(isSaved ? 'saved' : 'failed')
  }
}

/** An agent may have pressed for it: the user learns of the file when they come back to the page. */
function tellMissed(page: ChromiumPage, path: string): void {
  page.emit('download', { id: randomUUID(), path, state: 'failed', cancel: () => {} })
}

interface Agreed {
  page: ChromiumPage
  place: string
}

interface Followed extends Agreed {
  file: string
  ending: Promise<boolean>
  cancel: () => void
}

/** The user's folder may lie on another disk, where a file cannot be renamed to. */
async function move(from: string, to: string): Promise<boolean> {
  const moved = rename(from, to).catch(() => copyFile(from, to))
  return moved.then(
    () => true,
    () => false,
  )
}

import { mkdirSync } from 'node:fs'
import { copyFile, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import type { Session } from '@/platform/chromium/protocol'
import type { DownloadItem } from '@/platform/shell/port'

/** A download runs into a folder of the host while the user chooses its place. */
export async function serveDownloads(
  root: Session,
  dataDir: string,
  choosePlace: (frameId: string, item: DownloadItem) => Promise<string | null>,
): Promise<void> {
  const folder = join(dataDir, 'downloads')
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  const running = new Map<string, (isComplete: boolean) => void>()

  root.on('Browser.downloadProgress', ({ guid, state }) => {
    if (state !== 'inProgress') running.get(guid)?.(state === 'completed')
  })
  root.on('Browser.downloadWillBegin', async ({ guid, frameId, ...begun }) => {
    const file = join(folder, guid)
    const ending = new Promise<boolean>((resolve) => running.set(guid, resolve))
    const item = { url: begun.url, fileName: begun.suggestedFilename }
    const place = await choosePlace(frameId, item).catch(() => null)
    if (place === null) root.tell('Browser.cancelDownload', { guid })
    const isComplete = await ending
    running.delete(guid)
    if (place !== null && isComplete) await move(file, place)
    else await rm(file, { force: true })
  })
  await root.send('Browser.setDownloadBehavior', {
    behavior: 'allowAndName',
    downloadPath: folder,
    eventsEnabled: true,
  })
}

/** The user's folder may lie on another disk, where a file cannot be renamed to. */
async function move(from: string, to: string): Promise<void> {
  await rename(from, to).catch(async () => {
    await copyFile(from, to)
    await rm(from, { force: true })
  })
}

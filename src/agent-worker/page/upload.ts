import { z } from 'zod'
import type { PageLink } from './link'
import type { PageScripts } from './scripts'
import type { Touch } from './touch'

const Field = z.object({ ref: z.string(), name: z.string() })
const Opened = z.object({ backendNodeId: z.number() })
const OPENED_WITHIN = 3000
const MOST_TRIES = 3

/** Puts local files into a page, as choosing them in the dialog would. */
export function createUpload(link: PageLink, run: PageScripts, touch: Touch) {
  /** Sites often have two fields for one upload, for clicks and for what is dropped. */
  async function findField(wanted: string): Promise<string | undefined> {
    const fields = await run(z.array(Field), 'fileFields')
    const byRef = fields.find(({ ref }) => ref === wanted)
    if (byRef) return byRef.ref
    const named = fields.filter(({ name }) => !wanted || name.includes(wanted))
    const names = new Set(named.map(({ name }) => name))
    if (names.size === 1) return named[0]!.ref
    if (/^\d+$/.test(wanted)) return undefined
    const known = [...new Set(fields.map(({ name }) => `「${name}」`))].join('、')
    throw new Error(known ? `请指明上传项，页面上有：${known}` : '页面上没有可用的上传项')
  }

  /** Upload buttons make their field only when they are pressed; one that its page keeps nowhere may be gone by then. */
  async function throughDialog(button: string, files: string[], tries = MOST_TRIES) {
    const tab = await link.openTab()
    const intercept = (enabled: boolean) =>
      tab.call(z.unknown(), 'Page.setInterceptFileChooserDialog', { enabled })
    await tab.call(z.unknown(), 'Page.enable')
    await intercept(true)
    try {
      const opened = tab.hear(Opened, 'Page.fileChooserOpened', OPENED_WITHIN)
      opened.catch(() => {})
      await touch.click(button)
      const { backendNodeId } = await opened
      await tab.call(z.unknown(), 'DOM.setFileInputFiles', { files, backendNodeId })
    } catch (error) {
      if (tries === 1 || !/No node found/.test(String(error))) throw error
      await throughDialog(button, files, tries - 1)
    } finally {
      // The next dialog is the user's.
      await intercept(false)
    }
  }

  return async function upload(wanted: string, files: string[]) {
    const field = await findField(wanted)
    if (field) {
      const objectId = await run.handle('find', field)
      const tab = await link.openTab()
      await tab.call(z.unknown(), 'DOM.setFileInputFiles', { files, objectId })
      await touch.settle()
      const button = await run(z.string().nullable(), 'uploaderFor', field)
      if (button) await touch.click(button)
    } else await throughDialog(wanted, files)
    await touch.settle()
  }
}

export type Upload = ReturnType<typeof createUpload>

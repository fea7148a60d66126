import type { ServerParts } from '@/platform/server/parts'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import { photograph, type Photo } from '@/platform/server/task-browsers/photograph'
import type { FormField, FormPage } from '@/web/model/cloud-commands'

interface Leaf {
  page: FormPage
  photo: Photo | null
}

const namesOn = ({ groups }: FormPage) =>
  groups.flatMap(({ fields }) => fields.map(({ name }) => name)).join()

/** What each page of a task's form held when it was left or given back. */
export function createFormAlbum({ clock, log }: Pick<ServerParts, 'clock' | 'log'>) {
  const albums = new Map<string, { browser: TaskBrowser; leaves: Map<string, Leaf> }>()

  return {
    async note(taskId: string, browser: TaskBrowser, page: FormPage): Promise<void> {
      const known = albums.get(taskId)
      // In a new browser the form begins anew.
      const album = known?.browser === browser ? known : { browser, leaves: new Map() }
      albums.set(taskId, album)
      const photo = await photograph(browser, clock.now()).catch((error: unknown) => {
        log(`The form of task ${taskId} could not be photographed: ${String(error)}`)
        return null
      })
      album.leaves.set(namesOn(page), { page, photo })
    },
    photosOf: (taskId: string): Photo[] =>
      [...(albums.get(taskId)?.leaves.values() ?? [])].flatMap(({ photo }) => photo ?? []),
    fieldsOf: (taskId: string): { page: string; section: string; field: FormField }[] =>
      [...(albums.get(taskId)?.leaves.values() ?? [])].flatMap(({ page }) =>
        page.groups.flatMap(({ title, fields }) =>
          fields.map((field) => ({ page: page.title, section: title, field })),
        ),
      ),
    forget: (taskId: string) => void albums.delete(taskId),
  }
}
export type FormAlbum = ReturnType<typeof createFormAlbum>

import { randomUUID } from 'node:crypto'
import type { ServerParts } from '@/platform/server/parts'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import { photograph, type Photo } from '@/platform/server/task-browsers/photograph'
import type { FilledIn, FormField, FormPage } from '@/web/model/agents/cloud-commands'

interface Album {
  /** By which the agent's own notes of the form are told from those of an earlier browser. */
  id: string
  browser: TaskBrowser
  pages: FormPage[]
  /** What the page in front says beside its fields. */
  texts: string[]
  /** What was filled in and stands on none of the pages. */
  unseen: FilledIn[]
  /** By the page's id. */
  photos: Map<string, Photo>
}

type Noted = Pick<Album, 'pages' | 'texts' | 'unseen'> & { kept?: unknown }

/** What each page of a task's form held when it was left or given back. */
export function createFormAlbum({
  store,
  clock,
  log,
}: Pick<ServerParts, 'store' | 'clock' | 'log'>) {
  const albums = new Map<string, Album>()

  /** In a new browser the form begins anew. */
  function albumOf(taskId: string, browser: TaskBrowser): Album {
    const known = albums.get(taskId)
    if (known?.browser === browser) return known
    const album: Album = {
      id: randomUUID(),
      browser,
      pages: [],
      texts: [],
      unseen: [],
      photos: new Map(),
    }
    albums.set(taskId, album)
    return album
  }

  return {
    async note(
      taskId: string,
      browser: TaskBrowser,
      { pages, texts, unseen, kept }: Noted,
    ): Promise<void> {
      const album = albumOf(taskId, browser)
      const known = new Set(album.pages.map(({ id }) => id))
      Object.assign(album, { pages, texts, unseen })
      const { uid } = store.tasks.find(taskId)!
      store.keptForms.put({ id: taskId, uid, form: kept })
      for (const { id } of pages.filter((page) => !known.has(page.id))) {
        const photo = await photograph(browser, clock.now()).catch((error: unknown) =>
          log(`The form of task ${taskId} could not be photographed: ${String(error)}`),
        )
        if (photo) album.photos.set(id, photo)
      }
    },
    /** The form as it stands in the browser, and by which id. */
    formIn(taskId: string, browser: TaskBrowser): Pick<Album, 'id' | 'pages' | 'texts' | 'unseen'> {
      return albumOf(taskId, browser)
    },
    photosOf: (taskId: string): Photo[] => {
      const { pages = [], photos } = albums.get(taskId) ?? {}
      return pages.flatMap(({ id }) => photos?.get(id) ?? [])
    },
    fieldsOf: (taskId: string): { page: string; section: string; field: FormField }[] =>
      (albums.get(taskId)?.pages ?? []).flatMap((page) =>
        page.groups.flatMap(({ title, fields }) =>
          fields.map((field) => ({ page: page.title, section: title, field })),
        ),
      ),
    /** What its agent had kept, for the next one. */
    keptOf: (taskId: string): unknown => store.keptForms.find(taskId)?.form,
    forget(taskId: string): void {
      albums.delete(taskId)
      store.keptForms.drop({ id: taskId })
    },
  }
}
export type FormAlbum = ReturnType<typeof createFormAlbum>

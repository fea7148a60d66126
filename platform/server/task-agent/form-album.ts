import type { ServerParts } from '@/platform/server/parts'
import type { TaskBrowser } from '@/platform/server/task-browsers/browser'
import { photograph, type Photo } from '@/platform/server/task-browsers/photograph'
import type { FormField, FormPage } from '@/web/model/cloud-commands'
import { changesIn } from './form-changes'

interface Album {
  browser: TaskBrowser
  pages: FormPage[]
  /** By the page's id. */
  photos: Map<string, Photo>
  /** What the user was asked to approve. */
  shown: FormPage[] | null
}

/** What each page of a task's form held when it was left or given back, and what its user has seen of it. */
export function createFormAlbum({ clock, log }: Pick<ServerParts, 'clock' | 'log'>) {
  const albums = new Map<string, Album>()

  /** In a new browser the form begins anew. */
  function albumOf(taskId: string, browser: TaskBrowser): Album {
    const known = albums.get(taskId)
    if (known?.browser === browser) return known
    const album: Album = { browser, pages: [], photos: new Map(), shown: null }
    albums.set(taskId, album)
    return album
  }

  return {
    async note(taskId: string, browser: TaskBrowser, pages: FormPage[]): Promise<void> {
      const album = albumOf(taskId, browser)
      const known = new Set(album.pages.map(({ id }) => id))
      album.pages = pages
      for (const { id } of pages.filter((page) => !known.has(page.id))) {
        const photo = await photograph(browser, clock.now()).catch((error: unknown) =>
          log(`The form of task ${taskId} could not be photographed: ${String(error)}`),
        )
        if (photo) album.photos.set(id, photo)
      }
    },
    /** The user is asked to approve of the form as it is now. */
    show(taskId: string, browser: TaskBrowser): void {
      const album = albumOf(taskId, browser)
      album.shown = album.pages
    },
    /** What the form holds otherwise than its user has seen; null when it was opened anew since. */
    changesSinceShown(taskId: string, browser: TaskBrowser): string[] | null {
      const { shown, pages } = albumOf(taskId, browser)
      return shown && changesIn(shown, pages)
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
    forget: (taskId: string) => void albums.delete(taskId),
  }
}
export type FormAlbum = ReturnType<typeof createFormAlbum>

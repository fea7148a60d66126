import { getMimeType } from 'hono/utils/mime'
import type { ServerParts } from '@/platform/server/parts'
import type { Photo } from '@/platform/server/task-browsers/photograph'
import type { StoredTask } from '@/platform/server/tasks/kinds'
import type { ReviewMaterial, ReviewMaterialAsset } from '@/web/model/reviews/review'

/** What helpers see of a form: pictures of it and the files that it holds. */
export function createReviewFiles({
  store,
  clock,
  agent,
}: Pick<ServerParts, 'store' | 'clock' | 'agent'>) {
  const now = () => new Date(clock.now()).toISOString()

  function keep({ uid, id: taskId }: StoredTask, name: string, mime: string, bytes: Uint8Array) {
    const file = store.files.put(uid, new Uint8Array(bytes))
    return store.reviewAssets.put({ id: crypto.randomUUID(), uid, taskId, name, mime, file })
  }

  const picturesOf = (task: StoredTask, version: number, photos: readonly Photo[]) =>
    photos.map(({ picture, title, takenAt }, place): ReviewMaterialAsset => {
      const name = `${title || '申请表'}-${version}-${place + 1}.jpg`
      const { id, mime } = keep(task, name, 'image/jpeg', picture)
      return {
        id,
        kind: 'screenshot',
        name,
        originalName: null,
        mime,
        page: title,
        section: `第 ${place + 1} 页`,
        capturedAt: new Date(takenAt).toISOString(),
        status: 'captured',
        evidence: null,
      }
    })

  function attachmentsOf(task: StoredTask, page: string): ReviewMaterialAsset[] {
    const inForm = new Set(
      agent.fieldsOf(task.id).flatMap(({ field }) => (field.kind === 'file' ? field.value : [])),
    )
    return agent.filesOf(task).flatMap(({ name, file }): ReviewMaterialAsset[] => {
      const bytes = inForm.has(name) && store.files.read(file)
      if (!bytes) return []
      const { id, mime } = keep(task, name, getMimeType(name) ?? 'application/octet-stream', bytes)
      const asset = { id, name, originalName: name, mime, page, section: '附件', capturedAt: now() }
      return [{ ...asset, kind: 'attachment', status: 'attempted', evidence: null }]
    })
  }

  return {
    keep,
    /** One version of an application, as its agent stops. */
    gather(
      task: StoredTask,
      { version, reason }: Pick<ReviewMaterial, 'version' | 'reason'>,
      photos: readonly Photo[],
    ): ReviewMaterial {
      const pictures = picturesOf(task, version, photos)
      const files = reason === 'final' ? attachmentsOf(task, photos.at(-1)?.title ?? '') : []
      // In a browser that was opened anew the form is empty until it is filled in again.
      const isForm = !agent.worksOn(task) || agent.fieldsOf(task.id).length > 0
      const warnings = [
        photos.length === 0 && '没有拍到网页，请在任务里核对',
        reason === 'final' && !isForm && '网页重新打开过，截图里不是填好的申请表，请在任务里核对',
      ].filter((warning) => warning !== false)
      const complete = warnings.length === 0
      const assets = [...pictures, ...files]
      return { version, reason, createdAt: now(), assets, warnings, complete, confirmation: null }
    },
  }
}

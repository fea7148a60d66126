import { zipSync } from 'fflate'
import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import { taskReviewCalls, taskShareCalls } from '@/web/model/calls/task-review'

const NO_VIDEO = '视频不存在或尚未生成'
const PICTURES = new Set(['image/jpeg', 'image/png', 'image/webp'])

/** Only pictures are shown; anything else is only ever saved, so that no upload runs as a page. */
const fileReply = ({ bytes, mime }: { bytes: Uint8Array<ArrayBuffer>; mime: string }) =>
  new Response(bytes, {
    headers: {
      'Content-Type': PICTURES.has(mime) ? mime : 'application/octet-stream',
      'Content-Disposition': PICTURES.has(mime) ? 'inline' : 'attachment',
      'X-Content-Type-Options': 'nosniff',
    },
  })

export const taskReviewRoutes = resource(taskReviewCalls, ({ store, reviews, shareLinks }) => ({
  read: ({ uid, id }) => reviews.own(store.tasks.own(uid, id)),
  asset: ({ uid, id, assetId }) => fileReply(reviews.file(store.tasks.own(uid, id), assetId)),
  async createLink({ uid, id, body }) {
    const task = store.tasks.own(uid, id)
    const link = await shareLinks.create(task, body)
    store.together(() => reviews.look(store.tasks.own(uid, id)))
    return link
  },
  revokeLink: ({ uid, id }) => shareLinks.revoke(store.tasks.own(uid, id).id),
}))

export const taskShareRoutes = resource(taskShareCalls, (parts) => {
  const { reviews, shareLinks, recordings, videos } = parts
  const accessOf = (request: Request) => request.headers.get('X-Share-Access') ?? ''
  const enter = ({ token, request }: { token: string; request: Request }) =>
    shareLinks.enter(token, accessOf(request))

  return {
    unlock: async ({ token, body: { password } }) => ({
      accessToken: await shareLinks.unlock(token, password),
      passwordRequired: false as const,
    }),
    read(call) {
      const task = enter(call)
      const { company = null, jobPosition = null, status } = task
      return {
        task: { company, jobPosition, status },
        review: reviews.own(task),
        accessToken: accessOf(call.request),
      }
    },
    draft: ({ body: { roundId, answers }, ...call }) => reviews.save(enter(call), roundId, answers),
    submit: ({ body: { roundId, revision }, ...call }) =>
      reviews.submit(enter(call), roundId, revision),
    upload: ({ body, ...call }) => reviews.upload(enter(call), body),
    confirm: ({ body: { version }, ...call }) => reviews.confirm(enter(call), version),
    asset: ({ assetId, ...call }) => fileReply(reviews.file(enter(call), assetId)),
    archive({ version, ...call }) {
      const task = enter(call)
      const material = reviews.own(task).materials.find((one) => String(one.version) === version)
      if (!material) throw new Refusal(404, '没有这一版材料')
      const files = material.assets.map(({ id, name }, place) => [
        // Two files of one name must not become one.
        `${place + 1}-${name.replaceAll(/[/\\]/g, '_')}`,
        reviews.file(task, id).bytes,
      ])
      const bytes = new Uint8Array(zipSync(Object.fromEntries(files)))
      return fileReply({ bytes, mime: 'application/zip' })
    },
    replay: ({ query: { cursor }, ...call }) => recordings.page(enter(call).id, cursor),
    orderVideo: (call) => videos.order(enter(call).id),
    videoState({ exportId, ...call }) {
      const video = videos.find(enter(call).id, exportId)
      if (!video) throw new Refusal(404, NO_VIDEO)
      return video
    },
    video({ exportId, ...call }) {
      const bytes = videos.read(enter(call).id, exportId)
      if (!bytes) throw new Refusal(404, NO_VIDEO)
      return fileReply({ bytes, mime: 'video/webm' })
    },
  }
})
